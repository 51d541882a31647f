#include "app/Classes/Account/QVDLoginViewController.h"

#include <algorithm>

#include "app/Classes/Account/SettingsScreens.h"
#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Catalogue/WebViewController.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "app/Classes/Framework/ZUVOdeearance.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Styles/UINavigationController+Style.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Web/NSURLError.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Dialogs/UIAlertController.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "platform/UIKit/Views/InterfaceFile.h"

IMPLEMENT(QVDLoginView)
IMPLEMENT(QVDLoginViewController)

using LogIn = QVDLoginViewController;

[[maybe_unused]] static const bool file = registerInterfaceFile("QVDLoginViewController", [](const Object& owner) {
  auto view = inflatePartFromStyleWithId<QVDLoginView>("LogIn");
  for (auto name : {"titleLabel", "subtitleLabel", "connectSection", "connectionSectionTitleLabel", "emailTextField",
                    "passwordTextField", "connectErrorLabel", "connectButton", "forgotPasswordButton", "noAccountLabel",
                    "subscribeButton"})
    setRequiredViewWithName(view, name, view, name);
  for (auto [name, operation] :
       {std::pair("passwordLink", "forgotPasswordPressed:"), std::pair("registrationLink", "suscribeButtonPressed:")})
    requiredViewWithName<UIButton>(view, name)
        ->addTargetActionForControlEvents(owner, operation, UIControlEventTouchUpInside);
  return arrayOf(view);
});

void presentLogIn(const Ref<UIViewController>& from) { LogIn::presentFrom(from->navigationController()); }
void askToLogOut(const Ref<UIViewController>& from) {
  auto onSuccess = [] {
    NSNotificationCenter::defaultCenter()->postNotificationNameObject(RemoveBadgeNumber, nullptr);
  };
  WebDataSingleton::postLogOutWithViewControllerAndCompletionAndFailure(from, onSuccess, nullptr);
}
void LogIn::presentFrom(const Ref<UIViewController>& presenter, const ConnectionBlock& connected) {
  auto screen = make<LogIn>();
  screen->setConnectionBlock(connected);
  presenter->presentViewControllerAnimatedCompletion(make<UINavigationController>(Ref<UIViewController>(screen)), true,
                                                     nullptr);
}

// ---- the screen

void LogIn::loadView() { setView(as<UIView>(loadInterfaceFile("QVDLoginViewController", this)->firstObject())); }
void LogIn::viewDidLoad() {
  super::viewDidLoad();
  auto view = loginView();
  view->forgotPasswordButton()->setHidden(true);
  view->noAccountLabel()->setHidden(true);
  view->subscribeButton()->setHidden(true);
  addBackground();
  if (auto navigation = navigationController()) styleNavigationBar(*navigation, this);
  navigationItem()->setLeftBarButtonItem(make<UIBarButtonItem>(QWLocalizedStringWithString("Cancel"),
                                                               UIBarButtonItemStyleDone, Object(this), "dismissMe"));
  view->connectButton()->addTargetActionForControlEvents(this, "connect:", UIControlEventTouchUpInside);
  spinner_->setColor(view->connectButton()->titleColorForState(UIControlStateNormal));
  for (auto& field : {view->emailTextField(), view->passwordTextField()}) field->setDelegate(this);
  setLocalizedTexts();
}
void LogIn::addBackground() {
  auto picture = make<UIImageView>(view()->bounds());
  picture->setImage(UIImage::imageNamed(isTablet() ? "ticket-bkg.png" : "ticket_bg.png"));
  picture->setContentMode(isTablet() ? UIViewContentModeBottomRight : UIViewContentModeRight);
  picture->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  if (isTablet()) picture->layer()->addSublayer(ZUVOdeearance::gradientLayer());
  setBackgroundImageView(picture);
  view()->insertSubviewAtIndex(picture, 0);
}
void LogIn::setLocalizedTexts() {
  auto view = loginView();
  auto text = [](const char* key) { return QWLocalizedStringWithString(key); };
  view->titleLabel()->setText(text("kRentalsTitle"));
  view->subtitleLabel()->setText(text("kPleaseLogin"));
  view->connectionSectionTitleLabel()->setText(text("kLoginConnection"));
  view->connectErrorLabel()->setText(text("kLoginError"));
  view->emailTextField()->setPlaceholder(text("kLoginEmalPlaceholder"));
  view->passwordTextField()->setPlaceholder(text("kLoginPasswordPlaceholder"));
  view->connectButton()->setTitleForState(text("kLoginConnection")->uppercaseString(), UIControlStateNormal);
  view->noAccountLabel()->setText(text("kLoginNoAccount"));
  for (auto& [button, key] : {std::pair(view->forgotPasswordButton(), "kLoginForgotPassword"),
                              {view->subscribeButton(), "kLoginSubscribe"},
                              {requiredViewWithName<UIButton>(view, "passwordLink"), "kLoginForgotPassword"},
                              {requiredViewWithName<UIButton>(view, "registrationLink"), "kLoginSubscribe"}})
    button->setTitleForState(text(key), UIControlStateNormal);
  if (!isTablet()) setTitle(text("kRentalsTitle"));
}

void LogIn::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  hideError();
  if (isTablet()) return;
  loginView()->titleLabel()->setHidden(true);  // the navigation bar shows the title
  loginView()->subtitleLabel()->setTextAlignment(NSTextAlignmentLeft);
  updateSubtitleVisibility(interfaceOrientation());
}
void LogIn::willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  super::willRotateToInterfaceOrientationDuration(to, duration);
  if (!isTablet()) UIView::animateWithDurationAnimations(duration, [&] { updateSubtitleVisibility(to); });
}
// In landscape on a phone, the subtitle is hidden to leave more space for the form.
void LogIn::updateSubtitleVisibility(UIInterfaceOrientation orientation) {
  bool isUpright = orientation <= UIInterfaceOrientationPortraitUpsideDown;
  loginView()->subtitleLabel()->setAlpha(isUpright);
  loginView()->subtitleLabel()->setHidden(!isUpright);
}

// ---- login

void LogIn::connect(const Object&) {
  view()->endEditing(true);  // a rejected password is selected when its field gets the focus again
  Ref<UITextField> name = loginView()->emailTextField(), password = loginView()->passwordTextField();
  for (auto& field : {name, password})
    if (!field->hasText()) return rejectInput(field);
  setBusy(true);
  WebDataSingleton::postLoginWithUsernameWithPasswordAndSuccessAndFailure(
      trimmedAddress(name->text()), password->text(),
      [self = Ref<LogIn>(this)](auto& session) { self->finishLogin(session); },
      [self = Ref<LogIn>(this), password](auto& error) {
        NSLog("%@", error);
        self->setBusy(false);
        bool isRefused = error && error->code() == NSURLErrorUserAuthenticationRequired;
        isRefused ? self->rejectInput(password) : self->badResponse();
      });
}
void LogIn::rejectInput(const Ref<UITextField>& field) {
  showError();
  focusField(field);
}
// Returns the focus to the field, unless the viewer is typing in another one or another screen is presented.
void LogIn::focusField(const Ref<UITextField>& field) {
  auto window = view()->window();
  if (window && !window->firstResponder() && !presentedViewController()) field->becomeFirstResponder();
}
void LogIn::setBusy(bool busy) {
  auto button = loginView()->connectButton();
  showBusy(spinner_, button, button->titleLabel(), busy);
}
void LogIn::finishLogin(const Object& session) {
  CatalogueSite::setMemberSession(as<NSDictionary>(session));
  WebDataSingleton::getMyRentals();
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDLoginiPhone, nullptr);
  dismissAfterLogin();
}
// Dismisses this screen, together with a page of the site that may be presented above it.
void LogIn::dismissAfterLogin() {
  if (auto below = presentingViewController()) below->dismissViewControllerAnimatedCompletion(true, connectionBlock());
}
void LogIn::dismissMe() {
  WebDataSingleton::cancelLogIn();
  dismissViewControllerAnimatedCompletion(true, nullptr);
}

// Moves the views below to make space for the error label, which fades in meanwhile.
void LogIn::showError() {
  constexpr double duration = 0.5;
  auto label = loginView()->connectErrorLabel();
  label->setAlpha(0);
  label->setHidden(false);
  invalidateLayout(*label);
  UIView::animateWithDurationAnimations(duration, [&] { view()->layoutIfNeeded(); });
  label->layer()->removeAllAnimations();
  UIView::animateWithDurationAnimations(duration, [&] { label->setAlpha(1); });
}
// Called when the password could not be checked, so the error label isn't shown.
void LogIn::badResponse() {
  auto text = [](const char* key) { return QWLocalizedStringWithString(key); };
  auto alert = UIAlertController::alertControllerWithTitleMessagePreferredStyle(
      text("Error"), text("Could not validate with server. Please try again"), UIAlertControllerStyleAlert);
  auto returnFocus = [self = Ref<LogIn>(this)](auto&) { self->focusField(self->loginView()->passwordTextField()); };
  alert->addAction(UIAlertAction::actionWithTitleStyleHandler(text("Ok"), UIAlertActionStyleDefault, returnFocus));
  presentViewControllerAnimatedCompletion(alert, true, nullptr);
}
void LogIn::hideError() {
  loginView()->connectErrorLabel()->setHidden(true);
  invalidateLayout(*loginView()->connectErrorLabel());
}

// ---- typing

bool LogIn::textFieldShouldReturn(TextField field) {
  if (field == loginView()->emailTextField()) return loginView()->passwordTextField()->becomeFirstResponder(), true;
  if (field != loginView()->passwordTextField()) return false;
  connect(field);
  return true;
}
void LogIn::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  auto& center = *NSNotificationCenter::defaultCenter();
  center.addObserverSelectorNameObject(this, "keyboardWasShown:", UIKeyboardDidShowNotification, nullptr);
  center.addObserverSelectorNameObject(this, "keyboardWillBeHidden:", UIKeyboardWillHideNotification, nullptr);
  if (CatalogueSite::memberSession() && connectionBlock())
    dismissAfterLogin();  // the viewer has logged in elsewhere meanwhile
}
void LogIn::viewDidDisappear(bool animated) {
  super::viewDidDisappear(animated);
  NSNotificationCenter::defaultCenter()->removeObserver(this);
}
// Scrolls the fields towards the top of the form, so that the keyboard doesn't cover them.
void LogIn::keyboardWasShown(const Ref<NSNotification>& notification) {
  auto form = loginView();
  auto keys = form->convertRectFromView(
      unboxed<CGRect>(notification->userInfo()->objectForKey(UIKeyboardFrameEndUserInfoKey)), nullptr);
  auto covered = std::max(0.0, CGRectGetMaxY(form->bounds()) - keys.origin.y);
  form->setContentInset({0, 0, covered, 0});
  form->setScrollIndicatorInsets(form->contentInset());
  auto top = isTablet() ? form->connectSection()->frame().origin.y - 40 : form->emailTextField()->frame().origin.y;
  auto furthest = form->contentSize().height + covered - form->bounds().size.height;
  form->setContentOffsetAnimated({0, std::max(0.0, std::min(top, furthest))}, true);
}
void LogIn::keyboardWillBeHidden(const Object&) {
  loginView()->setContentInset({});
  loginView()->setScrollIndicatorInsets({});
}

// ---- pages of the site

void LogIn::showSitePage(const char* CatalogueLanguage::*path) {
  auto page = make<WebViewController>();
  page->setUrl(CatalogueSite::pageURL(path));
  presentViewControllerAnimatedCompletion(make<UINavigationController>(Ref<UIViewController>(page)), true, nullptr);
}
void LogIn::forgotPasswordPressed(const Object&) { showSitePage(&CatalogueLanguage::passwordReset); }
void LogIn::suscribeButtonPressed(const Object&) { showSitePage(&CatalogueLanguage::registration); }
