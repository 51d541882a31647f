#include "platform/Foundation/Services/NSNetService.h"

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/Services/NetServiceLookup.h"

IMPLEMENT(NSNetService)

NSNetService::NSNetService() = default;
NSNetService::~NSNetService() = default;

void NSNetService::init(const String& domain, const String& type, const String& name) {
  setDomain(domain);
  setType(type);
  setName(name);
}

void NSNetService::resolveWithTimeout(NSTimeInterval seconds) {
  stop();
  lookup_ = NetServiceLookup::addresses(*this, [this](auto& found) {
    if (found.kind != NetServiceLookup::Found::Resolved) return giveUp();
    auto alive = self();
    stop();
    setHostName(found.host);
    setAddresses(arrayOf(make<NSData>(found.address)));
    if (auto listener = delegate()) listener->netServiceDidResolveAddress(this);
  });
  performSelectorWithObjectAfterDelay(this, "giveUp", nullptr, lookup_ ? seconds : 0);
}
void NSNetService::stop() {
  cancelPreviousPerformRequestsWithTarget(this);
  lookup_.reset();
}
void NSNetService::giveUp() {
  auto alive = self();
  stop();
  if (auto listener = delegate())
    listener->netServiceDidNotResolve(this, dictionaryOf({{NSNetServicesErrorCode, box(-72007)}}));
}

// A service is known by its name; the objects for it come and go.
bool NSNetService::isEqual(const Object& other) const {
  auto service = as<NSNetService>(other);
  return service && equal(service->name(), name()) && equal(service->type(), type()) &&
         equal(service->domain(), domain());
}
size_t NSNetService::hash() const { return name() ? name()->hash() : 0; }
