#include "framework/Classes/Foundation/Public/Runtime/QWEnumDescriptor.h"

IMPLEMENT(QWEnumDescriptor)

Ref<QWEnumDescriptor> QWEnumDefinitionFunc(const String& name, bool bitMask, const String& labels,
                                           std::initializer_list<int32_t> values) {
  auto pieces = labels->componentsSeparatedByString(",");
  if (pieces->count() != values.size()) assertionFailure(name->utf8() + " has not one value for each label");

  auto valuesAndLabels = make<NSMutableDictionary>();
  auto value = values.begin();
  for (auto& piece : *pieces) {
    if (value == values.end()) break;
    auto label = as<NSString>(piece)->stringByTrimmingCharactersInSet(NSCharacterSet::whitespaceCharacterSet());
    valuesAndLabels->setObjectForKey(box(*value++), label);
  }

  auto descriptor = make<QWEnumDescriptor>();
  descriptor->setName(name);
  descriptor->setValuesAndLabels(valuesAndLabels);
  descriptor->setIsBitMask(bitMask);
  return descriptor;
}
