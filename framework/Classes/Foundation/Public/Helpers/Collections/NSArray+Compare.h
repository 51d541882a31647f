// Finds the elements that only one of two lists contains.
#pragma once
#include "platform/Runtime/Values/Values.h"

// Adds the indexes of elements of `array` that `other` doesn't contain to `removed`, and those of elements of `other`
// that `array` doesn't contain to `added`. Index sets that are null are created. The order and the number of equal
// elements don't matter.
void compareToArrayAddedIndexSetRemovedIndexSet(const Array& array, const Array& other, Ref<NSMutableIndexSet>& added,
                                                Ref<NSMutableIndexSet>& removed);
