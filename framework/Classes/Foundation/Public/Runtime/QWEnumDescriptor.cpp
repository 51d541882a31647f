/*
 * Pairs a comma-separated list of labels with numbers by position and stores the result in a new
 * descriptor.
 */
#include "framework/Classes/Foundation/Public/Runtime/QWEnumDescriptor.h"

#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"

IMPLEMENT(QWEnumDescriptor)

Ref<QWEnumDescriptor> QWEnumDefinitionFunc(const String& name, bool bitMask, const String& labels,
                                           std::initializer_list<int32_t> values) {
  auto valuesAndLabels = make<NSMutableDictionary>();
  size_t count = 0;
  forEachPart(labels->utf8(), ',', [&](std::string_view label) {
    // Counts surplus labels too, without reading past the numbers, so that the check below notices
    // a mismatch in either direction. The first label raises `count` to 1 and reads index 0.
    if (count++ < values.size())
      valuesAndLabels->setObjectForKey(box(values.begin()[count - 1]), std::string(trimmed(label)));
  });
  if (count != values.size()) assertionFailure(name->utf8() + " needs exactly one value for each label");

  auto descriptor = make<QWEnumDescriptor>();
  descriptor->setName(name);
  descriptor->setValuesAndLabels(valuesAndLabels);
  descriptor->setIsBitMask(bitMask);
  return descriptor;
}
