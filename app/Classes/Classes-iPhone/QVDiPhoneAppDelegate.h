// Starts the application on a phone, and keeps its tabs true to who is logged in.
#pragma once
#include "app/Classes/QVDApplicationDelegate.h"
#include "platform/UIKit/Controllers/UITabBarController.h"

class QVDiPhoneTabBarController : public UITabBarController {
  OBJECT(QVDiPhoneTabBarController, UITabBarController)
  void viewDidLoad() override;
  void subscribeDone();  // the newsletter's last page has been read
  OPERATION("subscribeDone", subscribeDone)
};

class QVDiPhoneAppDelegate : public QVDApplicationDelegate {
  OBJECT(QVDiPhoneAppDelegate, QVDApplicationDelegate)
  void logOut();
  void updateSettingsTab();
  OPERATION("logOut", logOut)
  OPERATION("memberMayHaveChanged", memberMayHaveChanged)

 protected:
  Ref<UIViewController> firstScreen() override;

 private:
  Ref<UIViewController> settingsTab();
  Ref<QVDiPhoneTabBarController> tabs_;
  Object shownMember_;  // by the settings
};
