#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Document/ModelObjectRegistry.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Runtime/Values/Values.h"

Object objectNamedInDictionary(const Dictionary& source, Class* expected) {
  auto rejectClass = [&](const Object& found) {
    QWDebugLog(source, "class '%@' can't be used where '%@' is expected", found, Object(expected));
    return Object();
  };
  auto type = expected;
  if (auto name = source[QWSerializerClassTag]) {
    type = is<NSString>(name) ? Class::named(as<NSString>(name)) : nullptr;
    if (!type || !isClassKindOfClass(type, expected)) return rejectClass(name);
  }
  if (!type || !type->isKindOf(QWObject::theClass())) return type ? type->create() : Object();

  // Existing model objects may only be used on the main thread, and untrusted data must not change them.
  if (QWUntrustedConversion::isActive() || !NSThread::isMainThread()) return type->create();
  auto uniqueId = as<NSString>(source["uniqueId"]);
  auto existingObject = objectWithUniqueId(uniqueId);
  if (existingObject && existingObject->isa().isKindOf(*type)) return existingObject;
  auto object = type->create();
  if (object && !existingObject) registerObjectWithUniqueId(object, uniqueId);
  return object;
}

Object objectFromDictionary(Class& expected, const Dictionary& source) {
  if (&expected == &NSObject::theClass() && QWUntrustedConversion::isActive()) return source;
  auto object = objectNamedInDictionary(source, &expected);
  if (object) fillWithoutRecursion([=] { transformToObject(source, object); });
  return object;
}

Object convertFromObject(Class& target, const Object& value) {
  if (!value) return {};
  if (auto from = convertFromObjectSelector(target, value)) return send(target, from, {value});
  if (auto by = valueTransformerObjectSelector(target, value)) return send(NSValueTransformer::theClass(), by, {value});
  return {};
}

// ---- default converters for all classes

// Converts the only element of a list. An empty list gives null.
static Object convertFromNSArray(Class& target, const Array& list) {
  if (list->count() > 1) assertionFailure("too much elements in array");
  if (list->count() != 1) return {};
  auto element = list->firstObject();
  bool anyObject = &target == &NSObject::theClass();
  return anyObject && is<NSDictionary>(element) ? objectFromDictionary(target, as<NSDictionary>(element))
                                                : transformToClass(element, &target);
}
static String convertToNSString(Class&, const Object& value) {
  return value ? format("%@ : <%p>", value, &value->isa()) : "nil";
}

[[maybe_unused]] static const bool extended = NSObject::theClass().extend({
    operation<convertFromNSArray>("convertFromNSArray:"),
    operation<convertToNSString>("convertToNSString:"),
});
