// Finds the controller of a view, and the view's position in the view hierarchy.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

Ref<UIViewController> findParentActivity(const Ref<UIView>& view);  // the nearest controller whose view contains it
String computeMetricsPath(const Ref<UIView>& view);  // "3/1" is the second subview of the window's fourth subview

// Returns the controllers in a window whose views are loaded, including those in popovers.
Array findControllersDisplayedInWidow(const Ref<UIWindow>& window);
