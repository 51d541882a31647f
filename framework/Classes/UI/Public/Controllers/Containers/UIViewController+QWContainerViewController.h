// Links controllers to the framework's container that shows them. A controller in a container has the same interface
// orientation as the container.
//
//   setContainerViewController(*child, container);    // the container still has to add the child's view
//   setContainerViewController(*child, nullptr);      // also removes the child's view
//   auto container = containerViewController(*child);
#pragma once
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "framework/Classes/Styles/UIViewController+QWStyle.h"

void setContainerViewController(UIViewController& controller, const Ref<UIViewController>& container);

// A weak reference to the container. The first call of `setContainerViewController` creates it, and it stays with the
// controller.
inline constexpr Attached<Ref<QWWeakRef>> containerViewControllerRef{"containerViewControllerRef"};
