// Which elements two lists don't share.
#pragma once
#include "platform/Runtime/Values/Values.h"

// Adds the places in the array of what the other one lacks to the removed indexes, and the places in the other one of
// what the array lacks to the added ones. Sets that aren't there yet are made. Moves and doubles don't count.
void compareToArrayAddedIndexSetRemovedIndexSet(const Array& array, const Array& other, Ref<NSMutableIndexSet>& added,
                                                Ref<NSMutableIndexSet>& removed);
