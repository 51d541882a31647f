#include "app/Classes/QVDApplicationDelegate.h"

IMPLEMENT(QVDApplicationDelegate)

bool QVDApplicationDelegate::applicationDidFinishLaunchingWithOptions(Application, const Dictionary&) {
  setWindow(make<UIWindow>(UIScreen::mainScreen()->bounds()));
  window()->setBackgroundColor(UIColor::whiteColor());
  window()->makeKeyAndVisible();
  return true;
}
