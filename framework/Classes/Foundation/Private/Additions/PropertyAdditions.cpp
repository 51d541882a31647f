#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"

#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"

static void describeProperty(const Method& method, NSObject&, QWPropertyExtendedAttributes& attributes) {
  static_cast<const PropertyAddition*>(method.context)->describe(attributes);
}

bool describe(Class& c, std::initializer_list<PropertyAddition> additions) {
  struct Described {  // never destroyed, because the class refers to it
    PropertyAddition addition;
    std::string operation;
  };
  static auto& all = *new std::deque<Described>;
  for (auto& addition : additions) {
    auto& described = all.emplace_back(addition, operationFor(addition.property, PropertyHook::ExtendedAttributes));
    auto method =
        Signature<void, QWPropertyExtendedAttributes&>::method(described.operation.c_str(), false, describeProperty);
    method.context = &described.addition;
    c.extend({method});
  }
  return true;
}

Dictionary valuesByLabel(const char* labels, std::initializer_list<const char*> values) {
  auto valuesAndLabels = make<NSMutableDictionary>();
  auto value = values.begin();
  forEachPart(labels, ',', [&](std::string_view label) {
    valuesAndLabels->setObjectForKey(String(*value++), String(std::string(trimmed(label))));
  });
  return valuesAndLabels;
}
