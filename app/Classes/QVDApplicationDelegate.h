// Shows the application's window.
#pragma once
#include "platform/UIKit/Application/UIApplication.h"

class QVDApplicationDelegate : public UIResponder, public UIApplicationDelegate {
  OBJECT(QVDApplicationDelegate, UIResponder)
  void init() override;
  PROPERTY(Ref<UIWindow>, window, setWindow)
  bool applicationDidFinishLaunchingWithOptions(Application application, const Dictionary& options) override;
};
