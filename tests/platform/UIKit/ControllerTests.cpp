#include <gtest/gtest.h>

#include <sstream>

#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Runtime/Exchange.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controllers/UITabBarController.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

std::string calls;

// Records the calls of its methods, for example "a.will" if `viewWillAppear` is called for the page "a", or "a!will" if
// the change is animated.
class Page : public UIViewController {
  OBJECT(Page, UIViewController)
  void init(const std::string& name) {
    UIViewController::init();
    setTitle(name);
  }
  void record(const char* call, bool animated = false) {
    calls += title()->utf8() + (animated ? "!" : ".") + call + " ";
  }
  void didReceiveMemoryWarning() override { record("warned"); }
  uint64_t supportedInterfaceOrientations() const override { return supported; }
  void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override {
    record(interfaceOrientation() == to ? "turned too early" : "turns");
    UIViewController::willRotateToInterfaceOrientationDuration(to, duration);
  }
  void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation, double) override {
    record(view()->bounds().size.width > view()->bounds().size.height ? "wide" : "high");
  }
  void didRotateFromInterfaceOrientation(UIInterfaceOrientation) override { record("turned"); }
  uint64_t supported = UIInterfaceOrientationMaskAll;

  void viewDidLoad() override { record("load"); }
  void viewWillAppear(bool animated) override {
    record("will", animated);
    UIViewController::viewWillAppear(animated);
  }
  void viewDidAppear(bool animated) override {
    record("did", animated);
    UIViewController::viewDidAppear(animated);
  }
  void viewWillDisappear(bool animated) override {
    record("leaves", animated);
    UIViewController::viewWillDisappear(animated);
  }
  void viewDidDisappear(bool animated) override {
    record("left", animated);
    UIViewController::viewDidDisappear(animated);
  }
};
IMPLEMENT(Page)

class Controllers : public testing::Test, protected Screen {
 protected:
  Controllers() { calls.clear(); }
  ~Controllers() override { window->setRootViewController(nullptr); }
  std::string takeCalls() { return std::exchange(calls, {}); }
  std::string takeCallsOf(char page) {
    std::string pageCalls, word;
    for (std::istringstream all(takeCalls()); all >> word;)
      if (word[0] == page) pageCalls += word.substr(2) + " ";
    return pageCalls;
  }
  void finishTransitions() {
    clock.step(1);
    window->layoutIfNeeded();
  }
  Ref<Page> a = make<Page>("a"), b = make<Page>("b"), c = make<Page>("c");
};

TEST_F(Controllers, LoadTheirViewOnDemand) {
  EXPECT_FALSE(a->isViewLoaded());
  auto view = a->view();
  EXPECT_TRUE(view);
  EXPECT_EQ(a->view(), view);
  EXPECT_EQ(takeCalls(), "a.load ");
  EXPECT_EQ(view->nextResponder(), Ref<UIResponder>(a));
  EXPECT_EQ(view->valueForKey("_viewDelegate"), a);
  EXPECT_FALSE(make<UIView>()->valueForKey("_viewDelegate"));
  a->setEditing(true);
  EXPECT_TRUE(unboxed<bool>(a->valueForKey("editing")));
}

// Overrides both forms of `setEditing`, as a class does that notifies others of each change.
class EditedPage : public Page {
  OBJECT(EditedPage, Page)
  void setEditing(bool editing) override {
    Page::setEditing(editing);
    record("edits");
  }
  void setEditingAnimated(bool editing, bool animated) override {
    Page::setEditingAnimated(editing, animated);
    record("edits", animated);
  }
};
IMPLEMENT(EditedPage)

TEST_F(Controllers, ReportEachChangeOfEditingOnce) {
  auto page = make<EditedPage>("p");
  page->setEditing(true);
  page->setEditingAnimated(false, true);
  EXPECT_EQ(takeCalls(), "p.edits p!edits ");
}

TEST_F(Controllers, AreNotifiedOnceWhenTheyAppearAndDisappear) {
  window->setRootViewController(a);
  EXPECT_EQ(takeCalls(), "a.load a.will a.did ");
  window->makeKeyAndVisible();
  EXPECT_EQ(takeCalls(), "");

  // The parent only adds the child's view, and calls none of its appearance methods.
  a->addChildViewController(b);
  EXPECT_EQ(takeCalls(), "");
  a->view()->addSubview(b->view());
  EXPECT_EQ(takeCalls(), "b.load b.will ");
  clock.step();
  EXPECT_EQ(takeCalls(), "b.did ") << "the page must be laid out first";
  window->setHidden(true);
  EXPECT_EQ(takeCalls(), "a.leaves b.leaves a.left b.left ");
  window->setHidden(false);
  EXPECT_EQ(takeCalls(), "a.will b.will a.did b.did ");

  // The container calls the child's appearance methods itself.
  b->viewWillDisappear(false);
  b->view()->removeFromSuperview();
  b->viewDidDisappear(false);
  EXPECT_EQ(takeCalls(), "b.leaves b.left ");
  b->viewWillAppear(false);
  a->view()->addSubview(b->view());
  b->viewDidAppear(false);
  EXPECT_EQ(takeCalls(), "b.will b.did ");

  window->setRootViewController(c);
  EXPECT_EQ(takeCalls(), "a.leaves b.leaves a.left b.left c.load c.will c.did ");
}

// A host outside of the controller hierarchy calls a controller's appearance methods itself. Its children are notified,
// too, even if their views aren't visible.
TEST_F(Controllers, ForwardAppearanceCallsOfAHostToTheirChildren) {
  a->addChildViewController(b);
  a->view()->addSubview(b->view());
  auto hidden = make<UIWindow>(window->bounds());
  for (auto host : {window, hidden}) {
    takeCalls();
    a->viewWillAppear(true);
    host->addSubview(a->view());
    host->layoutIfNeeded();
    a->viewDidAppear(true);
    EXPECT_EQ(takeCalls(), "a!will b!will b!did a!did ");
    a->viewWillDisappear(false);
    a->viewDidDisappear(false);
    a->view()->removeFromSuperview();
    EXPECT_EQ(takeCalls(), "a.leaves a.left b.leaves b.left ");
  }
}

// A page that also records when its view is laid out.
class LaidOutPage : public Page {
  OBJECT(LaidOutPage, Page)
  void viewDidLayoutSubviews() override { record("layout"); }
};
IMPLEMENT(LaidOutPage)

TEST_F(Controllers, AreLaidOutBeforeTheyHaveAppeared) {
  auto page = [] { return make<LaidOutPage>("p"); };
  auto navigation = make<UINavigationController>(a);
  auto tabs = make<UITabBarController>();
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"the root", [&] { window->setRootViewController(page()); }},
      {"the first tab",
       [&] {
         tabs->setViewControllers(arrayOf(page(), page()));
         window->setRootViewController(tabs);
       }},
      {"another tab", [&] { tabs->setSelectedIndex(1); }},
      {"a push",
       [&] {
         window->setRootViewController(navigation);
         takeCalls();
         navigation->pushViewControllerAnimated(page(), false);
       }},
      {"a child", [&] {
         window->setRootViewController(a);
         auto child = page();
         a->addChildViewController(child);
         takeCalls();
         a->view()->addSubview(child->view());
       }}};
  for (auto& [name, show] : cases) {
    show();
    clock.step();
    std::string pageCalls, word;
    for (std::istringstream all(takeCalls()); all >> word;)
      if (word == "p.will" || word == "p.layout" || word == "p.did") pageCalls += word + " ";
    EXPECT_EQ(pageCalls, "p.will p.layout p.did ") << name;
  }
}

TEST_F(Controllers, BelongToOneParent) {
  a->addChildViewController(b);
  c->addChildViewController(b);
  EXPECT_EQ(a->childViewControllers()->count(), 0u);
  EXPECT_EQ(b->parentViewController(), Ref<UIViewController>(c));
  Log log;
  b->addChildViewController(c);
  EXPECT_TRUE(log.has("its own child"));
  c = nullptr;
  EXPECT_FALSE(b->parentViewController());
}

TEST_F(Controllers, StayWithTheirNewParent) {
  auto navigation = make<UINavigationController>(Ref<UIViewController>(a));
  auto tabs = make<UITabBarController>();
  tabs->setViewControllers(arrayOf(navigation));
  window->setRootViewController(tabs);
  finishTransitions();
  b->addChildViewController(a);
  b->view()->addSubview(a->view());
  navigation->setViewControllers(arrayOf(b));
  finishTransitions();
  c->addChildViewController(navigation);
  c->view()->addSubview(navigation->view());
  tabs->setViewControllers(arrayOf(c));
  finishTransitions();
  EXPECT_EQ(a->parentViewController(), b);
  EXPECT_EQ(navigation->parentViewController(), c);
  EXPECT_TRUE(a->view()->isDescendantOfView(window));
}

TEST_F(Controllers, PresentAndDismissOthers) {
  window->setRootViewController(a);
  takeCalls();
  a->presentViewControllerAnimatedCompletion(b, true, [] { calls += "shown "; });
  EXPECT_EQ(takeCalls(), "b.load b!will a!leaves ");
  EXPECT_EQ(a->presentedViewController(), Ref<UIViewController>(b));
  finishTransitions();
  EXPECT_EQ(takeCalls(), "a!left b!did shown ");
  EXPECT_FALSE(a->view()->window());
  {
    Log log;
    a->presentViewControllerAnimatedCompletion(c, true, nullptr);
    EXPECT_TRUE(log.has("already presents another one"));
    EXPECT_FALSE(c->presentingViewController());
  }
  b->dismissViewControllerAnimatedCompletion(true, [] { calls += "closed "; });
  finishTransitions();
  EXPECT_EQ(takeCalls(), "b!leaves a!will b!left a!did closed ");
  EXPECT_FALSE(a->presentedViewController());
  a->dismissViewControllerAnimatedCompletion(true, [] { calls += "closed "; });
  finishTransitions();
  EXPECT_EQ(takeCalls(), "") << "nothing is presented";

  // Hiding and showing the window only notifies the controller in front.
  a->presentViewControllerAnimatedCompletion(b, false, nullptr);
  takeCalls();
  window->setHidden(true);
  window->setHidden(false);
  EXPECT_EQ(takeCalls(), "b.leaves b.left b.will b.did ");
  a->dismissViewControllerAnimatedCompletion(false, nullptr);
  takeCalls();

  // On a tablet, the controller below a form sheet stays visible. The sheet can be dismissed before its transition has
  // ended.
  b->setModalPresentationStyle(UIModalPresentationFormSheet);
  a->presentModalViewControllerAnimated(b, true);
  a->dismissModalViewControllerAnimated(false);
  EXPECT_EQ(takeCalls(), "b!will b!did b.leaves b.left ");
  EXPECT_EQ(window->subviews()->count(), 1u);
}

// Only controllers that were visible are notified that they disappear, and only the front one is animated.
TEST_F(Controllers, DismissEverythingInFrontOfThem) {
  constexpr auto full = UIModalPresentationFullScreen, sheet = UIModalPresentationFormSheet;
  const struct {
    UIModalPresentationStyle first, second;
    const char *secondCloses, *allClose;
  } cases[] = {{full, full, "c!leaves b!will c!left b!did ", "c!leaves a!will c!left a!did "},
               {full, sheet, "c!leaves c!left ", "b.leaves b.left c!leaves a!will c!left a!did "},
               {sheet, full, "c!leaves b!will c!left b!did ", "c!leaves c!left "},
               {sheet, sheet, "c!leaves c!left ", "b.leaves b.left c!leaves c!left "}};
  window->setRootViewController(a);
  for (auto& each : cases) {
    b->setModalPresentationStyle(each.first);
    c->setModalPresentationStyle(each.second);
    a->presentViewControllerAnimatedCompletion(b, false, nullptr);
    auto frame = b->view()->frame();
    for (auto& [closing, expected] : {std::pair(b, each.secondCloses), std::pair(a, each.allClose)}) {
      EXPECT_EQ(b->view()->frame(), frame) << "a sheet must stay a sheet";
      b->presentViewControllerAnimatedCompletion(c, false, nullptr);
      takeCalls();
      closing->dismissViewControllerAnimatedCompletion(true, nullptr);
      finishTransitions();
      EXPECT_EQ(takeCalls(), expected);
    }
    EXPECT_EQ(window->subviews()->count(), 1u);
    EXPECT_FALSE(b->presentedViewController());
  }
}

TEST_F(Controllers, CanPresentOthersWhileTheyAreDismissed) {
  window->setRootViewController(a);
  for (auto style : {UIModalPresentationFullScreen, UIModalPresentationFormSheet}) {
    b->setModalPresentationStyle(style);
    a->presentViewControllerAnimatedCompletion(b, false, nullptr);
    b->dismissViewControllerAnimatedCompletion(true, nullptr);
    b->presentViewControllerAnimatedCompletion(c, true, nullptr);
    finishTransitions();
    EXPECT_EQ(a->presentedViewController(), Ref<UIViewController>(c));
    EXPECT_FALSE(b->view()->window());
    a->dismissViewControllerAnimatedCompletion(true, nullptr);
    finishTransitions();
    EXPECT_EQ(window->subviews()->count(), 1u);
  }
}

// A page that runs a function once, as soon as a certain method of it is called. The function usually leads to another
// screen.
class HastyPage : public Page {
  OBJECT(HastyPage, Page)
  void init(const std::string& triggeringMethod, const std::function<void()>& callback) {
    Page::init("h");
    triggeringMethod_ = triggeringMethod;
    callback_ = callback;
  }
  void viewDidLoad() override { runCallbackAt("load"); }
  void viewWillAppear(bool animated) override {
    Page::viewWillAppear(animated);
    runCallbackAt("will");
  }
  void viewDidLayoutSubviews() override { runCallbackAt("layout"); }
  void viewDidAppear(bool animated) override {
    Page::viewDidAppear(animated);
    runCallbackAt("did");
  }
  void viewWillDisappear(bool animated) override {
    Page::viewWillDisappear(animated);
    runCallbackAt("leaves");
  }

 private:
  void runCallbackAt(const std::string& triggeringMethod) {
    if (triggeringMethod == triggeringMethod_ && callback_) std::exchange(callback_, nullptr)();
  }
  std::string triggeringMethod_;
  std::function<void()> callback_;
};
IMPLEMENT(HastyPage)

TEST_F(Controllers, CanDisappearWhileTheyAppear) {
  auto navigation = make<UINavigationController>(a);
  auto tabs = make<UITabBarController>();
  using Actions = std::pair<std::function<void(const Ref<UIViewController>&)>, std::function<void()>>;
  const std::pair<const char*, Actions> cases[] = {
      {"a push",
       {[&](auto& page) { navigation->pushViewControllerAnimated(page, true); },
        [&] { navigation->popViewControllerAnimated(true); }}},
      {"a presentation",
       {[&](auto& page) { navigation->presentViewControllerAnimatedCompletion(page, true, nullptr); },
        [&] { navigation->dismissViewControllerAnimatedCompletion(true, nullptr); }}},
      {"a tab",
       {[&](auto& page) {
          tabs->setViewControllers(arrayOf(navigation, page));
          window->setRootViewController(tabs);
          tabs->setSelectedIndex(1);
        },
        [&] { tabs->setSelectedIndex(0); }}},
      {"a presentation in front of another",
       {[&](auto& page) {
          navigation->presentViewControllerAnimatedCompletion(b, false, nullptr);
          b->presentViewControllerAnimatedCompletion(page, true, nullptr);
        },
        [&] { navigation->dismissViewControllerAnimatedCompletion(true, nullptr); }}},
      {"a presentation by a former root",
       {[&](auto& page) {
          window->setRootViewController(c);
          c->presentViewControllerAnimatedCompletion(page, true, nullptr);
        },
        [&] { window->setRootViewController(navigation); }}},
      {"the root",
       {[&](auto& page) { window->setRootViewController(page); }, [&] { window->setRootViewController(navigation); }}}};
  for (auto triggeringMethod : {"load", "will", "layout", "did"})
    for (auto& [name, actions] : cases) {
      tabs->setViewControllers(nullptr);
      window->setRootViewController(navigation);
      takeCalls();
      auto& [showPage, hidePage] = actions;
      showPage(make<HastyPage>(triggeringMethod, hidePage));
      finishTransitions();
      EXPECT_EQ(takeCallsOf('h'), "will did leaves left ") << name << " that leaves at " << triggeringMethod;
      EXPECT_EQ(a->view()->window(), window) << name << " that leaves at " << triggeringMethod;
      EXPECT_EQ(window->subviews()->count(), 1u) << name << " that leaves at " << triggeringMethod;
      EXPECT_TRUE(a->hasAppeared());
    }

  auto first = make<HastyPage>("load", [&] { tabs->setSelectedIndex(1); });  // before the view of `first` is visible
  tabs->setViewControllers(arrayOf(first, navigation));
  window->setRootViewController(tabs);
  finishTransitions();
  EXPECT_TRUE(a->hasAppeared());
  EXPECT_FALSE(first->view()->superview());
}

// A screen that is still appearing may be covered, by a login for example. It is notified of that, and of its return.
TEST_F(Controllers, CanBeCoveredWhileTheyAppear) {
  for (bool isTab : {false, true})
    for (bool animated : {false, true}) {
      auto navigation = make<UINavigationController>(a);
      auto tabs = make<UITabBarController>();
      Ref<Page> page;
      page = make<HastyPage>("will", [&] { page->presentViewControllerAnimatedCompletion(b, animated, nullptr); });
      tabs->setViewControllers(isTab ? arrayOf(navigation, page) : arrayOf(navigation));
      window->setRootViewController(tabs);
      finishTransitions();
      takeCalls();
      isTab ? tabs->setSelectedIndex(1) : navigation->pushViewControllerAnimated(page, true);
      finishTransitions();
      EXPECT_EQ(takeCallsOf('h'), "will leaves left ") << isTab << animated;
      b->dismissViewControllerAnimatedCompletion(true, nullptr);
      finishTransitions();
      EXPECT_EQ(takeCallsOf('h'), "will did ") << isTab << animated;
    }
}

TEST_F(Controllers, AreNotifiedWhenTheirTransitionIsInterrupted) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  navigation->pushViewControllerAnimated(b, true);
  clock.step(0.1);
  navigation->presentViewControllerAnimatedCompletion(c, true, nullptr);
  finishTransitions();
  EXPECT_EQ(takeCallsOf('b'), "load will leaves left ");
  navigation->dismissViewControllerAnimatedCompletion(true, nullptr);
  finishTransitions();
  navigation->popViewControllerAnimated(true);
  finishTransitions();
  EXPECT_EQ(takeCallsOf('b'), "will did leaves left ");
}

TEST_F(Controllers, CanBeRemovedWhileTheirParentAppears) {
  auto container = make<UIView>(), beside = make<UIView>();
  auto page = make<HastyPage>("will", [&] { container->removeFromSuperview(); });
  container->addSubview(page->view());
  container->addSubview(beside);
  a->view()->addSubview(container);
  window->setRootViewController(a);
  finishTransitions();
  EXPECT_EQ(takeCallsOf('h'), "will leaves left ");
  EXPECT_FALSE(page->view()->window() || beside->window());
}

TEST_F(Controllers, ReappearWhenAChildDismissesTheCoveringScreen) {
  auto inside = make<HastyPage>("leaves", [&] { a->dismissViewControllerAnimatedCompletion(true, nullptr); });
  a->view()->addSubview(inside->view());
  window->setRootViewController(a);
  finishTransitions();
  a->presentViewControllerAnimatedCompletion(b, true, nullptr);
  finishTransitions();
  EXPECT_EQ(a->view()->window(), window);
  EXPECT_TRUE(a->hasAppeared() && !b->isShown());
}

TEST_F(Controllers, DoNotReappearWhileTheyDisappear) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  finishTransitions();
  takeCalls();
  navigation->pushViewControllerAnimated(b, true);
  clock.step(0.1);
  navigation->presentViewControllerAnimatedCompletion(c, false, nullptr);
  navigation->dismissViewControllerAnimatedCompletion(false, nullptr);
  finishTransitions();
  EXPECT_EQ(takeCallsOf('a'), "leaves left ");
  EXPECT_TRUE(b->hasAppeared());
}

TEST_F(Controllers, AreReplacedBehindACoveringScreen) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  auto page = make<HastyPage>("did", [&] {
    navigation->pushViewControllerAnimated(b, true);  // deferred until the page has been notified
    navigation->presentViewControllerAnimatedCompletion(c, false, nullptr);
  });
  navigation->pushViewControllerAnimated(page, false);
  navigation->dismissViewControllerAnimatedCompletion(true, nullptr);
  finishTransitions();
  EXPECT_EQ(takeCallsOf('h'), "will did leaves left ") << "the page must not reappear with the others";
  EXPECT_TRUE(b->hasAppeared());
}

TEST_F(Controllers, KeepTheirParentInsideTheStack) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  auto page = make<HastyPage>("did", [&] { navigation->popViewControllerAnimated(true); });
  navigation->pushViewControllerAnimated(page, true);
  navigation->pushViewControllerAnimated(b, true);  // ends the page's transition, so the page tries to pop itself
  finishTransitions();
  for (auto& each : navigation->viewControllers())
    EXPECT_EQ(as<UIViewController>(each)->parentViewController(), navigation);
}

class RestlessTabs : public UITabBarController {
  OBJECT(RestlessTabs, UITabBarController)
  void viewWillDisappear(bool animated) override {
    UITabBarController::viewWillDisappear(animated);
    setSelectedIndex(1);
  }
};
IMPLEMENT(RestlessTabs)

TEST_F(Controllers, AreNotifiedWhenReplacedOutsideOfAWindow) {
  auto tabs = make<RestlessTabs>();
  tabs->setViewControllers(arrayOf(a, b));
  for (bool appears : {true, false}) {  // the controllers are in no window
    tabs->beginAppearanceTransitionAnimated(appears, false);
    tabs->endAppearanceTransition();
  }
  EXPECT_EQ(takeCallsOf('a'), "load will did leaves left ");
}

TEST_F(Controllers, AppearOnceEvenIfLaidOutWhileLoading) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  finishTransitions();
  auto page = make<HastyPage>("load", [&] {
    navigation->view()->setNeedsLayout();
    window->layoutIfNeeded();
  });
  navigation->pushViewControllerAnimated(page, true);
  finishTransitions();
  EXPECT_EQ(takeCallsOf('h'), "will did ");
}

// Records the calls that a navigation controller makes to its delegate.
class NavigationListener : public NSObject, public UINavigationControllerDelegate {
  OBJECT(NavigationListener, NSObject)
  void navigationControllerWillShowViewControllerAnimated(Navigation, Shown shown, bool) override {
    calls += "(to " + shown->title()->utf8() + ") ";
  }
  void navigationControllerDidShowViewControllerAnimated(Navigation, Shown shown, bool) override {
    calls += "(at " + shown->title()->utf8() + ") ";
  }
};
IMPLEMENT(NavigationListener)

TEST_F(Controllers, ArePushedAndPopped) {
  auto navigation = make<UINavigationController>(a);
  EXPECT_EQ(takeCalls(), "") << "the view must not load before it is visible";
  window->setRootViewController(navigation);
  EXPECT_EQ(takeCalls(), "a.load a.will a.did ");
  auto listener = make<NavigationListener>();
  navigation->setDelegate(listener);

  navigation->pushViewControllerAnimated(b, true);
  EXPECT_EQ(b->navigationController(), navigation);
  finishTransitions();
  EXPECT_EQ(takeCalls(), "(to b) a!leaves b.load b!will a!left b!did (at b) ");
  EXPECT_EQ(b->view()->frame(), window->bounds());
  EXPECT_FALSE(a->view()->superview());

  // The next transition starts before the first has ended.
  navigation->pushViewControllerAnimated(c, true);
  EXPECT_EQ(navigation->popToRootViewControllerAnimated(true)->count(), 2u);
  finishTransitions();
  EXPECT_EQ(takeCalls(),
            "(to c) b!leaves c.load c!will b!left c!did (at c) (to a) c!leaves a!will c!left a!did (at a) ");
  EXPECT_FALSE(b->navigationController());
  EXPECT_FALSE(navigation->popViewControllerAnimated(true));
  EXPECT_TRUE(equal(navigation->viewControllers(), arrayOf(a)));

  Log log;
  navigation->pushViewControllerAnimated(a, false);
  EXPECT_TRUE(log.has("already on the stack"));
}

class CountingNavigation : public UINavigationController {
  OBJECT(CountingNavigation, UINavigationController)
};
IMPLEMENT(CountingNavigation)

TEST_F(Controllers, CanBeExtendedByExchanges) {
  static const bool isExchanged =
      exchange<CountingNavigation, &UINavigationController::pushViewControllerAnimated>(
          [](CountingNavigation&, auto& original, const Ref<UIViewController>& pushed, bool animated) {
            calls += "push ";
            original(pushed, animated);
          }) &&
      exchange<CountingNavigation, &UINavigationController::setToolbarHiddenAnimated>(
          [](CountingNavigation&, auto& original, bool hidden, bool animated) {
            original(hidden, animated);
            calls += "toolbar ";
          }) &&
      exchange<CountingNavigation, &UINavigationController::setToolbarHidden>(
          [](CountingNavigation&, auto& original, bool hidden) {
            original(hidden);
            calls += "toolbar ";
          });
  EXPECT_TRUE(isExchanged);
  auto navigation = make<CountingNavigation>(a);
  navigation->setToolbarHidden(false);
  EXPECT_EQ(takeCalls(), "push toolbar ") << "each exchanged body must run once";
  EXPECT_FALSE(navigation->toolbarHidden());
}

TEST_F(Controllers, ArePoppedByASwipeFromTheEdge) {
  auto list = make<UIScrollView>(window->bounds());
  list->setContentSize({900, 900});
  b->setView(list);
  auto navigation = make<UINavigationController>(Ref<UIViewController>(a));
  window->setRootViewController(navigation);
  navigation->pushViewControllerAnimated(b, false);
  finishTransitions();
  takeCalls();

  finger.down({5, 200});
  finger.glide({100, 200}, 0.2);
  EXPECT_EQ(takeCalls(), "b!leaves a!will ");
  EXPECT_NEAR(list->frame().origin.x, 95, 12);
  EXPECT_EQ(navigation->navigationBar()->topItem(), b->navigationItem())
      << "the bar must not change before the swipe ends";
  finger.glide({20, 200}, 0.2);
  finger.up();
  finishTransitions();
  EXPECT_EQ(takeCalls(), "a!leaves b!will a!left b!did ") << "the cancelled swipe must be reported to both pages";
  EXPECT_EQ(navigation->topViewController(), b);
  EXPECT_EQ(b->parentViewController(), navigation);
  EXPECT_EQ(list->frame().origin.x, 0);
  EXPECT_FALSE(a->view()->superview());

  struct {
    const char* name;
    CGPoint from, to;
    bool hidesBackButton, isPopped;
  } cases[] = {{"from within", {60, 200}, {300, 200}, false, false},
               {"first of all down", {5, 200}, {40, 300}, false, false},
               {"a screen that hides the way back", {5, 200}, {300, 200}, true, false},
               {"from the edge, which also stops the list", {5, 200}, {200, 200}, false, true},
               {"the last one stays", {5, 200}, {300, 200}, false, false}};
  for (auto& c : cases) {
    auto before = navigation->viewControllers()->count();
    b->navigationItem()->setHidesBackButton(c.hidesBackButton);
    if (c.isPopped) finger.drag({160, 400}, {160, 200}, 0.1);
    EXPECT_EQ(list->isTooFastToTouch(), c.isPopped);
    finger.drag(c.from, c.to);
    finishTransitions();
    EXPECT_EQ(navigation->viewControllers()->count(), before - c.isPopped) << c.name;
  }
  takeCalls();

  // A finger gives up a swipe back. Before the screen has returned to its place, somebody presses the back button or
  // opens another screen.
  for (bool pushes : {false, true}) {
    navigation->setViewControllers(arrayOf(a, b));
    finger.drag({5, 200}, {60, 200}, 0.4);
    pushes ? navigation->pushViewControllerAnimated(c, true) : void(navigation->popViewControllerAnimated(true));
    finishTransitions();
    EXPECT_EQ(navigation->viewControllers()->count(), pushes ? 3u : 1u);
    EXPECT_EQ(navigation->topViewController(), pushes ? c : a);
    EXPECT_TRUE(navigation->topViewController()->view()->superview());
    EXPECT_FALSE(b->view()->superview());
  }
  takeCalls();

  // Another screen appears while a finger still drags this one.
  navigation->setViewControllers(arrayOf(a, b));
  finger.down({5, 200});
  finger.glide({100, 200}, 0.2);
  navigation->pushViewControllerAnimated(c, false);
  finger.glide({20, 200}, 0.2);
  finger.up();
  finishTransitions();
  EXPECT_EQ(navigation->viewControllers()->count(), 2u);
  EXPECT_EQ(navigation->topViewController(), c);
  EXPECT_EQ(c->view()->frame().origin.x, 0);
  EXPECT_FALSE(b->view()->superview());
}

TEST_F(Controllers, ReturnFromACancelledSwipeUnlessPopped) {
  auto navigation = make<UINavigationController>(Ref<UIViewController>(a));
  window->setRootViewController(navigation);
  auto pop = [&] { navigation->popViewControllerAnimated(true); };
  auto pushAndPop = [&] {
    navigation->pushViewControllerAnimated(c, false);
    pop();
  };
  auto popToLowerPage = [&] {
    navigation->popToViewControllerAnimated(as<UIViewController>(navigation->viewControllers()[1]), true);
  };
  const struct {
    const char* name;
    std::function<void()> whenLowerPageAppears, duringSwipe;
    const char* stack;
  } cases[] = {{"the one below asks something", pushAndPop, [] {}, "ahb"},
               {"a pop", nullptr, pop, "ah"},
               {"a pop to the one below", nullptr, popToLowerPage, "ah"}};
  for (auto& each : cases) {
    navigation->setViewControllers(arrayOf(a, make<HastyPage>("will", each.whenLowerPageAppears), b));
    finishTransitions();
    finger.down({5, 200});
    finger.glide({100, 200}, 0.2);
    each.duringSwipe();
    finger.glide({20, 200}, 0.2);
    finger.up();
    finishTransitions();
    std::string stack;
    for (auto& page : navigation->viewControllers()) {
      stack += as<Page>(page)->title()->utf8();
      EXPECT_EQ(as<Page>(page)->parentViewController(), navigation) << each.name;
    }
    EXPECT_EQ(stack, each.stack) << each.name;
  }
}

TEST_F(Controllers, AreLaidOutBetweenTheBars) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  a->setEdgesForExtendedLayout(UIRectEdgeNone);
  navigation->setToolbarHidden(false);
  finishTransitions();
  EXPECT_EQ(a->view()->frame(), CGRectMake(0, 44, 320, 480 - 88));
  navigation->setNavigationBarHiddenAnimated(true, true);
  finishTransitions();
  EXPECT_EQ(a->view()->frame(), CGRectMake(0, 0, 320, 480 - 44));
  EXPECT_TRUE(navigation->navigationBar()->hidden());
  for (bool hidden : {false, true}) {
    navigation->setNavigationBarHiddenAnimated(hidden, true);
    clock.step(0.1);
  }
  EXPECT_FALSE(navigation->navigationBar()->hidden()) << "the bar must stay visible while it moves out";
  finishTransitions();
  EXPECT_TRUE(navigation->navigationBar()->hidden());
  window->setRootViewController(nullptr);
  navigation->setToolbarHiddenAnimated(true, true);
  EXPECT_TRUE(navigation->toolbar()->hidden()) << "outside of a window, the toolbar must be hidden at once";
  navigation->setToolbarHidden(false);
  window->setRootViewController(navigation);

  // Lists scroll under the bars, but their content starts below them.
  navigation->setNavigationBarHidden(false);
  auto list = make<UIScrollView>(CGRectMake(0, 0, 320, 480));
  list->setContentSize({320, 2000});
  b->setView(list);
  navigation->pushViewControllerAnimated(b, false);
  finishTransitions();
  EXPECT_EQ(list->frame(), window->bounds());
  EXPECT_EQ(list->contentInset(), (UIEdgeInsets{44, 0, 44, 0}));
  EXPECT_EQ(list->contentOffset(), (CGPoint{0, -44}));

  auto pager = make<UIScrollView>(CGRectMake(0, 60, 320, 200));
  c->view()->addSubview(pager);
  navigation->pushViewControllerAnimated(c, false);
  finishTransitions();
  EXPECT_EQ(pager->contentInset(), UIEdgeInsets()) << "a list that starts below the bar needs no inset";

  Ref<UIScrollView> lists[] = {make<UIScrollView>(window->bounds()), make<UIScrollView>(window->bounds())};
  Ref<UIView> currentList = pager;
  for (auto& next : {lists[0], lists[1], lists[0]}) {  // each list replaces the previous one
    currentList->removeFromSuperview();
    c->view()->addSubview(currentList = next);
    finishTransitions();
    EXPECT_EQ(next->contentInset().top, 44);
  }
}

// A page that hides and shows the toolbar whenever it is laid out.
class RestlessPage : public Page {
  OBJECT(RestlessPage, Page)
  void viewDidLayoutSubviews() override {
    ++layouts;
    for (bool hidden : {true, false}) navigationController()->setToolbarHiddenAnimated(hidden, true);
  }
  int layouts = 0;
};
IMPLEMENT(RestlessPage)

TEST_F(Controllers, CanMoveTheBarsDuringTheirLayout) {
  auto page = make<RestlessPage>("p");
  page->setEdgesForExtendedLayout(UIRectEdgeNone);
  Log log;
  window->setRootViewController(make<UINavigationController>(Ref<UIViewController>(page)));
  finishTransitions();
  EXPECT_EQ(page->view()->frame(), CGRectMake(0, 44, 320, 480 - 88));
  EXPECT_LE(page->layouts, 2);
  EXPECT_FALSE(log.has("settle"));
}

// Records which buttons are pressed.
class Presser : public NSObject {
  OBJECT(Presser, NSObject)
  void press(const Ref<UIBarButtonItem>& item) { calls += item->title() ? item->title()->utf8() + " " : "sign "; }
  OPERATION("press:", press)
};
IMPLEMENT(Presser)

TEST_F(Controllers, ShowTheirItemsOnTheBars) {
  auto presser = make<Presser>();
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  navigation->setToolbarHidden(false);
  auto save = make<UIBarButtonItem>("Save it", UIBarButtonItemStyleDone, presser, "press:");
  auto add = make<UIBarButtonItem>(UIBarButtonSystemItemAdd, presser, "press:");
  auto space = make<UIBarButtonItem>(UIBarButtonSystemItemFlexibleSpace, nullptr, Selector());
  b->navigationItem()->setRightBarButtonItem(save);
  navigation->pushViewControllerAnimated(b, false);
  b->setToolbarItems(arrayOf(space, add));
  finishTransitions();
  takeCalls();

  finger.tap({290, 20});
  finger.tap({295, 460});
  EXPECT_EQ(takeCalls(), "Save it sign ");
  save->setEnabled(false);
  finishTransitions();
  finger.tap({290, 20});
  EXPECT_EQ(takeCalls(), "");

  save->setEnabled(true);
  finishTransitions();
  finger.down({290, 20});
  b->setTitle("three of ten");
  save->setTitle("Saved");
  finger.up(0.1);
  EXPECT_EQ(takeCalls(), "Saved ") << "a change under the finger must not cancel the press";
  auto button = as<UIButton>(window->hitTestWithEvent({290, 20}, nullptr));
  EXPECT_TRUE(button && equal(button->titleForState(UIControlStateNormal), String("Saved")));
  finger.tap({290, 20});
  EXPECT_EQ(takeCalls(), "Saved ");

  finger.tap({20, 20});
  finishTransitions();
  EXPECT_EQ(navigation->topViewController(), Ref<UIViewController>(a)) << "the back button must pop the page";
  EXPECT_EQ(navigation->navigationBar()->items()->count(), 1u);
  EXPECT_FALSE(navigation->toolbar()->items());
}

TEST_F(Controllers, HaveBarButtonsThatAcceptTapsBesideThem) {
  auto presser = make<Presser>();
  auto item = [&](const char* title) {
    return make<UIBarButtonItem>(title, UIBarButtonItemStylePlain, presser, "press:");
  };
  auto near = item("near"), last = item("last");  // items on the right are listed from the edge inwards
  auto title = make<UIControl>(CGRectMake(0, 0, 320, 30));
  a->navigationItem()->setRightBarButtonItems(arrayOf(last, near));
  a->navigationItem()->setTitleView(title);
  window->setRootViewController(make<UINavigationController>(a));
  finishTransitions();
  takeCalls();
  auto nearFrame = near->shownView()->frame(), lastFrame = last->shownView()->frame();
  CGFloat middle = (CGRectGetMaxX(nearFrame) + lastFrame.origin.x) / 2;
  const std::pair<CGFloat, std::string> taps[] = {{319, "last "},
                                                  {middle + 2, "last "},
                                                  {middle - 2, "near "},
                                                  {nearFrame.origin.x - 4, "near "},
                                                  {CGRectGetMaxX(title->frame()) - 1, ""}};
  for (auto& [x, pressed] : taps) {
    finger.tap({x, 22});
    EXPECT_EQ(takeCalls(), pressed) << x;
  }
  a->navigationItem()->setTitleView(nullptr);
  finishTransitions();
  finger.tap({100, 22});
  EXPECT_EQ(takeCalls(), "") << "a tap far from all buttons must press none";
}

TEST_F(Controllers, AnimateNewBarButtonsOnRequest) {
  window->setRootViewController(make<UINavigationController>(Ref<UIViewController>(a)));
  auto item = [](const char* title) {
    return make<UIBarButtonItem>(title, UIBarButtonItemStylePlain, nullptr, Selector());
  };
  for (bool animated : {false, true}) {
    auto edit = item("Edit"), done = item("Done");
    a->navigationItem()->setRightBarButtonItem(edit);
    finishTransitions();
    a->navigationItem()->setRightBarButtonItemAnimated(done, animated);
    clock.step();
    clock.step(0.1);
    auto opacity = done->shownView()->layer()->presentationLayer()->opacity();
    EXPECT_EQ(opacity > 0 && opacity < 1, animated);
    EXPECT_EQ(bool(edit->shownView()), animated);
    finishTransitions();
    EXPECT_EQ(done->shownView()->alpha(), 1);
    EXPECT_FALSE(edit->shownView());
  }
}

TEST_F(Controllers, KeepTheirTitleCentred) {
  auto title = make<UIView>(CGRectMake(0, 0, 40, 20));
  a->navigationItem()->setTitleView(title);
  window->setRootViewController(make<UINavigationController>(a));
  finishTransitions();
  for (CGFloat width : {40, 100, 60}) {
    title->setFrame({title->frame().origin, {width, 20}});
    EXPECT_EQ(title->frame(), CGRectMake(160 - width / 2, 12, width, 20));
  }
  auto longButton =
      make<UIBarButtonItem>("Back to all the films of the week", UIBarButtonItemStylePlain, nullptr, Selector());
  a->navigationItem()->setLeftBarButtonItem(longButton);
  finishTransitions();
  EXPECT_EQ(title->frame().size.width, 60) << "a long button must leave space for the title";
  title->setFrame(CGRectMake(0, 0, 250, 20));
  EXPECT_LT(title->frame().size.width, 200);
  a->navigationItem()->setLeftBarButtonItem(nullptr);
  finishTransitions();
  EXPECT_EQ(title->frame(), CGRectMake(35, 12, 250, 20)) << "the title must use the free space again";
  a->navigationItem()->setTitleView(nullptr);
  finishTransitions();
  title->setFrame(CGRectMake(0, 0, 10, 10));
  EXPECT_EQ(title->frame(), CGRectMake(0, 0, 10, 10)) << "the bar must not move a removed title view";
}

TEST_F(Controllers, ShowANewTitleAfterTheirTransition) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  finishTransitions();
  navigation->pushViewControllerAnimated(b, true);
  clock.step(0.1);
  auto titles = [&] {
    std::string all;
    auto content = as<UIView>(navigation->navigationBar()->subviews()->lastObject());
    for (auto& v : content->subviews())
      if (auto label = as<UILabel>(v)) all += label->text()->utf8();
    return all;
  };
  b->setTitle("late");
  clock.step(0.1);
  EXPECT_EQ(titles(), "b") << "the title must not change during the transition";
  finishTransitions();
  EXPECT_EQ(titles(), "late");

  b->navigationItem()->setPrompt("why ");
  navigation->navigationBar()->setTitleColor(UIColor::redColor());
  finishTransitions();
  EXPECT_EQ(titles(), "why late");
  for (auto& v : as<UIView>(navigation->navigationBar()->subviews()->lastObject())->subviews()) {
    auto label = as<UILabel>(v);
    EXPECT_TRUE(!label || label->textColor() == UIColor::redColor());
  }
}

TEST_F(Controllers, FillTheirWindow) {
  a->setView(make<UIView>());
  b->setView(make<UIView>());
  window->setRootViewController(a);
  for (auto& page : {a, b}) {
    if (page == b) a->presentViewControllerAnimatedCompletion(b, false, nullptr);
    for (CGSize size : {CGSize{320, 480}, CGSize{480, 320}}) {
      window->setFrame({{}, size});
      EXPECT_EQ(page->view()->frame().size, size) << page->title()->utf8();
    }
  }
}

TEST_F(Controllers, RotateWithTheDevice) {
  auto application = UIApplication::sharedApplication();
  auto previousOrientation = application->statusBarOrientation();
  application->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait);
  finishTransitions();
  window->setFrame(UIScreen::mainScreen()->bounds());
  auto navigation = make<UINavigationController>(c);
  navigation->pushViewControllerAnimated(a, false);
  auto tabs = make<UITabBarController>();
  tabs->setViewControllers(arrayOf(navigation, make<Page>("unseen")));
  window->setRootViewController(tabs);
  takeCalls();
  application->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  auto width = [](UIView& view) { return view.layer()->presentationLayer()->frame().size.width; };
  EXPECT_EQ(width(*navigation->navigationBar()), UIScreen::mainScreen()->bounds().size.width);
  EXPECT_EQ(width(*window), UIScreen::mainScreen()->bounds().size.width)
      << "the window must fill the screen during the rotation";
  finishTransitions();
  EXPECT_EQ(takeCalls(), "a.turns a.wide a.turned ") << "only visible pages are notified";

  application->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait);
  navigation->pushViewControllerAnimated(b, false);
  finishTransitions();
  EXPECT_EQ(takeCalls(), "a.turns a.high a.leaves b.load b.will a.left b.did a.turned ")
      << "the end of the rotation must still be reported";
  navigation->popViewControllerAnimated(false);
  application->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  finishTransitions();

  b->setModalPresentationStyle(UIModalPresentationFormSheet);
  navigation->presentViewControllerAnimatedCompletion(b, false, nullptr);
  application->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait);
  EXPECT_EQ(b->view()->center().x, UIScreen::mainScreen()->bounds().size.width / 2) << "a sheet stays in the middle";
  application->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  navigation->dismissViewControllerAnimatedCompletion(false, nullptr);
  b->setModalPresentationStyle(UIModalPresentationFullScreen);

  navigation->presentViewControllerAnimatedCompletion(b, false, nullptr);
  b->supported = UIInterfaceOrientationMaskLandscape;
  takeCalls();
  application->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait);
  EXPECT_EQ(takeCalls(), "") << "the front page only supports landscape";
  application->receiveMemoryWarning();
  EXPECT_EQ(takeCalls(), "c.warned a.warned unseen.warned b.warned ");
  b->supported = UIInterfaceOrientationMaskAll;
  application->rotateToInterfaceOrientation(previousOrientation);
  finishTransitions();
}

// A delegate that prevents the selection of the second tab.
class Guard : public NSObject, public UITabBarControllerDelegate {
  OBJECT(Guard, NSObject)
  bool tabBarControllerShouldSelectViewController(Tabs tabs, Chosen chosen) override {
    return chosen != Ref<UIViewController>(as<UIViewController>(tabs->viewControllers()[1]));
  }
};
IMPLEMENT(Guard)

TEST_F(Controllers, AreSelectedByTabs) {
  auto tabs = make<UITabBarController>();
  tabs->setViewControllers(arrayOf(a, b));
  window->setRootViewController(tabs);
  EXPECT_EQ(takeCalls(), "a.load a.will a.did ");
  finishTransitions();
  finger.tap({240, 460});
  EXPECT_EQ(takeCalls(), "a.leaves b.load b.will a.left b.did ");
  EXPECT_EQ(tabs->selectedIndex(), 1u);
  EXPECT_EQ(b->view()->frame(), CGRectMake(0, 0, 320, 480 - 49));
  EXPECT_EQ(b->tabBarController(), tabs);
  tabs->setSelectedIndex(0);
  auto guard = make<Guard>();
  tabs->setDelegate(guard);
  finger.tap({240, 460});
  EXPECT_EQ(tabs->selectedIndex(), 0u);
  EXPECT_EQ(tabs->tabBar()->selectedItem(), a->tabBarItem());
  auto navigation = make<UINavigationController>();
  tabs->setViewControllers(arrayOf(a, navigation));
  navigation->pushViewControllerAnimated(b, false);
  navigation->pushViewControllerAnimated(c, false);
  EXPECT_EQ(as<UITabBarItem>(tabs->tabBar()->items()[1])->title()->utf8(), "b")
      << "the first page of a stack must name its tab";
  navigation->setViewControllers(nullptr);
  Log log;
  tabs->setViewControllers(arrayOf(a, "no controller", c, a));
  EXPECT_EQ(tabs->viewControllers()->count(), 2u);
  EXPECT_TRUE(log.has("Page occurs twice"));
  EXPECT_EQ(tabs->selectedViewController(), Ref<UIViewController>(a));
  EXPECT_FALSE(b->parentViewController());
}

}  // namespace
