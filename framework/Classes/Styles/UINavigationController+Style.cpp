/*
 * Finds the style of a screen, takes its entry for the navigation controller and applies the part
 * for one bar. Two replaced setters run the original first, then post the notification and style a
 * toolbar that is being shown. The replacement happens during static initialization.
 * `titleColorOn` stands apart: it reads a bar without changing it.
 */
#include "framework/Classes/Styles/UINavigationController+Style.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/Styles/UIViewController+QWStyle.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

// The lookup has two levels: first "navigationController" in the screen's style, then the bar's
// name inside that result. If the screen has no style, the bar keeps its look.
static void styleBar(UINavigationController& navigation, const Ref<UIViewController>& screen, const Ref<UIView>& bar,
                     const char* name) {
  auto style = controllerStyle(screen);
  if (!style) return;
  applyStylePropertyName(bar, styleForObjectPropertyName(style, &navigation, "navigationController"), name);
}
void styleToolbar(UINavigationController& navigation, const Ref<UIViewController>& screen) {
  styleBar(navigation, screen, navigation.toolbar(), "toolbar");
}
void styleNavigationBar(UINavigationController& navigation, const Ref<UIViewController>& screen) {
  styleBar(navigation, screen, navigation.navigationBar(), "navigationBar");
}

static void reportToolbarChange(UINavigationController& navigation, bool hidden, bool animated) {
  NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
      hidden ? UINavigationControllerWillHideToolbar : UINavigationControllerWillDisplayToolbar, &navigation,
      dictionaryOf({{"animated", box(animated)}}));
  // A hidden toolbar isn't styled, and an empty navigation stack has no screen to take a style
  // from.
  if (auto top = hidden ? nullptr : navigation.topViewController()) styleToolbar(navigation, top);
}

[[maybe_unused]] static const bool hooked =
    exchange<UINavigationController, &UINavigationController::setToolbarHidden>(
        [](UINavigationController& navigation, auto& original, bool hidden) {
          original(hidden);
          reportToolbarChange(navigation, hidden, false);
        }) &&
    exchange<UINavigationController, &UINavigationController::setToolbarHiddenAnimated>(
        [](UINavigationController& navigation, auto& original, bool hidden, bool animated) {
          original(hidden, animated);
          reportToolbarChange(navigation, hidden, animated);
        });

// One setting of its own is enough to make a bar count as styled.
static bool isUnstyled(const UINavigationBar& bar) {
  return bar.barStyle() == UIBarStyleDefault && !bar.barTintColor() &&
         !bar.backgroundImageForBarPositionBarMetrics(UIBarPositionTop, UIBarMetricsDefault);
}
Ref<UIColor> titleColorOn(const Ref<UINavigationBar>& bar) {
  if (auto ownColor = bar ? bar->titleColor() : nullptr) return ownColor;
  // A null bar isn't treated as unstyled, so it gets white.
  return bar && isUnstyled(*bar) ? UIColor::blackColor() : UIColor::whiteColor();
}
