// Blocks around every push and pop of a navigation controller. Pops tell the top controller, before and after.
#pragma once
#include "platform/UIKit/Controllers/UINavigationController.h"

using QWNavigationBlock = std::function<void(const Ref<UINavigationController>& navigation,
                                             const Ref<UIViewController>& controller, bool animated)>;
inline constexpr Attached<QWNavigationBlock> willPushViewControllerBlock{"willPushViewControllerBlock"};
inline constexpr Attached<QWNavigationBlock> didPushViewControllerBlock{"didPushViewControllerBlock"};
inline constexpr Attached<QWNavigationBlock> willPopViewControllerBlock{"willPopViewControllerBlock"};
inline constexpr Attached<QWNavigationBlock> didPopViewControllerBlock{"didPopViewControllerBlock"};

Ref<UINavigationController> navigationControllerWithRootViewController(const Ref<UIViewController>& root);
