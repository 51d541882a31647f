#include "framework/Classes/Styles/UINavigationController+Style.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/Styles/UIViewController+QWStyle.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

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

static void toolbarChanged(UINavigationController& navigation, bool hidden, bool animated) {
  NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
      hidden ? UINavigationControllerWillHideToolbar : UINavigationControllerWillDisplayToolbar, &navigation,
      dictionaryOf({{"animated", box(animated)}}));
  if (auto top = hidden ? nullptr : navigation.topViewController()) styleToolbar(navigation, top);
}

[[maybe_unused]] static const bool hooked =
    exchange<UINavigationController, &UINavigationController::setToolbarHidden>(
        [](UINavigationController& navigation, auto& former, bool hidden) {
          former(hidden);
          toolbarChanged(navigation, hidden, false);
        }) &&
    exchange<UINavigationController, &UINavigationController::setToolbarHiddenAnimated>(
        [](UINavigationController& navigation, auto& former, bool hidden, bool animated) {
          former(hidden, animated);
          toolbarChanged(navigation, hidden, animated);
        });

static bool isBare(const UINavigationBar& bar) {
  return bar.barStyle() == UIBarStyleDefault && !bar.barTintColor() &&
         !bar.backgroundImageForBarPositionBarMetrics(UIBarPositionTop, UIBarMetricsDefault);
}
Ref<UIColor> titleColorOn(const Ref<UINavigationBar>& bar) {
  if (auto own = bar ? bar->titleColor() : nullptr) return own;
  return bar && isBare(*bar) ? UIColor::blackColor() : UIColor::whiteColor();
}
