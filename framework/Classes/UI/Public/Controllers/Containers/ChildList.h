// Steps that containers share when they are given another list of children. For their sources only.
#pragma once
#include "framework/Classes/UI/Public/Controllers/Containers/UIViewController+QWContainerViewController.h"
#include "platform/UIKit/Views/ListOf.h"

// Those that are its children already aren't told anything.
inline void adoptChildren(UIViewController& container, const Array& controllers) {
  for (auto& object : controllers) {
    auto controller = as<UIViewController>(object);
    if (containerViewController(*controller).root() != &container) setContainerViewController(*controller, &container);
  }
}
// Their views leave, too. One that another container has taken meanwhile stays there.
inline void letGo(UIViewController& container, const Array& controllers) {
  for (auto& object : controllers) {
    auto controller = as<UIViewController>(object);
    if (containerViewController(*controller).root() == &container) setContainerViewController(*controller, nullptr);
  }
}
// The container's own list is given here: a child that loads may change it.
inline void loadViews(const Array& controllers) {
  for (Array loaded; loaded != controllers;) {
    loaded = controllers;
    for (auto& controller : loaded) as<UIViewController>(controller)->view();
  }
}
