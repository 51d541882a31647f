// Creates the row that edits a property. The class of the row depends on the type and the attributes of the property.
// Returns null if the property can't be edited.
//
//   section->addCellController(cellControllerWithObjectKeyPath(film, "title"));
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

Ref<QWTableViewCellController> cellControllerWithProperty(const Ref<QWProperty>& property, bool readOnly = false);
inline Ref<QWTableViewCellController> cellControllerWithObjectKeyPath(const Object& object, Key keyPath,
                                                                      bool readOnly = false) {
  return cellControllerWithProperty(make<QWProperty>(object, keyPath), readOnly);
}
