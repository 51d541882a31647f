// The part of UIApplication that deals with the view controllers of all windows, such as rotation and memory warnings.
#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Text/Keyboard.h"

static void visitTree(UIViewController& controller, FunctionRef<void(UIViewController&)> function) {
  function(controller);
  for (auto& c : controller.childViewControllers()->copied()) visitTree(*as<UIViewController>(c), function);
}
std::vector<Ref<UIView>> UIApplication::outermostViews() const {
  std::vector<Ref<UIView>> views;
  auto add = [&](UIViewController& controller) {
    if (controller.isViewLoaded() && !controller.view()->superview()) views.push_back(controller.view());
  };
  for (auto& w : windows()) {
    auto window = as<UIWindow>(w);
    views.push_back(window);
    for (auto& c : window->controllers()) visitTree(*c, add);
  }
  return views;
}

// Ends the transitions of screens at once, because their animations lead to positions of the previous orientation.
static void endScreenTransitionsIn(const UIView& view) {
  for (auto& each : view.subviews()) {
    auto subview = as<UIView>(each);
    auto screen = subview->owner();
    auto layer = subview->layer();
    bool isMoving = layer->animationForKey("position") || layer->animationForKey("opacity");
    if (screen) layer->removeAnimationForKey("position");
    bool isDisappearing = screen && isMoving && screen->isTransitioningOut();
    isDisappearing ? subview->removeFromSuperview() : endScreenTransitionsIn(*subview);
  }
}

void UIApplication::rotateToInterfaceOrientation(UIInterfaceOrientation to) {
  pendingRotation_ = nullptr;
  if (!UIDevice::currentDevice()->isGeneratingDeviceOrientationNotifications()) {
    pendingRotation_ = NSNotificationCenter::defaultCenter()->addObserverForNameObjectUsingBlock(
        UIDeviceOrientationDidChangeNotification, nullptr, [=, this](auto&) { rotateToInterfaceOrientation(to); });
    return;
  }
  auto from = statusBarOrientation();
  std::vector<Ref<UIViewController>> rotating;
  for (auto& w : windows()) {
    auto controllers = as<UIWindow>(w)->controllers();
    if (controllers.empty()) continue;
    auto front = controllers.back();
    if (!front->shouldAutorotate() || !front->shouldAutorotateToInterfaceOrientation(to)) return;
    std::copy_if(controllers.begin(), controllers.end(), std::back_inserter(rotating),
                 [](auto& c) { return c->isViewLoaded() && c->view()->window(); });
  }
  if (from == to) return;

  constexpr double duration = 0.4;
  for (auto& c : rotating) c->willRotateToInterfaceOrientationDuration(to, duration);
  auto previous = UIScreen::mainScreen()->bounds();
  change("statusBarOrientation", [&] { DeviceProfile::current().orientation = int(to); });
  // The window changes its size at once, so its content does too: an animation would leave parts of the window black.
  UIView::performWithoutAnimation([&] {
    for (auto& w : windows()) {
      auto window = as<UIWindow>(w);
      if (window->frame() == previous) window->setFrame(UIScreen::mainScreen()->bounds());
      window->layoutIfNeeded();
    }
  });
  for (auto& w : windows()) endScreenTransitionsIn(*as<UIWindow>(w));
  Keyboard::current().updateAfterRotation();
  UIView::animateWithDurationAnimationsCompletion(
      duration,
      [&] {
        for (auto& c : rotating) c->willAnimateRotationToInterfaceOrientationDuration(to, duration);
      },
      [rotating, from](bool) {
        for (auto& c : rotating) c->didRotateFromInterfaceOrientation(from);
      });
}
void UIApplication::receiveMemoryWarning() {
  notifyDelegate(&UIApplicationDelegate::applicationDidReceiveMemoryWarning,
                 UIApplicationDidReceiveMemoryWarningNotification);
  for (auto& w : windows())
    for (auto& c : as<UIWindow>(w)->controllers()) visitTree(*c, [](auto& each) { each.didReceiveMemoryWarning(); });
}
