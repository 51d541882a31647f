#include "app/Classes/Classes-iPhone/QVDiPhoneAppDelegate.h"

#include "app/Classes/Account/QVDLoginViewController.h"
#include "app/Classes/Account/QVDViewControllerFactory.h"
#include "app/Classes/Account/SettingsScreens.h"
#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Classes-iPad/QVDRentalsViewController.h"
#include "app/Classes/Classes-iPhone/QVDiPhoneChannelsViewController.h"
#include "app/Classes/Classes-iPhone/QVDiPhoneFeaturedViewController.h"
#include "app/Classes/Classes-iPhone/QVDiPhoneMyMoviesViewController.h"
#include "app/Classes/Classes-iPhone/QVDiPhoneSearchViewController.h"
#include "app/Classes/Films/Tabs.h"
#include "app/Classes/Library/QVDDocument.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(QVDiPhoneTabBarController)
IMPLEMENT(QVDiPhoneAppDelegate)

void QVDiPhoneTabBarController::viewDidLoad() {
  super::viewDidLoad();
  styleTabBar(*tabBar());
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(this, "subscribeDone", kSubscribeDone, nullptr);
}

void QVDiPhoneTabBarController::subscribeDone() {
  if (auto settings = as<UINavigationController>(selectedViewController()))
    settings->popToRootViewControllerAnimated(false);
  setSelectedIndex(0);
}

// Returns the user name of the member, or null for a guest.
static Object member() {
  auto session = CatalogueSite::memberSession();
  return session ? session["username"] : Object();
}
Ref<UIViewController> QVDiPhoneAppDelegate::createSettingsTab() {
  shownMember_ = member();
  auto settings = shownMember_ ? QVDViewControllerFactory::viewControllerForSettingsLogOut()
                               : QVDViewControllerFactory::viewControllerForSettingsLogin();
  return makeTab(settings, "Settings", "icon-settings");
}
Ref<UIViewController> QVDiPhoneAppDelegate::firstScreen() {
  auto films = makeTab(make<QVDiPhoneMyMoviesViewController>(), "My films", "icon-films");
  auto rentals = makeTab(make<QVDRentalsViewController>(), "Rentals", "icon-rentals");
  showFilmCountOnTab(films, {QVDFavoritesKey, QVDDownloadersKey});
  showRentalCountOnTab(rentals);
  tabs_ = make<QVDiPhoneTabBarController>();
  tabs_->setViewControllers(arrayOf(makeTab(make<QVDiPhoneFeaturedViewController>(), "Featured", "icon-featured"),
                                    makeTab(make<QVDiPhoneChannelsViewController>(), "Channels", "icon-channels"),
                                    makeTab(make<QVDiPhoneSearchViewController>(), "Search", "icon-search"), films,
                                    rentals, createSettingsTab()));
  auto& center = *NSNotificationCenter::defaultCenter();
  center.addObserverSelectorNameObject(this, "logOut", QVDLogOutiPhone, nullptr);
  for (auto name : {QVDLoginiPhone, QVDMyRentalsUpdateNotification})
    center.addObserverSelectorNameObject(this, "updateSettingsTab", name, nullptr);
  return tabs_;
}

void QVDiPhoneAppDelegate::logOut() { askToLogOut(tabs_); }
// Replaces the settings tab if another member or a guest uses the application now. The selected tab stays selected.
void QVDiPhoneAppDelegate::updateSettingsTab() {
  if (!tabs_ || equal(member(), shownMember_)) return;
  auto screens = as<NSMutableArray>(tabs_->viewControllers()->mutableCopy());
  auto chosen = tabs_->selectedIndex();
  screens->replaceObjectAtIndexWithObject(screens->count() - 1, createSettingsTab());
  tabs_->setViewControllers(screens);
  tabs_->setSelectedIndex(chosen);
}
