// Every controller finds the sheet that its screen is styled by, and its own style in it.
//
// That is the default sheet where it says anything about the controller; else one of its own, named by the controller
// or like its class; else the sheet of whoever shows it.
#pragma once
#include "framework/Classes/Styles/QWStyleManager.h"
#include "platform/UIKit/Controllers/UIViewController.h"

inline constexpr Attached<String> stylesheetFileName{"stylesheetFileName"};  // a sheet of its own, without extension

// The container of the framework that shows it, if any.
inline constexpr Open<Ref<UIViewController>(UIViewController&)> containerViewController{"containerViewController"};

Ref<QWStyleManager> styleManager(const Ref<UIViewController>& controller);  // found once, and kept
void setStyleManager(const Ref<UIViewController>& controller, const Ref<QWStyleManager>& manager);

MutableDictionary controllerStyle(const Ref<UIViewController>& controller);  // nothing when no sheet says anything
MutableDictionary applyStyle(const Ref<UIViewController>& controller);
// Looks in the given style, or in the controller's sheet without one.
MutableDictionary applyStyleWithParentStyle(const Ref<UIViewController>& controller, const MutableDictionary& parent);
