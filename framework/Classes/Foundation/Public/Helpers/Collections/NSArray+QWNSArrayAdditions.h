// Short ways to the elements of a list, and lists made from it.
#pragma once
#include "platform/Runtime/Values/Values.h"

class NSPredicate;

// Empty where the list has no such element.
Object first(const Array& array);
Object second(const Array& array);
Object last(const Array& array);
Array rest(const Array& array);  // all but the first

Ref<NSMutableArray> reversedArray(const Array& array);
Ref<NSMutableArray> shuffledArray(const Array& array);

bool containsString(const Array& array, const String& text);
bool containsObjectWithPredicate(const Array& array, const Ref<NSPredicate>& predicate);

// What each element answers to the operation. NSNull stands for nothing and for elements that don't answer.
Ref<NSMutableArray> arrayWithValuesByMakingObjectsPerformSelectorWithObject(const Array& array, Selector selector,
                                                                            const Object& object);
