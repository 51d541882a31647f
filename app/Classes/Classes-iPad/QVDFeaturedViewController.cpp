#include "app/Classes/Classes-iPad/QVDFeaturedViewController.h"

#include "app/Classes/Account/QVDLoginViewController.h"
#include "app/Classes/Account/QVDViewControllerFactory.h"
#include "app/Classes/Account/SettingsScreens.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Films/QVDFilmView.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/UI/Public/Views/UIBarButtonItem+BlockBasedInterface.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QVDFeaturedViewController)

using Featured = QVDFeaturedViewController;

void Featured::dealloc() {
  removeAllBindingsForContext(format("<%p>_account", this));
  super::dealloc();
}
void Featured::postInit() {
  super::postInit();
  film_ = make<QVDViewTemplate>();
  film_->setViewCreationBlock([this] {
    auto view = inflatePartFromStyleWithId<QVDFilmView>("FeaturedFilm");
    openFilmWhenTapped(view, this, [this] { return dataSource(); });
    return view;
  });
  film_->setViewSetupBlock([this](auto& view, auto& film, auto&) {
    auto shown = as<QVDFilmView>(view);
    shown->setMovie(as<QVDMovie>(film));
    shown->prefetchPictureOf(movieAfter(shown->movie(), items(dataSource())));
  });
}
void Featured::setupGrid() {
  setGridSize({1, 1});
  setNumberOfPagesToPrefetch(7);
  setEmptyContentMessage(QWLocalizedStringWithString("No films"));
  setFeedSourceCreationBlock([] { return QVDWebService::sourceForFeaturedMovies(); });
}
void Featured::viewDidLoad() {
  auto background = make<UIView>(view()->bounds());
  background->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  super::viewDidLoad();
  setBackgroundView(background);
  updatePlaceholderView();
  observeAccount();
}

// ---- the settings. Login and logout start after the popover of the settings has been dismissed.

void Featured::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (rightButton()) return;
  setRightButton(barButtonItemWithImageStyleBlock(UIImage::imageNamed("icon-settings"), UIBarButtonItemStylePlain,
                                                  [this] { showSettingsViewPushToNewsletter(false); }));
}
void Featured::showSettingsViewPushToNewsletter(bool newsletter) {
  if (settings_.get()) return;
  auto screen = QVDViewControllerFactory::viewControllerForSettings();
  auto popover = make<QWPopoverController>(Ref<UIViewController>(screen), CGSize{320, 350}, true);
  settings_ = popover;
  if (newsletter)
    screen->navigationController()->pushViewControllerAnimated(
        QVDViewControllerFactory::viewControllerForNewsLetterSettings(), false);
  popover->presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(rightButton(), UIPopoverArrowDirectionAny,
                                                                           true);
}
void Featured::dismissSettingsThen(const std::function<void()>& next) {
  auto popover = settings_.get();
  if (!popover) return;
  popover->setDidDismissPopoverBlock([next](auto&) { next(); });
  popover->dismissPopoverAnimated(true);
}
void Featured::observeAccount() {
  QWBindingsContext context(format("<%p>_account", this));
  bindNotificationNameWithBlock(
      QVDLogin, [this](auto&) { dismissSettingsThen([this] { QVDLoginViewController::presentFrom(this); }); });
  bindNotificationNameWithBlock(QVDLogOut, [this](auto&) { dismissSettingsThen([this] { askToLogOut(this); }); });
}
