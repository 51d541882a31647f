// Lists add the controller of the row under the finger, grids also that of its column.
#include "framework/Classes/Debugger/Private/UIViewController+InlineDebugger.h"
#include "framework/Classes/UI/Public/Grid/QWGridCollectionViewController.h"
#include "framework/Classes/UI/Public/Grid/QWGridTableViewCellController.h"

using Page = Ref<QWFormTableViewController>;
using View = const Ref<UIView>&;

// The nearest one around the view, or the view itself.
static Ref<UIView> around(View touched, Passing<bool(View)> isMeant) {
  auto view = touched;
  while (view && !isMeant(view)) view = view->superview();
  return view;
}
static Ref<QWCollectionCellController> itemControllerForSubView(QWCollectionViewController& list, View touched) {
  Ref<QWCollectionCellController> found;
  around(touched, [&](View view) {
    auto its = cellControllerOf(*view);
    if (its && its->containerController().root() == &list) found = its;
    return bool(found);
  });
  return found;
}
static Object subItemControllerForSubViewInControllers(View touched, const Array& columns) {
  Object found;
  if (columns)
    around(touched, [&](View view) {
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
    QWCollectionViewController::theClass().extend({inlineDebuggerForSubView.by<pageForRow>()}) &&
    QWGridCollectionViewController::theClass().extend({inlineDebuggerForSubView.by<pageForColumn>()});
