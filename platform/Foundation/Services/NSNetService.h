// A service that a device on the local network offers.
#pragma once
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Time/NSDate.h"

class NSNetService;

// The key of the error code in the dictionaries that delegates receive.
inline constexpr char NSNetServicesErrorCode[] = "NSNetServicesErrorCode";

class NSNetServiceDelegate {
 public:
  virtual void netServiceDidResolveAddress(const Ref<NSNetService>&) {}
  virtual void netServiceDidNotResolve(const Ref<NSNetService>&, const Dictionary&) {}

 protected:
  ~NSNetServiceDelegate() = default;
};

class NSNetService : public NSObject {
  OBJECT(NSNetService, NSObject)
  NSNetService();
  void init() override {}
  void init(const String& domain, const String& type, const String& name);

  PROPERTY(Weak<NSNetServiceDelegate>, delegate, setDelegate)
  PROPERTY(String, name, setName)
  PROPERTY(String, type, setType)
  PROPERTY(String, domain, setDomain)
  // Set when the service has been resolved. Each address is an `NSData` with a socket address.
  PROPERTY(String, hostName, setHostName)
  PROPERTY(Array, addresses, setAddresses)

  virtual void resolveWithTimeout(NSTimeInterval seconds);
  void stop();

  void finishResolving();
  OPERATION("finishResolving", finishResolving)

  bool isEqual(const Object& other) const override;
  size_t hash() const override;

 protected:
  ~NSNetService() override;

 private:
  std::unique_ptr<class NetServiceLookup> lookup_;
  std::vector<Object> foundAddresses_;  // collected until the delegate is notified
};
