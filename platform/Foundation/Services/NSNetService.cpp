/*
 * Resolves a service to a host name and socket addresses, which are collected as answers arrive on
 * the run loop. Three events can finish this: the second answer, a delay after the first address,
 * or the timeout. Each leads to `finishResolving`, whose call of `stop` cancels the others before
 * the delegate hears the result.
 */
#include "platform/Foundation/Services/NSNetService.h"

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/Services/NetServiceLookup.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(NSNetService)

// The time to wait for the second kind of address (IPv4 or IPv6) after the first one, in seconds.
static constexpr NSTimeInterval secondAddressDelay = 1;

// Defined here because destroying `lookup_` needs the complete type.
NSNetService::NSNetService() = default;
NSNetService::~NSNetService() = default;

void NSNetService::init(const String& domain, const String& type, const String& name) {
  setDomain(domain);
  setType(type);
  setName(name);
}

void NSNetService::resolveWithTimeout(NSTimeInterval seconds) {
  stop();
  // The callback doesn't retain the service. It can't outlast it either, because destroying
  // `lookup_` ends the answers. Failed answers count as well.
  lookup_ = NetServiceLookup::resolveAddresses(*this, [this, pendingAnswers = 2](auto& answer) mutable {
    bool isFound = answer.kind == NetServiceLookup::Found::Resolved;
    if (isFound) {
      setHostName(answer.host);
      foundAddresses_.push_back(make<NSData>(answer.address));
    }
    if (!--pendingAnswers) return finishResolving();
    // With a timeout of 5 s and an IPv4 address after 0.3 s, resolving ends at 1.3 s at the
    // latest. If the first answer is a failure, the full timeout still applies.
    if (isFound) performSelectorWithObjectAfterDelay(this, "finishResolving", nullptr, secondAddressDelay);
  });
  // If the lookup couldn't start, the failure is reported from the run loop, not during this call.
  performSelectorWithObjectAfterDelay(this, "finishResolving", nullptr, lookup_ ? seconds : 0);
}
void NSNetService::stop() {
  cancelPreviousPerformRequestsWithTarget(this);
  lookup_.reset();
  foundAddresses_.clear();
}
void NSNetService::finishResolving() {
  // The delegate may release the last reference to this service.
  KeepAlive alive(this);
  // Must come before `stop`, which clears the list.
  auto found = std::exchange(foundAddresses_, {});
  stop();
  if (!found.empty()) setAddresses(make<NSArray>(found));
  auto listener = delegate();
  if (!listener) return;
  if (found.empty())
    listener->netServiceDidNotResolve(this, dictionaryOf({{NSNetServicesErrorCode, box(-72007)}}));
  else
    listener->netServiceDidResolveAddress(this);
}

// Objects with the same name, type and domain are equal, because each search creates new objects for the same service.
bool NSNetService::isEqual(const Object& other) const {
  auto service = as<NSNetService>(other);
  return service && equal(service->name(), name()) && equal(service->type(), type()) &&
         equal(service->domain(), domain());
}
// Equal services have equal names, so the name alone is enough for a valid hash.
size_t NSNetService::hash() const { return name() ? name()->hash() : 0; }
