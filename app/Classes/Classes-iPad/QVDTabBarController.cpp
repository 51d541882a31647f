#include "app/Classes/Classes-iPad/QVDTabBarController.h"

#include "app/Classes/Classes-iPad/QVDChannelsViewController.h"
#include "app/Classes/Classes-iPad/QVDLibraryViewController.h"
#include "app/Classes/Classes-iPad/QVDRentalsViewController.h"
#include "app/Classes/Classes-iPad/QVDSearchViewController.h"
#include "app/Classes/Classes-iPad/ZUVOdeNotifications.h"
#include "app/Classes/Classes-iPad/ZUVOdeearance.h"
#include "app/Classes/QVDDocument.h"
#include "app/Classes/QVDFeaturedViewController.h"
#include "app/Classes/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QVDTabBarController)

static Ref<UIViewController> tab(const Ref<UIViewController>& screen, const char* title, const std::string& icon) {
  auto navigation = make<UINavigationController>(screen);
  auto item = make<UITabBarItem>(QWLocalizedStringWithString(title), UIImage::imageNamed(icon), 0);
  item->setSelectedImage(UIImage::imageNamed(icon + "-selected"));
  navigation->setTabBarItem(item);
  return navigation;
}

void QVDTabBarController::init(const String& nibName, const Ref<NSBundle>& bundle) {
  super::init(nibName, bundle);
  setViewControllers(arrayOf(
      tab(make<QVDFeaturedViewController>(), "Featured", "icon-featured"),
      tab(make<QVDChannelsViewController>(), "Channels", "icon-channels"),
      tab(make<QVDThumbnailsViewController>("Children", &QVDWebService::filmsForKids), "Children", "icon-children"),
      tab(make<QVDLibraryViewController>("Favourites", &QVDWebService::favorites), "Favourites", "icon-favorites"),
      tab(make<QVDLibraryViewController>("Downloaded", &QVDWebService::downloaded), "Downloaded", "icon-downloaded"),
      tab(make<QVDSearchViewController>(), "Search", "icon-search"),
      tab(make<QVDRentalsViewController>(), "Rentals", "icon-rentals")));
}
void QVDTabBarController::viewDidLoad() {
  super::viewDidLoad();
  tabBar()->setBarTintColor(UIColor::colorWithRedGreenBlueAlpha(0.063, 0.067, 0.086, 1));
  tabBar()->setTintColor(ZUVOdeearance::titleColor());
  QVDDocument::sharedDocument()->objectsForKey(QVDDownloadedKey);  // from now on, its films expire
}

// The screens of a tab are over when it is left. Lists from the web begin anew then.
void QVDTabBarController::tabBarDidSelectItem(const Ref<UITabBar>& bar, const Ref<UITabBarItem>& item) {
  auto former = as<UINavigationController>(selectedViewController());
  super::tabBarDidSelectItem(bar, item);
  if (!former || former == selectedViewController()) return;
  former->popToRootViewControllerAnimated(false);
  NSNotificationCenter::defaultCenter()->postNotificationNameObjectUserInfo(
      kSelectedTabBarChangedNotification, self(),
      dictionaryOf({{"FromController", former->viewControllers()->firstObject()}}));
}
