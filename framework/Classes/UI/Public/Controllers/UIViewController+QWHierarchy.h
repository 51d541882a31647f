// Finds the controller that can present another one above everything else.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

// Starts at `controller` and moves on to the controller that it presents, otherwise to its container, otherwise to its
// navigation controller. Returns the last one, which has none of these.
Ref<UIViewController> topMostRootPresentedViewController(const Ref<UIViewController>& controller);
