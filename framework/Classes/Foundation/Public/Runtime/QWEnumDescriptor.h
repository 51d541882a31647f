// The labels of an integer property.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWEnumDescriptor : public NSObject {
  OBJECT(QWEnumDescriptor, NSObject)
  PROPERTY(String, name, setName)
  PROPERTY(Dictionary, valuesAndLabels, setValuesAndLabels)  // from the label to its number
  PROPERTY(bool, isBitMask, setIsBitMask)                    // labels may be combined
};

// The numbers stand in the order of the labels. Who is asked often keeps what it made.
//   QWEnumDefinitionFunc("UITableViewStyle", false, "UITableViewStylePlain, UITableViewStyleGrouped", {0, 1})
Ref<QWEnumDescriptor> QWEnumDefinitionFunc(const String& name, bool bitMask, const String& labels,
                                           std::initializer_list<int32_t> values);
