#include "app/Classes/QVDApplicationDelegate.h"

#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QVDApplicationDelegate)

bool QVDApplicationDelegate::applicationDidFinishLaunchingWithOptions(Application, const Dictionary&) {
  setWindow(make<UIWindow>(UIScreen::mainScreen()->bounds()));
  window()->setBackgroundColor(UIColor::whiteColor());
  window()->setRootViewController(make<UINavigationController>());
  window()->makeKeyAndVisible();
  return true;
}
