// Finds the controller of a view, and the view's position in the view hierarchy.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

Ref<UIViewController> findParentActivity(const Ref<UIView>& view);  // the nearest visible controller around the view
String computeMetricsPath(const Ref<UIView>& view);  // "3/1" is the second subview of the window's fourth subview

// Returns all controllers that a window shows, including those in popovers. Controllers whose view isn't loaded are
// left out.
Array findControllersDisplayedInWidow(const Ref<UIWindow>& window);
