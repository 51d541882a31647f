#include "app/Classes/QVDApplicationDelegate.h"

#include "framework/Classes/Styles/QWStyleManager.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QVDApplicationDelegate)

void QVDApplicationDelegate::init() {
  super::init();
  QWStyleManager::defaultManager()->loadContentOfFileNamed("QVDStyles");
}

bool QVDApplicationDelegate::applicationDidFinishLaunchingWithOptions(Application, const Dictionary&) {
  setWindow(make<UIWindow>(UIScreen::mainScreen()->bounds()));
  window()->setBackgroundColor(UIColor::whiteColor());
  window()->setRootViewController(make<UINavigationController>());
  window()->makeKeyAndVisible();
  return true;
}
