// The inspector's page for a touched view. It also lists the controllers that contain the view, from the outermost one
// to that of the touched row.
#pragma once
#include "framework/Classes/Debugger/Public/Additions/NSObject+InlineDebugger.h"

// Called on the controller that owns the view. The caller sets the title.
inline constexpr Open<Ref<QWFormTableViewController>(UIViewController&, const Ref<UIView>&)> inlineDebuggerForSubView{
    "inlineDebuggerForSubView:"};

// Creates a row that opens the page of the controller. Its title is the controller's name, or its class if it has no
// name.
Ref<QWTableViewCellController> cellControllerForController(const Object& controller);
// Returns the section that lists the controllers. Other files add their rows to it.
Ref<QWFormSection> controllerHierarchyIn(const Ref<QWFormTableViewController>& page);
