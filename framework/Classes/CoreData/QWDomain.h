// A named part of the object store.
#pragma once
#include "platform/CoreData/NSManagedObject.h"
#include "platform/Foundation/Time/NSDate.h"

class QWDomain : public NSManagedObject {
  OBJECT(QWDomain, NSManagedObject)
  MANAGED(String, name, setName)
  MANAGED(String, value, setValue)  // left to whoever has a use for it
  MANAGED(Date, createdAt, setCreatedAt)
  READONLY(Ref<NSSet>, items)
};
