/*
 * Keeps name, object and details as they were passed to init; a notification center selects
 * observers by the first two.
 */
#include "platform/Foundation/NSNotification.h"

IMPLEMENT(NSNotification)

void NSNotification::init(const String& name, const Object& object, const Dictionary& userInfo) {
  name_ = name;
  object_ = object;
  userInfo_ = userInfo;
}

String NSNotification::name() const { return name_; }
Object NSNotification::object() const { return object_; }
Dictionary NSNotification::userInfo() const { return userInfo_; }
