#include "app/Classes/Classes-iPhone/QVDiPhoneAppDelegate.h"

#include "app/Classes/CatalogueSite.h"
#include "app/Classes/Classes-iPad/QVDRentalsViewController.h"
#include "app/Classes/Classes-iPad/ZUVOdeearance.h"
#include "app/Classes/Classes-iPhone/QVDiPhoneFeaturedViewController.h"
#include "app/Classes/QVDLoginViewController.h"
#include "app/Classes/QVDViewControllerFactory.h"
#include "app/WebDataSingleton.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QVDiPhoneTabBarController)
IMPLEMENT(QVDiPhoneAppDelegate)

void QVDiPhoneTabBarController::viewDidLoad() {
  super::viewDidLoad();
  tabBar()->setBarTintColor(UIColor::colorWithRedGreenBlueAlpha(0.063, 0.067, 0.086, 1));
  tabBar()->setTintColor(ZUVOdeearance::titleColor());
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(this, "subscribeDone", kSubscribeDone, nullptr);
}

static Ref<UIViewController> tab(const Ref<UIViewController>& screen, const char* title, const std::string& icon) {
  auto navigation = make<UINavigationController>(screen);
  auto item = make<UITabBarItem>(QWLocalizedStringWithString(title), UIImage::imageNamed(icon), 0);
  item->setSelectedImage(UIImage::imageNamed(icon + "-selected"));
  navigation->setTabBarItem(item);
  return navigation;
}

// Nothing for a guest.
static Object member() {
  auto session = CatalogueSite::member();
  return session ? session["username"] : Object();
}
Ref<UIViewController> QVDiPhoneAppDelegate::settingsTab() {
  shownMember_ = member();
  auto settings = shownMember_ ? QVDViewControllerFactory::viewControllerForSettingsLogOut()
                               : QVDViewControllerFactory::viewControllerForSettingsLogin();
  return tab(settings, "Settings", "icon-settings");
}
Ref<UIViewController> QVDiPhoneAppDelegate::firstScreen() {
  tabs_ = make<QVDiPhoneTabBarController>();
  tabs_->setViewControllers(arrayOf(tab(make<QVDiPhoneFeaturedViewController>(), "Featured", "icon-featured"),
                                    tab(make<QVDRentalsViewController>(), "Rentals", "icon-rentals"), settingsTab()));
  auto& center = *NSNotificationCenter::defaultCenter();
  center.addObserverSelectorNameObject(this, "logOut", QVDLogOutiPhone, nullptr);
  for (auto name : {QVDLoginiPhone, QVDMyRentalsUpdateNotification})
    center.addObserverSelectorNameObject(this, "memberMayHaveChanged", name, nullptr);
  return tabs_;
}

void QVDiPhoneAppDelegate::showNumberOfRentals() {
  auto count = WebDataSingleton::sharedInstance()->myRentals()->count();
  auto rentals = as<UIViewController>(tabs_->viewControllers()[1]);
  rentals->tabBarItem()->setBadgeValue(count ? String(std::to_string(count)) : nullptr);
}
void QVDiPhoneAppDelegate::logOut() {
  WebDataSingleton::postLogOutWithViewControllerAndCompletionAndFailure(
      tabs_, [this] { memberMayHaveChanged(); }, nullptr);
}
// The settings are made anew for another member, or for a guest. The chosen tab stays chosen.
void QVDiPhoneAppDelegate::memberMayHaveChanged() {
  if (tabs_) showNumberOfRentals();
  if (!tabs_ || equal(member(), shownMember_)) return;
  auto screens = as<NSMutableArray>(tabs_->viewControllers()->mutableCopy());
  auto chosen = tabs_->selectedIndex();
  screens->replaceObjectAtIndexWithObject(screens->count() - 1, settingsTab());
  tabs_->setViewControllers(screens);
  tabs_->setSelectedIndex(chosen);
}
