#include "app/Classes/Account/QVDiPhoneLoginViewController.h"

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/WebViewController.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/InterfaceFile.h"

IMPLEMENT(QVDiPhoneLoginViewController)

using Form = QVDiPhoneLoginViewController;

// Loads the same view as QVDLoginViewController, and assigns its parts to the properties of this class.
[[maybe_unused]] static const bool file =
    registerInterfaceFile("QVDiPhoneLoginViewController", [](const Object& owner) {
      auto view = inflatePartFromStyleWithId("LogIn");
      static constexpr std::pair<const char*, const char*> outlets[] = {
          {"usernameField", "emailTextField"},   {"passwordField", "passwordTextField"},
          {"connectionButton", "connectButton"}, {"forgotPasswordButton", "forgotPasswordButton"},
          {"suscribeButton", "subscribeButton"}, {"errorMessage", "connectErrorLabel"},
          {"noAccountLabel", "noAccountLabel"},  {"connectionLabelHidden", "connectionSectionTitleLabel"}};
      for (auto [outlet, name] : outlets) setRequiredViewWithName(owner, outlet, view, name);
      for (auto unused : {"passwordLink", "registrationLink"})
        requiredViewWithName<UIButton>(view, unused)->setHidden(true);
      static constexpr std::pair<const char*, const char*> actions[] = {
          {"connectButton", "connectionButtonPressed:"},
          {"forgotPasswordButton", "forgotButtonPressed:"},
          {"subscribeButton", "suscribeButtonPressed:"}};
      for (auto [name, operation] : actions)
        requiredViewWithName<UIButton>(view, name)
            ->addTargetActionForControlEvents(owner, operation, UIControlEventTouchUpInside);
      return arrayOf(view);
    });

void Form::loadView() { setView(as<UIView>(loadInterfaceFile("QVDiPhoneLoginViewController", this)->firstObject())); }
void Form::viewDidLoad() {
  super::viewDidLoad();
  errorMessage()->setHidden(true);
  auto text = [](const char* key) { return QWLocalizedStringWithString(key); };
  errorMessage()->setText(text("kLoginError"));
  connectionLabelHidden()->setText(text("Connection"));
  noAccountLabel()->setText(text("No account?"));
  usernameField()->setPlaceholder(text("kLoginEmalPlaceholder"));
  passwordField()->setPlaceholder(text("kLoginPasswordPlaceholder"));
  for (auto& [button, key] : {std::pair(connectionButton(), "Connection"),
                              {forgotPasswordButton(), "Forgot Your Password?"},
                              {suscribeButton(), "Suscribe"}})
    button->setTitleForState(text(key), UIControlStateNormal);
}

void Form::connectionButtonPressed(const Object&) {
  view()->endEditing(true);
  if (!equal(usernameField()->text(), passwordField()->text())) errorMessage()->setHidden(false);
}

// Always opens the English site.
static void push(Form& form, const char* path) {
  auto page = make<WebViewController>();
  page->setUrl(NSURL::URLWithString(CatalogueSite::address("en")->stringByAppendingString(path)));
  if (auto navigation = form.navigationController()) navigation->pushViewControllerAnimated(page, true);
}
void Form::forgotButtonPressed(const Object&) { push(*this, "member/reset-password/"); }
void Form::suscribeButtonPressed(const Object&) { push(*this, "member/login/?next=/education/"); }
