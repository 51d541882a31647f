// Helpers for containers whose list of children changes. Only their source files include this header.
#pragma once
#include "framework/Classes/UI/Public/Controllers/Containers/UIViewController+QWContainerViewController.h"
#include "platform/UIKit/Views/ListOf.h"

// Makes the container the parent of these controllers. Its existing children aren't notified again.
inline void adoptChildren(UIViewController& container, const Array& controllers) {
  for (auto& object : controllers) {
    auto controller = as<UIViewController>(object);
    if (containerViewController(*controller).root() != &container) setContainerViewController(*controller, &container);
  }
}
// Removes these controllers and their views from the container. Controllers that another container has adopted
// meanwhile stay there.
inline void releaseChildren(UIViewController& container, const Array& controllers) {
  for (auto& object : controllers) {
    auto controller = as<UIViewController>(object);
    if (containerViewController(*controller).root() == &container) setContainerViewController(*controller, nullptr);
  }
}
// Loads the views of all children. `controllers` must refer to the container's own list: if loading a view changes that
// list, the views of the new children are loaded, too.
inline void loadViews(const Array& controllers) {
  for (Array loaded; loaded != controllers;) {
    loaded = controllers;
    for (auto& controller : loaded) as<UIViewController>(controller)->view();
  }
}
