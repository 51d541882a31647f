#include "app/Classes/NewsletterOffer.h"

#include "app/Classes/Account/QVDViewControllerFactory.h"
#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Classes-iPad/QVDFeaturedViewController.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWAlertView.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Text/Keyboard.h"

using Tabs = const Ref<UITabBarController>&;

static void openNewsletterForm(Tabs tabs) {
  tabs->setSelectedIndex(isTablet() ? 0 : tabs->viewControllers()->count() - 1);
  auto tab = as<UINavigationController>(tabs->selectedViewController());
  if (isTablet()) {
    tab->popToRootViewControllerAnimated(false);
    return as<QVDFeaturedViewController>(tab->topViewController())->showSettingsViewPushToNewsletter(true);
  }
  tab->pushViewControllerAnimated(QVDViewControllerFactory::viewControllerForNewsLetterSettings(), false);
}

static void showOffer(Tabs tabs) {
  sharedInstance<QVDUserDefaults>()->setNewsLetterPopupHasBeenDisplayed(true);
  auto alert = make<QWAlertView>(QWLocalizedStringWithString("kNewsLetterPopupTitle"),
                                 QWLocalizedStringWithString("kNewsLetterPopupMessage"));
  alert->addButtonWithTitleAction(QWLocalizedStringWithString("No"), nullptr);
  alert->alertView()->setCancelButtonIndex(0);
  alert->addButtonWithTitleAction(QWLocalizedStringWithString("Yes"), [tabs] { openNewsletterForm(tabs); });
  alert->show();
}

static bool isIdle(Tabs tabs) {
  auto window = tabs->view()->window();  // null while another screen covers the tabs
  return window && window->isKeyWindow() && window->subviews()->lastObject() == tabs->view() &&
         !Keyboard::current().focusedText() && !UIApplication::sharedApplication()->networkActivityIndicatorVisible();
}
static void offerWhenIdle(Tabs tabs, int seconds) {
  constexpr int idleSeconds = 3;
  if (seconds == idleSeconds) return showOffer(tabs);
  auto checkAgain = [tabs = Weak<UITabBarController>(tabs), seconds] {
    offerWhenIdle(tabs.get(), isIdle(tabs.get()) ? seconds + 1 : 0);
  };
  performBlockAfterDelay(tabs, checkAgain, 1);
}
void offerNewsletter(Tabs tabs) {
  if (!sharedInstance<QVDUserDefaults>()->newsLetterPopupHasBeenDisplayed()) offerWhenIdle(tabs, 0);
}
