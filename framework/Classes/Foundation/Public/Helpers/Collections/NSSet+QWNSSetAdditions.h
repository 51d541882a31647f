// Asks whether a set has an object of some kind.
#pragma once
#include "platform/Foundation/Text/NSPredicate.h"

inline bool containsObjectWithPredicate(const Ref<NSSet>& set, const Ref<NSPredicate>& predicate) {
  if (!set || !predicate) return false;
  for (auto& object : *set)
    if (predicate->evaluateWithObject(object)) return true;
  return false;
}
