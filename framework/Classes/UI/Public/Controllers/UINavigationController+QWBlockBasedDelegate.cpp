#include "framework/Classes/UI/Public/Controllers/UINavigationController+QWBlockBasedDelegate.h"
#include "platform/Runtime/Exchange.h"

Ref<UINavigationController> navigationControllerWithRootViewController(const Ref<UIViewController>& root) {
  return make<UINavigationController>(root);
}

static void runBlock(QWNavigationBlock block, UINavigationController& navigation,
                     const Ref<UIViewController>& controller, bool animated) {
  if (block) block(&navigation, controller, animated);
}

// Calls `pop` between the two blocks. Returns its result, which is either one controller or a list of them.
template <class Pop>
static auto popWithBlocks(UINavigationController& navigation, bool animated, Pop pop) {
  runBlock(willPopViewControllerBlock(navigation), navigation, navigation.topViewController(), animated);
  auto popped = pop();
  runBlock(didPopViewControllerBlock(navigation), navigation, navigation.topViewController(), animated);
  return popped;
}

using Navigation = UINavigationController;
[[maybe_unused]] static const bool hooked =
    exchange<Navigation, &Navigation::pushViewControllerAnimated>(
        [](Navigation& navigation, auto& original, const Ref<UIViewController>& controller, bool animated) {
          runBlock(willPushViewControllerBlock(navigation), navigation, controller, animated);
          original(controller, animated);
          runBlock(didPushViewControllerBlock(navigation), navigation, controller, animated);
        }) &&
    exchange<Navigation, &Navigation::popViewControllerAnimated>(
        [](Navigation& navigation, auto& original, bool animated) {
          return popWithBlocks(navigation, animated, [&] { return original(animated); });
        }) &&
    exchange<Navigation, &Navigation::popToViewControllerAnimated>(
        [](Navigation& navigation, auto& original, const Ref<UIViewController>& controller, bool animated) {
          return popWithBlocks(navigation, animated, [&] { return original(controller, animated); });
        }) &&
    exchange<Navigation, &Navigation::popToRootViewControllerAnimated>(
        [](Navigation& navigation, auto& original, bool animated) {
          return popWithBlocks(navigation, animated, [&] { return original(animated); });
        }) &&
    exchange<Navigation, &Navigation::disablesAutomaticKeyboardDismissal>([](Navigation&, auto&) { return false; });
[[maybe_unused]] static const bool extended =
    Navigation::theClass().extend({property<willPushViewControllerBlock>(), property<didPushViewControllerBlock>(),
                                   property<willPopViewControllerBlock>(), property<didPopViewControllerBlock>()});
