// Finds the elements that only one of two lists contains.
#pragma once
#include "platform/Runtime/Values/Values.h"

// `removed` gets the indexes of the elements of `array` that are missing in `other`. `added` gets the indexes of the
// elements of `other` that are missing in `array`. Index sets that are null are created. The order and the number of
// equal elements don't matter.
void compareToArrayAddedIndexSetRemovedIndexSet(const Array& array, const Array& other, Ref<NSMutableIndexSet>& added,
                                                Ref<NSMutableIndexSet>& removed);
