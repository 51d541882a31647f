// The screen where a member logs in. It is presented above the other screens.
//
//   QVDLoginViewController::presentFrom(screen, [=] { rent(film); });   // called after the login
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "platform/UIKit/Views/UIImageView.h"

class NSNotification;
struct CatalogueLanguage;

class QVDLoginView : public UIScrollView {
  OBJECT(QVDLoginView, UIScrollView)
  PROPERTY(Weak<UILabel>, titleLabel, setTitleLabel)
  PROPERTY(Weak<UILabel>, subtitleLabel, setSubtitleLabel)
  PROPERTY(Weak<UIView>, connectSection, setConnectSection)
  PROPERTY(Weak<UILabel>, connectionSectionTitleLabel, setConnectionSectionTitleLabel)
  PROPERTY(Weak<UITextField>, emailTextField, setEmailTextField)
  PROPERTY(Weak<UITextField>, passwordTextField, setPasswordTextField)
  PROPERTY(Weak<UILabel>, connectErrorLabel, setConnectErrorLabel)
  PROPERTY(Weak<UIButton>, connectButton, setConnectButton)
  PROPERTY(Weak<UIButton>, forgotPasswordButton, setForgotPasswordButton)
  PROPERTY(Weak<UILabel>, noAccountLabel, setNoAccountLabel)
  PROPERTY(Weak<UIButton>, subscribeButton, setSubscribeButton)
};

class QVDLoginViewController : public UIViewController, public UITextFieldDelegate {
  OBJECT(QVDLoginViewController, UIViewController)
  using ConnectionBlock = std::function<void()>;
  static void presentFrom(const Ref<UIViewController>& presenter, const ConnectionBlock& connected = nullptr);

  PROPERTY(ConnectionBlock, connectionBlock,
           setConnectionBlock)  // called when this screen has been dismissed after a login
  PROPERTY(Ref<UIImageView>, backgroundImageView, setBackgroundImageView)
  Ref<QVDLoginView> loginView() const { return as<QVDLoginView>(view()); }

  void connect(const Object& sender);
  void forgotPasswordPressed(const Object& sender);
  void suscribeButtonPressed(const Object& sender);
  void dismissMe();
  void showError();
  void hideError();
  void badResponse();  // shows an alert: the catalogue could not be reached or gave no valid response
  OPERATION("connect:", connect)
  OPERATION("forgotPasswordPressed:", forgotPasswordPressed)
  OPERATION("suscribeButtonPressed:", suscribeButtonPressed)
  OPERATION("dismissMe", dismissMe)

  UIStatusBarStyle preferredStatusBarStyle() const override { return UIStatusBarStyleLightContent; }
  void loadView() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  bool textFieldShouldReturn(TextField field) override;

  void keyboardWasShown(const Ref<NSNotification>& notification);
  void keyboardWillBeHidden(const Object& notification);
  OPERATION("keyboardWasShown:", keyboardWasShown)
  OPERATION("keyboardWillBeHidden:", keyboardWillBeHidden)

 private:
  void addBackground();
  void setLocalizedTexts();
  void updateSubtitleVisibility(UIInterfaceOrientation orientation);
  void rejectInput(const Ref<UITextField>& field);
  void focusField(const Ref<UITextField>& field);
  void finishLogin(const Object& session);
  void dismissAfterLogin();
  void showSitePage(const char* CatalogueLanguage::*path);
  void setBusy(bool busy);
  Ref<UIActivityIndicatorView> spinner_ = make<UIActivityIndicatorView>(UIActivityIndicatorViewStyleWhite);
};

inline constexpr char QVDLoginiPhone[] = "QVDLoginiPhone";  // posted after each login
