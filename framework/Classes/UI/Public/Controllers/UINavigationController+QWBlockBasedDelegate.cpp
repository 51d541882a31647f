#include "framework/Classes/UI/Public/Controllers/UINavigationController+QWBlockBasedDelegate.h"
#include "platform/Runtime/Exchange.h"

Ref<UINavigationController> navigationControllerWithRootViewController(const Ref<UIViewController>& root) {
  return make<UINavigationController>(root);
}

static void tell(QWNavigationBlock block, UINavigationController& navigation, const Ref<UIViewController>& controller,
                 bool animated) {
  if (block) block(&navigation, controller, animated);
}

// Each pop answers what it has popped.
template <class Pop>
static auto aroundPop(UINavigationController& navigation, bool animated, Pop pop) {
  tell(willPopViewControllerBlock(navigation), navigation, navigation.topViewController(), animated);
  auto popped = pop();
  tell(didPopViewControllerBlock(navigation), navigation, navigation.topViewController(), animated);
  return popped;
}

using Navigation = UINavigationController;
[[maybe_unused]] static const bool hooked =
    exchange<Navigation, &Navigation::pushViewControllerAnimated>(
        [](Navigation& navigation, auto& former, const Ref<UIViewController>& controller, bool animated) {
          tell(willPushViewControllerBlock(navigation), navigation, controller, animated);
          former(controller, animated);
          tell(didPushViewControllerBlock(navigation), navigation, controller, animated);
        }) &&
    exchange<Navigation, &Navigation::popViewControllerAnimated>(
        [](Navigation& navigation, auto& former, bool animated) {
          return aroundPop(navigation, animated, [&] { return former(animated); });
        }) &&
    exchange<Navigation, &Navigation::popToViewControllerAnimated>(
        [](Navigation& navigation, auto& former, const Ref<UIViewController>& controller, bool animated) {
          return aroundPop(navigation, animated, [&] { return former(controller, animated); });
        }) &&
    exchange<Navigation, &Navigation::popToRootViewControllerAnimated>(
        [](Navigation& navigation, auto& former, bool animated) {
          return aroundPop(navigation, animated, [&] { return former(animated); });
        }) &&
    exchange<Navigation, &Navigation::disablesAutomaticKeyboardDismissal>([](Navigation&, auto&) { return false; });
[[maybe_unused]] static const bool extended =
    Navigation::theClass().extend({property<willPushViewControllerBlock>(), property<didPushViewControllerBlock>(),
                                   property<willPopViewControllerBlock>(), property<didPopViewControllerBlock>()});
