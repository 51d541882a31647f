#include <mutex>
#include <unordered_map>

#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWNativeTypes.h"
#include "framework/Classes/Foundation/Public/Conversion/StrictConversion.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Helpers/Dates/NSDate+QWNSDateConversionsAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"

// ---- finding converters

// Finds a converter by its name, such as "convertFromNSString:". The name contains the class `named`, or its nearest
// superclass for which `receiver` has a converter.
static Selector findConverterName(Class& receiver, const char* before, Class& named, const char* after) {
  for (auto c = &named; c; c = c->superclass())
    if (auto name = before + c->name() + after; receiver.operation(name)) return Selector(name);
  return {};
}
Selector convertFromObjectSelector(Class& target, const Object& value) {
  return findConverterName(target, "convertFrom", value->isa(), ":");
}
Selector convertFromObjectWithContentClassNameSelector(Class& target, const Object& value) {
  return findConverterName(target, "convertFrom", value->isa(), ":withContentClassName:");
}
Selector convertToObjectSelector(Class& target, const Object& value) {
  return findConverterName(value->isa(), "convertTo", target, ":");
}
Selector valueTransformerObjectSelector(Class& target, const Object&) {
  return findConverterName(NSValueTransformer::theClass(), "convert", target, "FromObject:");
}

namespace {

struct Converter {
  Class* receiver = nullptr;
  Selector operation;

  explicit operator bool() const { return bool(operation); }
  Object operator()(const Object& value, const String& contentClassName = {}) const {
    return send(*receiver, operation, {value, contentClassName});
  }
};

class QWNSValueTransformerCache {
 public:
  Converter find(const QWNSValueTransformerIdentifier& identifier) {
    std::lock_guard guard(lock_);
    auto i = converters_.find(identifier);
    return i == converters_.end() ? Converter() : i->second;
  }
  void insert(const QWNSValueTransformerIdentifier& identifier, const Converter& converter) {
    std::lock_guard guard(lock_);
    converters_[identifier] = converter;
  }

 private:
  struct Hash {
    size_t operator()(const QWNSValueTransformerIdentifier& id) const {
      return size_t(id.sourceClass) + size_t(id.targetClass) + size_t(id.contentClass);
    }
  };
  std::mutex lock_;
  std::unordered_map<QWNSValueTransformerIdentifier, Converter, Hash> converters_;
};
QWNSValueTransformerCache& cache() {
  static auto& c = *new QWNSValueTransformerCache;
  return c;
}

// Returns the cached converter for these classes. Without one, searches for a converter and caches it.
Converter cachedConverter(const QWNSValueTransformerIdentifier& identifier, FunctionRef<Converter()> search) {
  if (auto cached = cache().find(identifier)) return cached;
  auto converter = search();
  if (converter) cache().insert(identifier, converter);
  return converter;
}

Converter converterToClass(const Object& value, Class& target) {
  return cachedConverter({&value->isa(), &target, nullptr}, [&]() -> Converter {
    if (auto from = convertFromObjectSelector(target, value)) return {&target, from};
    if (auto to = convertToObjectSelector(target, value)) return {&value->isa(), to};
    return {&NSValueTransformer::theClass(), valueTransformerObjectSelector(target, value)};
  });
}
Converter converterToContent(const Object& value, Class& target, Class& content) {
  return cachedConverter({&value->isa(), &target, &content}, [&]() -> Converter {
    if (auto from = convertFromObjectWithContentClassNameSelector(target, value)) return {&target, from};
    return {&content, convertFromObjectSelector(content, value)};
  });
}

}  // namespace

Dictionary converterWithIdentifier(const QWNSValueTransformerIdentifier& identifier) {
  auto converter = cache().find(identifier);
  if (!converter) return {};
  return dictionaryOf({{QWNSValueTransformerCacheClassTag, converter.receiver},
                       {QWNSValueTransformerCacheSelectorTag, box(converter.operation)}});
}
void registerConverterWithIdentifierSelectorClassSelector(const QWNSValueTransformerIdentifier& identifier,
                                                          Class& selectorClass, Selector selector) {
  cache().insert(identifier, {&selectorClass, selector});
}

// ---- converting to objects

static void doNothing(NSObject&) {}
[[maybe_unused]] static const bool extended =
    NSObject::theClass().extend({postProcessAfterConversion.implementedBy<doNothing>()});

// Setting a property may run conversions that don't belong to this one, so they aren't strict.
static void storeLeniently(const Object& value, QWProperty& property) {
  StrictConversion lenient(false);
  property.store(value);
}
// Sets the result of a conversion, unless it has the wrong class.
static Object setResult(const Object& result, Class* expected, const Ref<QWProperty>& property) {
  if (result && expected && !result->isa().isKindOf(*expected)) {
    QWDebugLog(result, "a value of class '%@' isn't a '%@'", result->isa().name(), expected->name());
    return {};
  }
  if (property) storeLeniently(result, *property);
  return result;
}

static bool isDateOrText(const Object& value, Class* target) {
  return (is<NSString>(value) && isClassKindOfClass(target, &NSDate::theClass())) ||
         (is<NSDate>(value) && isClassKindOfClass(target, &NSString::theClass()));
}
static Object convertDateOrString(const Object& value, const String& format) {
  if (auto text = as<NSString>(value)) return dateFromStringWithDateFormat(text, format);
  return stringFromDateWithDateFormat(as<NSDate>(value), format);
}
// If the property has no date format, reads a stored date with its time of day. Otherwise, returns null.
static Date dateWithTimeOfDay(const Object& value, const QWPropertyExtendedAttributes& attributes) {
  constexpr size_t day = std::string_view("2015-03-07").size();
  auto text = attributes.declaresDateFormat() ? nullptr : as<NSString>(value);
  return text && text->length() > day ? dateFromStringWithISO8601TimePointFormat(text) : nullptr;
}

// Sets the properties of an object from a dictionary. The object is the property's current value, or a new one.
static Object objectFromValue(const Object& value, Class* target, const Ref<QWProperty>& property) {
  auto source = as<NSDictionary>(value);
  if (!source)
    throw NSException(NSGenericException,
                      format("object of type '%@' can only be set from dictionary", Object(target))->utf8());
  auto currentValue = property ? property->value() : Object();
  auto object = currentValue ? currentValue : objectNamedInDictionary(source, target);
  if (!object) return {};
  fillWithoutRecursion([=] {
    transformToObject(source, object);
    StrictConversion lenient(false);
    postProcessAfterConversion(*object);
  });
  if (property && property->value() != object) storeLeniently(object, *property);
  return object;
}

Object transformToClassInProperty(const Object& value, Class* target, const Ref<QWProperty>& property) {
  if (!value || is<NSNull>(value)) return setResult({}, target, property);

  if (auto attributes = property ? property->extendedAttributes() : nullptr) {
    // The attributes are read before the conversion, because conversions inside it reuse the `attributes` object.
    auto content = attributes->contentType();
    auto labels = attributes->valuesAndLabels();
    auto dateFormat = isDateOrText(value, target) ? attributes->dateFormat() : String();
    auto fullDate = dateFormat ? dateWithTimeOfDay(value, *attributes) : nullptr;

    if (content)
      if (auto convert = converterToContent(value, target ? *target : *content, *content))
        return setResult(convert(value, content->name()), target, property);
    if (auto valueOfLabel = labels ? labels->objectForKey(value) : Object())
      return setResult(valueOfLabel, nullptr, property);
    if (fullDate) return setResult(fullDate, target, property);
    if (dateFormat) return setResult(convertDateOrString(value, dateFormat), target, property);
  }

  if (!target && QWUntrustedConversion::isActive()) return setResult(value, nullptr, property);
  // A list is converted even if its class fits already, because its elements may have to be converted.
  if (target && !is<NSArray>(value) && value->isa().isKindOf(*target)) return setResult(value, target, property);
  if (auto convert = target ? converterToClass(value, *target) : Converter())
    return setResult(convert(value), target, property);
  return objectFromValue(value, target, property);
}
Object transformToClass(const Object& value, Class* target) { return transformToClassInProperty(value, target, {}); }

void transformToObject(const Dictionary& source, const Object& target) {
  auto model = as<QWObject>(target);
  bool keepsIdentity = model && QWUntrustedConversion::isActive();
  auto fill = [&] {
    for (auto& descriptor : allPropertyDescriptors(target)) {
      auto& name = descriptor->name();
      auto entry = source->objectForKey(Key(name));
      // A property that is declared by several classes is set only once.
      if (!entry || propertyDescriptorForClassKey(target->isa(), name) != descriptor.get()) continue;
      if (keepsIdentity && name->isEqualToString("uniqueId")) continue;
      // The previous property may have reset `isLoading`. This happens if it is `uniqueId`, or if its entry refers to
      // this object itself.
      if (model && !model->isLoading()) model->setIsLoading(true);
      try {
        transformInProperty(entry, make<QWProperty>(target, name));
      } catch (const UnreadableText& e) {  // the other properties are still set
        NSLog("'%@' of a new %@ is left out: %@", name, target->isa().name(), e.reason);
      }
    }
  };
  if (model)
    model->whileLoading(fill);
  else
    fill();
}

// ---- converting to other types

template <auto convert>
static Object convertAndBox(const Object& value) {
  return box(convert(value));
}
static float convertToFloat(const Object& value) { return float(convertFloatFromObject(value)); }

// Indexed by QWClassPropertyDescriptorType.
static constexpr Object (*scalarConverters[])(const Object&) = {convertAndBox<convertCharFromObject>,
                                                                convertAndBox<convertIntegerFromObject>,
                                                                convertAndBox<convertShortFromObject>,
                                                                convertAndBox<convertLongFromObject>,
                                                                convertAndBox<convertLongLongFromObject>,
                                                                convertAndBox<convertUnsignedCharFromObject>,
                                                                convertAndBox<convertUnsignedIntFromObject>,
                                                                convertAndBox<convertUnsignedShortFromObject>,
                                                                convertAndBox<convertUnsignedLongFromObject>,
                                                                convertAndBox<convertUnsignedLongLongFromObject>,
                                                                convertAndBox<convertToFloat>,
                                                                convertAndBox<convertDoubleFromObject>,
                                                                convertAndBox<convertBoolFromObject>};

// All integer types can hold an enumeration except char, which stands for a boolean.
static Ref<QWEnumDescriptor> enumDescriptorOf(const Ref<QWProperty>& property,
                                              const QWPropertyExtendedAttributes& attributes) {
  auto kind = property->descriptor()->propertyType();
  bool isWhole = kind > QWClassPropertyDescriptorTypeChar && kind <= QWClassPropertyDescriptorTypeUnsignedLongLong;
  return isWhole ? attributes.enumDescriptor() : nullptr;
}

static Object convertStructure(const Object& value, const String& name) {
  auto convert = "convert" + name->utf8() + "FromObject:";
  if (!hasOperation(NSValueTransformer::theClass(), convert))
    throw NSException(NSGenericException, "No transform selector for struct of type '" + name->utf8() + "'");
  return send(NSValueTransformer::theClass(), convert, {value});
}

static Object convertNonObject(const Object& value, const Ref<QWProperty>& property) {
  auto& attributes = *property->extendedAttributes();
  if (auto labels = attributes.valuesAndLabels())
    if (auto valueOfLabel = labels->objectForKey(value)) return valueOfLabel;
  if (auto numbers = enumDescriptorOf(property, attributes))
    return box(convertEnumFromObjectWithEnumDescriptorBitMask(value, numbers, numbers->isBitMask()));

  auto kind = property->descriptor()->propertyType();
  if (size_t(kind) < std::size(scalarConverters)) return scalarConverters[kind](value);
  switch (kind) {
    case QWClassPropertyDescriptorTypeClass: return box(convertClassFromObject(value));
    case QWClassPropertyDescriptorTypeSelector: return box(convertSelectorFromObject(value));
    case QWClassPropertyDescriptorTypeStruct:
    case QWClassPropertyDescriptorTypeStructPointer:
      return convertStructure(value, property->descriptor()->className());
    default: throw NSException(NSGenericException, "Not supported");
  }
}

Object transformInProperty(const Object& value, const Ref<QWProperty>& property) {
  auto descriptor = property->descriptor();
  if (!descriptor || descriptor->propertyType() == QWClassPropertyDescriptorTypeObject)
    return transformToClassInProperty(value, property->type(), property);
  auto converted = convertNonObject(value, property);
  storeLeniently(converted, *property);
  return converted;
}

Object transformPropertyToClass(const Ref<QWProperty>& property, Class* target) {
  auto value = property->value();
  if (auto attributes = property->extendedAttributes()) {
    auto numbers = is<NSNumber>(value) ? enumDescriptorOf(property, *attributes) : Ref<QWEnumDescriptor>();
    if (numbers && isClassKindOfClass(target, &NSString::theClass()))
      return convertEnumToStringWithEnumDescriptorBitMask(as<NSNumber>(value)->integerValue(), numbers,
                                                          numbers->isBitMask());
    if (isDateOrText(value, target)) return convertDateOrString(value, attributes->dateFormat());
  }
  return transformToClass(value, target);
}
