// Maps the labels of an enumeration to their numbers, so that an integer property can be shown and edited by label.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWEnumDescriptor : public NSObject {
  OBJECT(QWEnumDescriptor, NSObject)
  PROPERTY(String, name, setName)
  PROPERTY(Dictionary, valuesAndLabels, setValuesAndLabels)  // numbers by label
  PROPERTY(bool, isBitMask, setIsBitMask)                    // whether labels can be combined
};

// Creates a descriptor from comma-separated labels and their numbers, in the same order. The result isn't cached.
//   QWEnumDefinitionFunc("UITableViewStyle", false, "UITableViewStylePlain, UITableViewStyleGrouped", {0, 1})
Ref<QWEnumDescriptor> QWEnumDefinitionFunc(const String& name, bool bitMask, const String& labels,
                                           std::initializer_list<int32_t> values);
