// User names and passwords, and the servers that they are meant for.
#pragma once
#include <mutex>

#include "platform/Runtime/Values/NSString.h"

class NSURLCredential : public NSObject {
  OBJECT(NSURLCredential, NSObject)
  void init(const String& user, const String& password);

  const String& user() const { return user_; }
  const String& password() const { return password_; }

 private:
  String user_, password_;
};

class NSURLProtectionSpace : public NSObject {
  OBJECT(NSURLProtectionSpace, NSObject)
  void init(const String& host, int port, const String& protocol, const String& realm);

  const String& host() const { return host_; }
  int port() const { return port_; }
  const String& protocol() const { return protocol_; }
  const String& realm() const { return realm_; }

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return host_ ? host_->hash() : 0; }
  Object copy() const override { return self(); }

 private:
  String host_, protocol_, realm_;
  int port_ = 0;
};

// The logins for requests that have none of their own. Only the application adds them.
class NSURLCredentialStorage : public NSObject {
  OBJECT(NSURLCredentialStorage, NSObject)
  static Ref<NSURLCredentialStorage> sharedCredentialStorage();

  Ref<NSURLCredential> defaultCredentialForProtectionSpace(const Ref<NSURLProtectionSpace>& space) const;
  // A null credential removes the stored one.
  void setDefaultCredentialForProtectionSpace(const Ref<NSURLCredential>& credential,
                                              const Ref<NSURLProtectionSpace>& space);

 private:
  mutable std::mutex lock_;
  std::vector<std::pair<Ref<NSURLProtectionSpace>, Ref<NSURLCredential>>> credentials_;
};
