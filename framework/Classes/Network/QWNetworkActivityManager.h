// Shows the network activity indicator while any object is active. Activities can be added and removed on any thread.
#pragma once
#include <map>

#include "platform/Runtime/Values/Values.h"

class QWNetworkActivityManager : public NSObject {
  OBJECT(QWNetworkActivityManager, NSObject)
  static Ref<QWNetworkActivityManager> defaultManager();

  void addNetworkActivityForObject(const Object& object);  // doesn't retain the object
  void removeNetworkActivityForObject(const Object& object);
  String description() const override;

 private:
  std::map<const void*, Weak<NSObject>> active_;  // only used on the main thread
};
