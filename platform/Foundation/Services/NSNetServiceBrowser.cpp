/*
 * Turns the answers of a lookup into delegate calls. A non-null `lookup_` means that a search is
 * running; failure and `stop` both clear it before they notify the delegate. No services are
 * remembered, so one that disappears is reported as a new object equal to the earlier one.
 */
#include "platform/Foundation/Services/NSNetServiceBrowser.h"

#include "platform/Foundation/Services/NetServiceLookup.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(NSNetServiceBrowser)

NSNetServiceBrowser::NSNetServiceBrowser() = default;
NSNetServiceBrowser::~NSNetServiceBrowser() = default;

void NSNetServiceBrowser::searchForServicesOfTypeInDomain(const String& type, const String& domain) {
  using Found = NetServiceLookup::Found;
  auto reportFailure = [this] {
    lookup_.reset();
    if (auto listener = delegate())
      listener->netServiceBrowserDidNotSearch(this, dictionaryOf({{NSNetServicesErrorCode, box(-72000)}}));
  };
  lookup_ = NetServiceLookup::searchServices(type, domain, [=, this](const Found& found) {
    // The delegate may release the browser during the call.
    KeepAlive alive(this);
    if (found.kind == Found::Failed) return reportFailure();
    auto listener = delegate();
    if (!listener) return;
    auto service = make<NSNetService>(domain, type, String(found.name));
    if (found.kind == Found::Appeared)
      listener->netServiceBrowserDidFindServiceMoreComing(this, service, false);
    else
      listener->netServiceBrowserDidRemoveServiceMoreComing(this, service, false);
  });
  // Here the delegate learns of the failure before this function returns, and
  // `netServiceBrowserWillSearch` isn't called.
  if (!lookup_) return reportFailure();
  if (auto listener = delegate()) listener->netServiceBrowserWillSearch(this);
}
void NSNetServiceBrowser::stop() {
  // Without a running search, for example after a failure, the delegate hears nothing.
  if (!lookup_) return;
  lookup_.reset();
  if (auto listener = delegate()) listener->netServiceBrowserDidStopSearch(this);
}
