// Blocks that run before and after each push and pop of a navigation controller. The pop blocks receive the controller
// on top of the stack at that moment: first the one that is popped, then the one that it uncovers.
#pragma once
#include "platform/UIKit/Controllers/UINavigationController.h"

using QWNavigationBlock = std::function<void(const Ref<UINavigationController>& navigation,
                                             const Ref<UIViewController>& controller, bool animated)>;
inline constexpr Attached<QWNavigationBlock> willPushViewControllerBlock{"willPushViewControllerBlock"};
inline constexpr Attached<QWNavigationBlock> didPushViewControllerBlock{"didPushViewControllerBlock"};
inline constexpr Attached<QWNavigationBlock> willPopViewControllerBlock{"willPopViewControllerBlock"};
inline constexpr Attached<QWNavigationBlock> didPopViewControllerBlock{"didPopViewControllerBlock"};

Ref<UINavigationController> navigationControllerWithRootViewController(const Ref<UIViewController>& root);
