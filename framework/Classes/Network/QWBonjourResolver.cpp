#include "framework/Classes/Network/QWBonjourResolver.h"

#include <netinet/in.h>

#include <cstring>

#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringValidationsAdditions.h"
#include "framework/Classes/Network/QWInetEndPoint.h"

IMPLEMENT(QWBonjourResolver)

static constexpr double resolutionTimeout = 5;

void QWBonjourResolver::init(const Ref<NSNetServiceBrowser>& browser) {
  browser_ = browser;
  browser_->setDelegate(this);
}

void QWBonjourResolver::searchForServicesOfTypeInDomainWithNameMatchingRegex(const String& type, const String& domain,
                                                                             const String& regex) {
  if (searching_) return;
  setNameRegex(regex);
  browser_->searchForServicesOfTypeInDomain(type, domain);
}
void QWBonjourResolver::cancel() {
  browser_->stop();
  for (auto services = std::exchange(unresolvedServices_, {}); auto& service : services) service->stop();
}

bool QWBonjourResolver::matchesNameRegex(const Ref<NSNetService>& service) const {
  return !nameRegex() || isValidFormat(service->name(), nameRegex());
}
void QWBonjourResolver::stopResolving(const Ref<NSNetService>& service) {
  std::erase_if(unresolvedServices_, [&](auto& pending) {
    if (!equal(pending, service)) return false;
    pending->stop();
    return true;
  });
}

void QWBonjourResolver::netServiceBrowserDidFindServiceMoreComing(Browser, const Ref<NSNetService>& service, bool) {
  if (!matchesNameRegex(service)) return;
  unresolvedServices_.push_back(service);
  service->setDelegate(this);
  service->resolveWithTimeout(resolutionTimeout);
}
void QWBonjourResolver::netServiceBrowserDidRemoveServiceMoreComing(Browser, const Ref<NSNetService>& service, bool) {
  if (!matchesNameRegex(service)) return;
  if (auto listener = delegate()) listener->bonjourResolverDidRemoveServiceNamed(this, service->name());
  stopResolving(service);
}

static Array endPointsOf(const Array& addresses) {
  auto endPoints = make<NSMutableArray>();
  for (auto& bytes : addresses ? addresses : make<NSArray>()) {
    auto data = as<NSData>(bytes);
    sockaddr_in address;
    if (data->length() < sizeof address) continue;
    memcpy(&address, data->bytes(), sizeof address);
    if (address.sin_family != AF_INET) continue;
    auto endPoint = make<QWInetEndPoint>();
    endPoint->initWithCSockAddr(address);
    endPoints->addObject(endPoint);
  }
  return endPoints;
}
void QWBonjourResolver::netServiceDidResolveAddress(const Ref<NSNetService>& service) {
  if (auto listener = delegate())
    listener->bonjourResolverDidResolveServiceNamedHostNameInetEndPoints(this, service->name(), service->hostName(),
                                                                         endPointsOf(service->addresses()));
  stopResolving(service);
}
