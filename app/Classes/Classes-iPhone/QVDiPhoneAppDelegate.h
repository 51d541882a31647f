// Starts the application on a phone. It replaces the settings tab when a member logs in or out.
#pragma once
#include "app/Classes/QVDApplicationDelegate.h"
#include "platform/UIKit/Controllers/UITabBarController.h"

class QVDiPhoneTabBarController : public UITabBarController {
  OBJECT(QVDiPhoneTabBarController, UITabBarController)
  void viewDidLoad() override;
  void subscribeDone();  // called when the viewer closes the confirmation of the newsletter
  OPERATION("subscribeDone", subscribeDone)
};

class QVDiPhoneAppDelegate : public QVDApplicationDelegate {
  OBJECT(QVDiPhoneAppDelegate, QVDApplicationDelegate)
  void logOut();
  void updateSettingsTab();
  OPERATION("logOut", logOut)
  OPERATION("updateSettingsTab", updateSettingsTab)

 protected:
  Ref<UIViewController> firstScreen() override;

 private:
  Ref<UIViewController> createSettingsTab();
  Ref<QVDiPhoneTabBarController> tabs_;
  Object shownMember_;  // the member for whom the settings tab was created
};
