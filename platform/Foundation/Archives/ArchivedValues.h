// Stores values of the platform's own classes in archives, each as a list of items. Only `NSKeyedArchiver` and
// `NSKeyedUnarchiver` use this.
#pragma once
#include "platform/Runtime/Values/Values.h"

struct ArchivedValues {
  using Items = std::vector<Object>;

  static constexpr size_t maxDepth = 1000;  // deeper lists could overflow the stack when compared or printed

  Class& valueClass;
  Items (*items)(NSObject& value);
  void (*initialize)(NSObject& value,
                     Items items);  // initializes a new value; raises an exception if the items don't fit

  static const ArchivedValues* forClass(const Class& c);  // null if neither `c` nor a superclass is supported
};
