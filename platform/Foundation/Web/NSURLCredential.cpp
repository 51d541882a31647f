#include "platform/Foundation/Web/NSURLCredential.h"

IMPLEMENT(NSURLCredential)
IMPLEMENT(NSURLProtectionSpace)
IMPLEMENT(NSURLCredentialStorage)

void NSURLCredential::init(const String& user, const String& password) {
  user_ = user;
  password_ = password;
}

void NSURLProtectionSpace::init(const String& host, int port, const String& protocol, const String& realm) {
  host_ = host;
  port_ = port;
  protocol_ = protocol;
  realm_ = realm;
}
bool NSURLProtectionSpace::isEqual(const Object& other) const {
  auto space = as<NSURLProtectionSpace>(other);
  return space && equal(space->host_, host_) && space->port_ == port_ && equal(space->protocol_, protocol_) &&
         equal(space->realm_, realm_);
}

Ref<NSURLCredentialStorage> NSURLCredentialStorage::sharedCredentialStorage() {
  static auto& storage = *new Ref<NSURLCredentialStorage>(make<NSURLCredentialStorage>());
  return storage;
}
Ref<NSURLCredential> NSURLCredentialStorage::defaultCredentialForProtectionSpace(
    const Ref<NSURLProtectionSpace>& space) const {
  std::lock_guard guard(lock_);
  for (auto& [knownSpace, credential] : credentials_)
    if (equal(knownSpace, space)) return credential;
  return {};
}
void NSURLCredentialStorage::setDefaultCredentialForProtectionSpace(const Ref<NSURLCredential>& credential,
                                                                    const Ref<NSURLProtectionSpace>& space) {
  std::lock_guard guard(lock_);
  std::erase_if(credentials_, [&](auto& each) { return equal(each.first, space); });
  if (credential) credentials_.emplace_back(space, credential);
}
