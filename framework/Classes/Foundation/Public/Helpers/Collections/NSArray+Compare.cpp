/*
 * Compares two lists in both directions with the same helper, which looks up the elements of one
 * list in a set made from the other. For A, B and B, C, `removed` gets 0 and `added` gets 1.
 */
#include "framework/Classes/Foundation/Public/Helpers/Collections/NSArray+Compare.h"

static void addIndexesOfMissing(const Array& array, const Array& other, Ref<NSMutableIndexSet>& indexes) {
  // This comes before the check for a null list, so the caller gets an index set in that case too.
  // Indexes that a given set already contains are kept.
  if (!indexes) indexes = make<NSMutableIndexSet>();
  if (!array) return;
  auto known = make<NSSet>(other);
  for (size_t i = 0; i < array->count(); ++i)
    if (!known->containsObject(array[i])) indexes->addIndex(i);
}
void compareToArrayAddedIndexSetRemovedIndexSet(const Array& array, const Array& other, Ref<NSMutableIndexSet>& added,
                                                Ref<NSMutableIndexSet>& removed) {
  addIndexesOfMissing(array, other, removed);
  addIndexesOfMissing(other, array, added);
}
