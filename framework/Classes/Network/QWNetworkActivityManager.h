// Shows the network indicator while anything is active. Both operations may be called on every thread.
#pragma once
#include <map>

#include "platform/Runtime/Values/Values.h"

class QWNetworkActivityManager : public NSObject {
  OBJECT(QWNetworkActivityManager, NSObject)
  static Ref<QWNetworkActivityManager> defaultManager();

  void addNetworkActivityForObject(const Object& object);  // which isn't kept, and counts once
  void removeNetworkActivityForObject(const Object& object);
  String description() const override;

 private:
  std::map<const void*, Weak<NSObject>> active_;  // of the main thread
};
