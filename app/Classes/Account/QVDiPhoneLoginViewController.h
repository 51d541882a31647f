// A login form for phones that doesn't log in: its login button only shows an error if the two fields differ.
// QVDLoginViewController loads the same view and does log in.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Text/UITextField.h"

class QVDiPhoneLoginViewController : public UIViewController {
  OBJECT(QVDiPhoneLoginViewController, UIViewController)
  PROPERTY(Weak<UITextField>, usernameField, setUsernameField)
  PROPERTY(Weak<UITextField>, passwordField, setPasswordField)
  PROPERTY(Weak<UIButton>, connectionButton, setConnectionButton)
  PROPERTY(Weak<UIButton>, forgotPasswordButton, setForgotPasswordButton)
  PROPERTY(Weak<UIButton>, suscribeButton, setSuscribeButton)
  PROPERTY(Weak<UILabel>, errorMessage, setErrorMessage)
  PROPERTY(Weak<UILabel>, connectionLabelHidden, setConnectionLabelHidden)
  PROPERTY(Weak<UILabel>, noAccountLabel, setNoAccountLabel)

  void connectionButtonPressed(const Object& sender);
  void forgotButtonPressed(const Object& sender);
  void suscribeButtonPressed(const Object& sender);
  OPERATION("connectionButtonPressed:", connectionButtonPressed)
  OPERATION("forgotButtonPressed:", forgotButtonPressed)
  OPERATION("suscribeButtonPressed:", suscribeButtonPressed)

  void loadView() override;
  void viewDidLoad() override;
  UIStatusBarStyle preferredStatusBarStyle() const override { return UIStatusBarStyleLightContent; }
};
