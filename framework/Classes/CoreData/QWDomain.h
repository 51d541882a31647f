// A named group of items in the object store.
#pragma once
#include "platform/CoreData/NSManagedObject.h"
#include "platform/Foundation/Time/NSDate.h"

class QWDomain : public NSManagedObject {
  OBJECT(QWDomain, NSManagedObject)
  MANAGED(String, name, setName)
  MANAGED(String, value, setValue)  // not used by the store itself
  MANAGED(Date, createdAt, setCreatedAt)
  READONLY(Ref<NSSet>, items)
};
