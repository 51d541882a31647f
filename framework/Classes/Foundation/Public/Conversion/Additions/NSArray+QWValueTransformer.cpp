/*
 * Converts lists and dictionaries into arrays of objects. An element's type comes from a content
 * class name, from the class tag in its dictionary, or is left to objectFromDictionary. All ways
 * lead through convertElements, which drops elements without a result. The static functions at the
 * end make the converters available under their operation names.
 */
#include "framework/Classes/Foundation/Public/Conversion/Additions/NSArray+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"

// The result can be shorter than the list, so positions in the two need not match: if the second
// of three elements fails, the third moves to index 1.
static Ref<NSMutableArray> convertElements(const Array& list, FunctionRef<Object(const Object&)> convert) {
  auto results = make<NSMutableArray>();
  // The loop runs over a copy, so that it is not disturbed if a converter changes the list.
  for (auto& element : list->copied())
    if (auto result = convert(element)) results->addObject(result);
  return results;
}

Ref<NSMutableArray> convertFromNSArrayWithContentClassName(const Array& list, const String& contentClassName) {
  auto content = Class::named(contentClassName);
  // The name need not be that of a class. For "CGSize", the operation "convertCGSizeFromObject:"
  // is looked up instead.
  auto converter = "convert" + contentClassName->utf8() + "FromObject:";
  return convertElements(list, [&](const Object& element) -> Object {
    if (content) return transformToClass(element, content);
    if (hasOperation(NSValueTransformer::theClass(), converter))
      return send(NSValueTransformer::theClass(), converter, {element});
    assertionFailure("no convertion function found");
    return {};
  });
}

Ref<NSMutableArray> convertFromNSArray(const Array& list) {
  return convertElements(list, [](const Object& element) -> Object {
    auto dictionary = as<NSDictionary>(element);
    // During an untrusted conversion, dictionaries are passed on as they are, so the data cannot
    // choose a class to create.
    if (!dictionary || QWUntrustedConversion::isActive()) return element;
    if (auto name = dictionary[QWSerializerClassTag])
      return transformToClass(dictionary,
                              Class::named(as<NSString>(name)));  // with the class's own converter, if it has one
    assertionFailure(format("No @class defined in %@. cannot resolve the type automatically. Please define @class in "
                            "the dictionary or specify contentType in the attributes",
                            dictionary)
                         ->utf8());
    // Where the assertion lets the program go on, the element is left out.
    return {};
  });
}

// Treats the dictionary as a list with one element, so the result has at most one object.
Ref<NSMutableArray> convertFromNSDictionary(const Dictionary& dictionary) {
  return objectArrayFromDictionaryArray(arrayOf(dictionary));
}
Ref<NSMutableArray> objectArrayFromDictionaryArray(const Array& dictionaries) {
  return convertElements(dictionaries, [](const Object& element) -> Object {
    if (auto dictionary = as<NSDictionary>(element)) return objectFromDictionary(NSObject::theClass(), dictionary);
    // Unlike in convertFromNSArray, elements that are not dictionaries are not kept.
    assertionFailure("invalid object type in array");
    return {};
  });
}

// ---- converters that are found by name

static Array listWithContent(Class&, const Array& list, const String& contentClassName) {
  return convertFromNSArrayWithContentClassName(list, contentClassName);
}
static Array listFromList(Class&, const Array& list) { return convertFromNSArray(list); }
static Array listFromDictionary(Class&, const Dictionary& dictionary) { return convertFromNSDictionary(dictionary); }

[[maybe_unused]] static const bool extended = NSArray::theClass().extend({
    operation<listWithContent>("convertFromNSArray:withContentClassName:"),
    operation<listFromList>("convertFromNSArray:"),
    operation<listFromDictionary>("convertFromNSDictionary:"),
});
