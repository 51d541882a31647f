// Describes which objects to fetch from a context, and in which order.
#pragma once
#include "platform/CoreData/NSEntityDescription.h"
#include "platform/Foundation/Text/NSPredicate.h"

class NSFetchRequest : public NSObject {
  OBJECT(NSFetchRequest, NSObject)
  const NSEntityDescription* entity = nullptr;
  PROPERTY(Ref<NSPredicate>, predicate, setPredicate)
  PROPERTY(Array, sortKeys, setSortKeys)  // names of the attributes to sort by, in ascending order
  PROPERTY(uint64_t, fetchOffset, setFetchOffset)
  PROPERTY(uint64_t, fetchLimit, setFetchLimit)  // 0 if there is no limit
};
