// What the application asks and tells the screens of all its windows.
#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Text/Keyboard.h"

static void visit(UIViewController& controller, Passing<void(UIViewController&)> what) {
  what(controller);
  for (auto& c : controller.childViewControllers()->copied()) visit(*as<UIViewController>(c), what);
}
std::vector<Ref<UIView>> UIApplication::outermostViews() const {
  std::vector<Ref<UIView>> all;
  auto add = [&](UIViewController& controller) {
    if (controller.isViewLoaded() && !controller.view()->superview()) all.push_back(controller.view());
  };
  for (auto& w : windows()) {
    auto window = as<UIWindow>(w);
    all.push_back(window);
    for (auto& c : window->controllers()) visit(*c, add);
  }
  return all;
}

// Screens that were on their way had set out for another place: those that come are there, the others have gone.
static void endWaysOfScreensIn(const UIView& view) {
  for (auto& each : view.subviews()) {
    auto inner = as<UIView>(each);
    auto screen = inner->owner();
    auto layer = inner->layer();
    bool moves = layer->animationForKey("position") || layer->animationForKey("opacity");
    if (screen) layer->removeAnimationForKey("position");
    bool hasGone = screen && moves && screen->isLeaving();
    hasGone ? inner->removeFromSuperview() : endWaysOfScreensIn(*inner);
  }
}

void UIApplication::turnToInterfaceOrientation(UIInterfaceOrientation to) {
  heldTurn_ = nullptr;
  if (!UIDevice::currentDevice()->isGeneratingDeviceOrientationNotifications()) {
    heldTurn_ = NSNotificationCenter::defaultCenter()->addObserverForNameObjectUsingBlock(
        UIDeviceOrientationDidChangeNotification, nullptr, [=, this](auto&) { turnToInterfaceOrientation(to); });
    return;
  }
  auto from = statusBarOrientation();
  std::vector<Ref<UIViewController>> told;
  for (auto& w : windows()) {
    auto controllers = as<UIWindow>(w)->controllers();
    if (controllers.empty()) continue;
    auto front = controllers.back();
    if (!front->shouldAutorotate() || !front->shouldAutorotateToInterfaceOrientation(to)) return;
    std::copy_if(controllers.begin(), controllers.end(), std::back_inserter(told),
                 [](auto& c) { return c->isViewLoaded() && c->view()->window(); });
  }
  if (from == to) return;

  constexpr double duration = 0.4;
  for (auto& c : told) c->willRotateToInterfaceOrientationDuration(to, duration);
  auto former = UIScreen::mainScreen()->bounds();
  change("statusBarOrientation", [&] { DeviceProfile::current().orientation = int(to); });
  // The screen has its new shape at once, so its content has too: on the way it would leave parts of the screen black.
  UIView::performWithoutAnimation([&] {
    for (auto& w : windows()) {
      auto window = as<UIWindow>(w);
      if (window->frame() == former) window->setFrame(UIScreen::mainScreen()->bounds());
      window->layoutIfNeeded();
    }
  });
  for (auto& w : windows()) endWaysOfScreensIn(*as<UIWindow>(w));
  Keyboard::current().screenHasTurned();
  UIView::animateWithDurationAnimationsCompletion(
      duration,
      [&] {
        for (auto& c : told) c->willAnimateRotationToInterfaceOrientationDuration(to, duration);
      },
      [told, from](bool) {
        for (auto& c : told) c->didRotateFromInterfaceOrientation(from);
      });
}
void UIApplication::receiveMemoryWarning() {
  tell(&UIApplicationDelegate::applicationDidReceiveMemoryWarning, UIApplicationDidReceiveMemoryWarningNotification);
  for (auto& w : windows())
    for (auto& c : as<UIWindow>(w)->controllers()) visit(*c, [](auto& each) { each.didReceiveMemoryWarning(); });
}
