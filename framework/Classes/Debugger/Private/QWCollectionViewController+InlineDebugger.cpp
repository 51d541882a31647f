// Adds the controller of the touched row to the inspector's page. For grids, it also adds the controller of the touched
// column.
#include "framework/Classes/Debugger/Private/UIViewController+InlineDebugger.h"
#include "framework/Classes/UI/Public/Grid/QWGridCollectionViewController.h"
#include "framework/Classes/UI/Public/Grid/QWGridTableViewCellController.h"

using Page = Ref<QWFormTableViewController>;
using View = const Ref<UIView>&;

// Returns the view itself or its nearest superview that meets the condition.
static Ref<UIView> findSuperview(View touched, FunctionRef<bool(View)> condition) {
  auto view = touched;
  while (view && !condition(view)) view = view->superview();
  return view;
}
static Ref<QWCollectionCellController> itemControllerForSubView(QWCollectionViewController& list, View touched) {
  Ref<QWCollectionCellController> found;
  findSuperview(touched, [&](View view) {
    auto controller = cellControllerOf(*view);
    if (controller && controller->containerController().root() == &list) found = controller;
    return bool(found);
  });
  return found;
}
static Object subItemControllerForSubViewInControllers(View touched, const Array& columns) {
  Object found;
  if (columns)
    findSuperview(touched, [&](View view) {
      for (auto& column : columns)
        if (as<QWTableViewCellController>(column)->view() == view) found = column;
      return bool(found);
    });
  return found;
}

static Page pageForRow(UIViewController& owner, View touched) {
  auto page = inlineDebuggerForSubView.callSuper<QWCollectionViewController>(owner, touched);
  if (auto item = itemControllerForSubView(static_cast<QWCollectionViewController&>(owner), touched))
    controllerHierarchyIn(page)->addCellController(cellControllerForController(item));
  return page;
}
static Page pageForColumn(UIViewController& owner, View touched) {
  auto page = inlineDebuggerForSubView.callSuper<QWGridCollectionViewController>(owner, touched);
  auto item = itemControllerForSubView(static_cast<QWCollectionViewController&>(owner), touched);
  auto row = as<QWGridTableViewCellController>(item);
  auto column = row ? subItemControllerForSubViewInControllers(touched, row->cellControllers()) : Object();
  if (column) controllerHierarchyIn(page)->addCellController(cellControllerForController(column));
  return page;
}

[[maybe_unused]] static const bool extended =
    QWCollectionViewController::theClass().extend({inlineDebuggerForSubView.implementedBy<pageForRow>()}) &&
    QWGridCollectionViewController::theClass().extend({inlineDebuggerForSubView.implementedBy<pageForColumn>()});
