// The tab bar on a tablet. The screen of a tab is loaded when the tab is selected for the first time.
#pragma once
#include "platform/UIKit/Controllers/UITabBarController.h"

class QVDTabBarController : public UITabBarController {
  OBJECT(QVDTabBarController, UITabBarController)
  void init(const String& nibName, const Ref<NSBundle>& bundle) override;
  void viewDidLoad() override;
  void tabBarDidSelectItem(const Ref<UITabBar>& bar, const Ref<UITabBarItem>& item) override;
};
