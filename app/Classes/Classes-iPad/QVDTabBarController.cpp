#include "app/Classes/Classes-iPad/QVDTabBarController.h"

#include "app/Classes/Classes-iPad/QVDChannelsViewController.h"
#include "app/Classes/Classes-iPad/QVDFeaturedViewController.h"
#include "app/Classes/Classes-iPad/QVDLibraryViewController.h"
#include "app/Classes/Classes-iPad/QVDRentalsViewController.h"
#include "app/Classes/Classes-iPad/QVDSearchViewController.h"
#include "app/Classes/Films/Tabs.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(QVDTabBarController)

void QVDTabBarController::init(const String& nibName, const Ref<NSBundle>& bundle) {
  super::init(nibName, bundle);
  auto list = [](const char* title, const char* icon, const char* emptyMessage, auto source) {
    auto screen = make<QVDLibraryViewController>(QWLocalizedStringWithString(title), source);
    screen->setEmptyContentMessage(QWLocalizedStringWithString(emptyMessage));
    return makeTab(screen, title, icon);
  };
  auto favourites = list("Favourites", "icon-favorites", "No favorites yet", &QVDWebService::favorites);
  auto downloaded = list("Downloaded", "icon-downloaded", "Nothing downloaded", &QVDWebService::downloaded);
  auto rentals = makeTab(make<QVDRentalsViewController>(), "Rentals", "icon-rentals");
  showFilmCountOnTab(favourites, {QVDFavoritesKey});
  showFilmCountOnTab(downloaded, {QVDDownloadersKey});
  showRentalCountOnTab(rentals);
  auto children =
      make<QVDThumbnailsViewController>(QWLocalizedStringWithString("Children"), &QVDWebService::filmsForKids);
  setViewControllers(arrayOf(makeTab(make<QVDFeaturedViewController>(), "Featured", "icon-featured"),
                             makeTab(make<QVDChannelsViewController>(), "Channels", "icon-channels"),
                             makeTab(children, "Children", "icon-children"), favourites, downloaded,
                             makeTab(make<QVDSearchViewController>(), "Search", "icon-search"), rentals));
}
void QVDTabBarController::viewDidLoad() {
  super::viewDidLoad();
  styleTabBar(*tabBar());
}

// When the viewer leaves a tab, it returns to its first screen, and lists from the web are fetched again.
void QVDTabBarController::tabBarDidSelectItem(const Ref<UITabBar>& bar, const Ref<UITabBarItem>& item) {
  auto previous = as<UINavigationController>(selectedViewController());
  super::tabBarDidSelectItem(bar, item);
  if (!previous || previous == selectedViewController()) return;
  previous->popToRootViewControllerAnimated(false);
  NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
      kSelectedTabBarChangedNotification, self(),
      dictionaryOf({{"FromController", previous->viewControllers()->firstObject()}}));
}
