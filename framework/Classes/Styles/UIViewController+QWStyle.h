// Finds the style sheet and the style of a view controller.
//
// The default style sheet is used if it contains a style for the controller. Otherwise, the controller uses the style
// sheet that is named in `stylesheetFileName` or like its class. Without such a file, it shares the style sheet of its
// container or of the previous screen.
#pragma once
#include "framework/Classes/Styles/QWStyleManager.h"
#include "platform/UIKit/Controllers/UIViewController.h"

inline constexpr Attached<String> stylesheetFileName{"stylesheetFileName"};  // without extension

// The framework's container that shows this controller, or null.
inline constexpr Open<Ref<UIViewController>(UIViewController&)> containerViewController{"containerViewController"};

Ref<QWStyleManager> styleManager(const Ref<UIViewController>& controller);  // looked up on the first call, then cached
void setStyleManager(const Ref<UIViewController>& controller, const Ref<QWStyleManager>& manager);

MutableDictionary controllerStyle(const Ref<UIViewController>& controller);  // null if there is none
MutableDictionary applyStyle(const Ref<UIViewController>& controller);
// Finds the controller's style in `parent` and applies it. If `parent` is null, searches the controller's style sheet.
MutableDictionary applyStyleWithParentStyle(const Ref<UIViewController>& controller, const MutableDictionary& parent);
