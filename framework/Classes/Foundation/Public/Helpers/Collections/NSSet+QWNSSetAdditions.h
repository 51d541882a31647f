/*
 * Tests the members of a set with a predicate by passing them on as a list; a null set has no
 * match.
 */
#pragma once
#include "framework/Classes/Foundation/Public/Helpers/Collections/NSArray+QWNSArrayAdditions.h"

inline bool containsObjectWithPredicate(const Ref<NSSet>& set, const Ref<NSPredicate>& predicate) {
  return set && containsObjectWithPredicate(set->allObjects(), predicate);
}
