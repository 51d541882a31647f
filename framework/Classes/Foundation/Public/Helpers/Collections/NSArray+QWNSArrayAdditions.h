// Accesses the elements of a list, and creates new lists from it.
#pragma once
#include "platform/Runtime/Values/Values.h"

class NSPredicate;

// These functions return null if the list has no such element.
Object first(const Array& array);
Object second(const Array& array);
Object last(const Array& array);
Array rest(const Array& array);  // all elements but the first; an empty list stays empty

Ref<NSMutableArray> reversedArray(const Array& array);
Ref<NSMutableArray> shuffledArray(const Array& array);

bool containsString(const Array& array, const String& text);
bool containsObjectWithPredicate(const Array& array, const Ref<NSPredicate>& predicate);

// Returns the results of calling the operation on each element. An element that returns null, or doesn't have the
// operation, gives NSNull.
Ref<NSMutableArray> arrayWithValuesByMakingObjectsPerformSelectorWithObject(const Array& array, Selector selector,
                                                                            const Object& object);
