// Every controller knows the container of the framework that shows it, and answers like it where only the outermost one
// can tell: which way the device is held, and which navigation it belongs to.
//
//   setContainerViewController(*child, container);    // a child of the container; its view is for that one to place
//   setContainerViewController(*child, nullptr);      // its view leaves the container, too
//   auto around = containerViewController(*child);
#pragma once
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "framework/Classes/Styles/UIViewController+QWStyle.h"

void setContainerViewController(UIViewController& controller, const Ref<UIViewController>& container);

// The link itself: one for each controller that has ever had a container. It owns nobody.
inline constexpr Attached<Ref<QWWeakRef>> containerViewControllerRef{"containerViewControllerRef"};
