// Creates rows that show an object. Properties of the object are bound to views in the cell, and controls get actions.
//
//   cellControllerWith<FilmRow>({.name = "film",
//                                .value = film,
//                                .bindings = dictionaryOf({{"title.text", "title"}}),
//                                .controlActions = {{"buttons.play", playFilm}}})
//
// A path such as "buttons.play" leads to the view "play" inside the view "buttons".
#pragma once
#include <map>

#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Controls/UIControl.h"

using QWTableViewCellControlBlock =
    std::function<void(const Ref<UIControl>& control, const Ref<QWTableViewCellController>& row)>;

struct QWRowParts {
  String name = {};  // identifies the row in style sheets
  Object value = {};
  Dictionary bindings = {};  // maps properties of views in the cell to properties of `value`
  std::map<std::string, QWTableViewCellControlBlock> controlActions = {};
  QWTableViewCellBlock setup = {};  // runs each time the row gets a cell, after the bindings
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
