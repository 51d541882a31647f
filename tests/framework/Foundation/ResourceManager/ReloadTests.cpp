/*
 * Checks that reloading the user interface sends a visible controller through one disappearance
 * and one new appearance. A controller counts its callbacks while it sits in a navigation
 * controller and a window; the reload is requested and the run loop is then turned until it takes
 * effect.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UIWindow.h"

namespace {

class ReloadedController : public UIViewController {
  OBJECT(ReloadedController, UIViewController)
  void viewWillDisappear(bool animated) override {
    super::viewWillDisappear(animated);
    ++disappearances;
  }
  void viewDidAppear(bool animated) override {
    super::viewDidAppear(animated);
    ++appearances;
  }
  int disappearances = 0, appearances = 0;
};
IMPLEMENT(ReloadedController)

TEST(Reload, ShowsLoadedControllersAgainOnce) {
  auto top = make<ReloadedController>();
  auto navigation = make<UINavigationController>(Ref<UIViewController>(top));
  auto window = make<UIWindow>(CGRect{{0, 0}, {320, 480}});
  window->setRootViewController(navigation);
  window->makeKeyAndVisible();
  int before = top->appearances;
  // Marks the view as already styled; the reload must clear this mark, or the style would not be
  // applied afresh.
  appliedStyle.set(*top->view(), make<NSMutableDictionary>());

  send(QWResourceManager::theClass(), "reloadUI");
  EXPECT_EQ(top->disappearances, 0);
  // The reload does not act within the call, so the loop waits in steps of 10 ms, at most 1000 of
  // them, about 10 s.
  for (int i = 0; i < 1000 && !top->disappearances; ++i)
    NSRunLoop::currentRunLoop()->runModeBeforeDate(NSDefaultRunLoopMode, NSDate::dateWithTimeIntervalSinceNow(0.01));
  EXPECT_EQ(top->disappearances, 1);
  EXPECT_EQ(top->appearances, before + 1);
  EXPECT_FALSE(appliedStyle(*top->view()));
  window->setHidden(true);
}

}  // namespace
