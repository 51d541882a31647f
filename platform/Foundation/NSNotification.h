// Describes an event to its observers: the name of the event, the object that it concerns, and details.
#pragma once
#include "platform/Runtime/Values/NSDictionary.h"

class NSNotification : public NSObject {
  OBJECT(NSNotification, NSObject)
  void init(const String& name, const Object& object, const Dictionary& userInfo);

  READONLY(String, name)
  READONLY(Object, object)
  READONLY(Dictionary, userInfo)

 private:
  String name_;
  Object object_;
  Dictionary userInfo_;
};
