// Finds the controller that may present something over everything else.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"

// What is presented comes first, then the container around it, then its navigation, for as long as there is any.
Ref<UIViewController> topMostRootPresentedViewController(const Ref<UIViewController>& controller);
