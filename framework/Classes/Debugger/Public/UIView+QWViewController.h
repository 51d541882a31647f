// Whose a view is, and where it lies.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

Ref<UIViewController> findParentActivity(const Ref<UIView>& view);  // the nearest screen around it that shows just now
String computeMetricsPath(const Ref<UIView>& view);                 // "3/1": the second view in the window's fourth

// All screens that a window shows, and those in popovers. One whose view isn't loaded shows nothing.
Array findControllersDisplayedInWidow(const Ref<UIWindow>& window);
