// A named value of a QWItem: either a string or references to other items.
#pragma once
#include "platform/CoreData/NSManagedObject.h"
#include "platform/Foundation/Time/NSDate.h"

class QWItem;

class QWAttribute : public NSManagedObject {
  OBJECT(QWAttribute, NSManagedObject)
  MANAGED(String, name, setName)
  MANAGED(String, value, setValue)
  MANAGED(Date, createdAt, setCreatedAt)
  MANAGED(Ref<QWItem>, item, setItem)
  READONLY(Ref<NSSet>, itemReferences)
  READONLY(Array, items)  // the items that it refers to, in no particular order

  String description() const override;
};

class QWItemAttributeReference : public NSManagedObject {
  OBJECT(QWItemAttributeReference, NSManagedObject)
  MANAGED(Ref<QWItem>, item, setItem)
  MANAGED(Ref<QWAttribute>, attribute, setAttribute)
};
