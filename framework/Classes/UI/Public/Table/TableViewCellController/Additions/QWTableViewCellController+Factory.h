// Ready-made rows that show an object: its values are bound to what lies in the cell, and controls there get actions.
//
//   cellControllerWith<FilmRow>({.name = "film",
//                                .value = film,
//                                .bindings = dictionaryOf({{"title.text", "title"}}),
//                                .controlActions = {{"buttons.play", [](auto&, auto& row) { play(row->value()); }}}})
//
// Names of views lead to what is meant in the cell, with points between them.
#pragma once
#include <map>

#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Controls/UIControl.h"

using QWTableViewCellControlBlock =
    std::function<void(const Ref<UIControl>& control, const Ref<QWTableViewCellController>& row)>;

struct QWRowParts {
  String name = {};  // by which sheets know the row
  Object value = {};
  Dictionary bindings = {};  // from a property in the cell to one of the value
  std::map<std::string, QWTableViewCellControlBlock> controlActions = {};
  QWTableViewCellBlock setup = {};  // after the bindings, whenever a cell is to show the row
  QWTableViewCellControllerBlock action = {};
};
void setupCellControllerWith(const Ref<QWTableViewCellController>& row, const QWRowParts& parts);

template <class Row = QWTableViewCellController>
Ref<Row> cellControllerWith(const QWRowParts& parts) {
  auto row = make<Row>();
  setupCellControllerWith(row, parts);
  return row;
}
template <class Row = QWTableViewCellController>
Ref<Row> cellControllerWithName(const String& name) {
  return cellControllerWith<Row>({.name = name});
}
