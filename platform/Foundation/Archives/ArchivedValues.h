// How archives carry the platform's own values: each as a list of items. For the two archivers only.
#pragma once
#include "platform/Runtime/Values/Values.h"

struct ArchivedValues {
  using Items = std::vector<Object>;

  static constexpr size_t maxDepth =
      1000;  // lists in each other: whoever compares or describes them has to get through

  Class& valueClass;
  Items (*items)(NSObject& value);
  void (*fill)(NSObject& value, Items items);  // a new one; raises where the items don't fit

  static const ArchivedValues* forClass(const Class& c);  // the nearest one; null when there is none
};
