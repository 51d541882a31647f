#include <algorithm>

#include "framework/Classes/Foundation/Private/UnknownNames.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection+PropertyGrid.h"
#include "framework/Classes/UI/Public/Table/Properties/QWTableViewCellController+PropertyGrid.h"

static Object unwrapped(const Object& object) {
  auto value = as<NSValue>(object);
  auto wrapped = value ? value->nonretainedObjectValue() : Object();
  return wrapped ? wrapped : object;
}

static Array propertyNamesForObjectWithFilter(const Object& object, const String& filter) {
  auto lowercaseFilter = filter ? filter->lowercaseString()->utf8() : "";
  auto matchesFilter = [&](const String& name) {
    return name && name->lowercaseString()->utf8().find(lowercaseFilter) != std::string::npos;
  };
  std::vector<Object> names;
  if (auto dictionary = as<NSDictionary>(object)) {
    for (auto& key : dictionary->allKeys())
      if (matchesFilter(as<NSString>(transformToClass(key, &NSString::theClass())))) names.push_back(key);
  } else if (object) {
    for (auto& descriptor : allPropertyDescriptors(object))
      if (matchesFilter(descriptor->name()) && descriptor->extendedAttributesForInstance(object).editable())
        names.push_back(descriptor->name());
    std::reverse(names.begin(), names.end());  // inherited properties first
  }
  return make<NSArray>(std::move(names));
}

Ref<QWFormSection> sectionWithObjectPropertyFilterHeaderTitle(const Object& object, const String& filter,
                                                              const String& title, bool hidden, bool readOnly) {
  auto names = propertyNamesForObjectWithFilter(unwrapped(object), filter);
  return sectionWithObjectPropertiesHeaderTitle(object, names, title, hidden, readOnly);
}
static void reportUnknownProperty(const Object& object, Key keyPath) {
  auto dot = keyPath.rfind('.');
  auto name = dot == keyPath.npos ? keyPath : Key(keyPath.substr(dot + 1));
  auto owner = dot == keyPath.npos ? object : make<QWProperty>(object, keyPath.substr(0, dot))->value();
  if (owner)
    reportUnknownName(name, "is no property of " + owner->isa().name(), similarPropertyName(owner->isa(), name));
}
Ref<QWFormSection> sectionWithObjectPropertiesHeaderTitle(const Object& object, const Array& names, const String& title,
                                                          bool hidden, bool readOnly) {
  auto editedObject = unwrapped(object);
  auto section = title && title->length() ? QWFormSection::sectionWithHeaderTitle(QWLocalizedStringWithString(title))
                                          : QWFormSection::section();
  section->setHidden(hidden);
  if (!names) return section;
  auto dictionary = as<NSDictionary>(editedObject);
  for (auto& name : names) {
    auto property = dictionary ? QWProperty::propertyWithDictionaryKey(dictionary, name)
                               : make<QWProperty>(editedObject, as<NSString>(name));
    if (!property->descriptor()) reportUnknownProperty(editedObject, as<NSString>(name));
    if (auto row = cellControllerWithProperty(property, readOnly)) section->addCellController(row);
  }
  return section;
}
