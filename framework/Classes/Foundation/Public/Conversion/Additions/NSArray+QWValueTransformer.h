// Lists converted element by element. What converts to nothing is left out.
#pragma once
#include "platform/Runtime/Values/Values.h"

// Every element becomes an object of the named class, or what NSValueTransformer's converter of that name answers.
Ref<NSMutableArray> convertFromNSArrayWithContentClassName(const Array& list, const String& contentClassName);

// Dictionaries become objects of the class that they name; other elements stay.
Ref<NSMutableArray> convertFromNSArray(const Array& list);

// The one object that the dictionary describes.
Ref<NSMutableArray> convertFromNSDictionary(const Dictionary& dictionary);

Ref<NSMutableArray> objectArrayFromDictionaryArray(const Array& dictionaries);
