// The inspector's page of a touched view, as the screen that owns the view knows it: with all controllers around it,
// down to that of the row under the finger.
#pragma once
#include "framework/Classes/Debugger/Public/Additions/NSObject+InlineDebugger.h"

// Asked of the owner. The caller sets the title.
inline constexpr Open<Ref<QWFormTableViewController>(UIViewController&, const Ref<UIView>&)> inlineDebuggerForSubView{
    "inlineDebuggerForSubView:"};

// A row that leads to the controller's own page. Those that have a name are told by it.
Ref<QWTableViewCellController> cellControllerForController(const Object& controller);
Ref<QWFormSection> controllerHierarchyIn(const Ref<QWFormTableViewController>& page);  // to be added to
