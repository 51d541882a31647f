// Converts the elements of lists. Elements that are converted to null are left out.
#pragma once
#include "platform/Runtime/Values/Values.h"

// Converts each element to the named class. If there is no such class, as for CGSize, uses the operation
// `convertCGSizeFromObject:` of NSValueTransformer.
Ref<NSMutableArray> convertFromNSArrayWithContentClassName(const Array& list, const String& contentClassName);

// Converts each dictionary to an object of the class that its "@class" names. Other elements are kept, and so are all
// dictionaries during a QWUntrustedConversion.
Ref<NSMutableArray> convertFromNSArray(const Array& list);

// Returns a list with the one object that the dictionary describes.
Ref<NSMutableArray> convertFromNSDictionary(const Dictionary& dictionary);

Ref<NSMutableArray> objectArrayFromDictionaryArray(const Array& dictionaries);
