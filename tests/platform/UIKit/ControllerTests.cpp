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

std::string told;

// Records the appearance methods that are called. Capital letters stand for animated changes.
class Page : public UIViewController {
  OBJECT(Page, UIViewController)
  void init(const std::string& name) {
    UIViewController::init();
    setTitle(name);
  }
  void say(const char* what, bool animated = false) { told += title()->utf8() + (animated ? "!" : ".") + what + " "; }
  void didReceiveMemoryWarning() override { say("warned"); }
  uint64_t supportedInterfaceOrientations() const override { return supported; }
  void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override {
    say(interfaceOrientation() == to ? "turned too early" : "turns");
    UIViewController::willRotateToInterfaceOrientationDuration(to, duration);
  }
  void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation, double) override {
    say(view()->bounds().size.width > view()->bounds().size.height ? "wide" : "high");
  }
  void didRotateFromInterfaceOrientation(UIInterfaceOrientation) override { say("turned"); }
  uint64_t supported = UIInterfaceOrientationMaskAll;

  void viewDidLoad() override { say("load"); }
  void viewWillAppear(bool animated) override {
    say("will", animated);
    UIViewController::viewWillAppear(animated);
  }
  void viewDidAppear(bool animated) override {
    say("did", animated);
    UIViewController::viewDidAppear(animated);
  }
  void viewWillDisappear(bool animated) override {
    say("leaves", animated);
    UIViewController::viewWillDisappear(animated);
  }
  void viewDidDisappear(bool animated) override {
    say("left", animated);
    UIViewController::viewDidDisappear(animated);
  }
};
IMPLEMENT(Page)

class Controllers : public testing::Test, protected Screen {
 protected:
  Controllers() { told.clear(); }
  ~Controllers() override { window->setRootViewController(nullptr); }
  std::string steps() { return std::exchange(told, {}); }
  std::string stepsOf(char page) {
    std::string its, word;
    for (std::istringstream all(steps()); all >> word;)
      if (word[0] == page) its += word.substr(2) + " ";
    return its;
  }
  void arrive() {
    clock.step(1);
    window->layoutIfNeeded();
  }
  Ref<Page> a = make<Page>("a"), b = make<Page>("b"), c = make<Page>("c");
};

TEST_F(Controllers, LoadTheirViewWhenItIsAskedFor) {
  EXPECT_FALSE(a->isViewLoaded());
  auto view = a->view();
  EXPECT_TRUE(view);
  EXPECT_EQ(a->view(), view);
  EXPECT_EQ(steps(), "a.load ");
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
    say("edits");
  }
  void setEditingAnimated(bool editing, bool animated) override {
    Page::setEditingAnimated(editing, animated);
    say("edits", animated);
  }
};
IMPLEMENT(EditedPage)

TEST_F(Controllers, HearOnceOfEachChangeOfEditing) {
  auto page = make<EditedPage>("p");
  page->setEditing(true);
  page->setEditingAnimated(false, true);
  EXPECT_EQ(steps(), "p.edits p!edits ");
}

TEST_F(Controllers, AreToldOnceThatTheyComeAndGo) {
  window->setRootViewController(a);
  EXPECT_EQ(steps(), "a.load a.will a.did ");
  window->makeKeyAndVisible();
  EXPECT_EQ(steps(), "");

  // The parent only adds the child's view, and calls none of its appearance methods.
  a->addChildViewController(b);
  EXPECT_EQ(steps(), "");
  a->view()->addSubview(b->view());
  EXPECT_EQ(steps(), "b.load b.will ");
  clock.step();
  EXPECT_EQ(steps(), "b.did ") << "once it is laid out";
  window->setHidden(true);
  EXPECT_EQ(steps(), "a.leaves b.leaves a.left b.left ");
  window->setHidden(false);
  EXPECT_EQ(steps(), "a.will b.will a.did b.did ");

  // The container calls the child's appearance methods itself.
  b->viewWillDisappear(false);
  b->view()->removeFromSuperview();
  b->viewDidDisappear(false);
  EXPECT_EQ(steps(), "b.leaves b.left ");
  b->viewWillAppear(false);
  a->view()->addSubview(b->view());
  b->viewDidAppear(false);
  EXPECT_EQ(steps(), "b.will b.did ");

  window->setRootViewController(c);
  EXPECT_EQ(steps(), "a.leaves b.leaves a.left b.left c.load c.will c.did ");
}

// A host outside of the controller hierarchy calls a controller's appearance methods itself. Its children are notified,
// too, even if their views aren't visible.
TEST_F(Controllers, TellTheirChildrenWhenTheyAreToldByHand) {
  a->addChildViewController(b);
  a->view()->addSubview(b->view());
  auto hidden = make<UIWindow>(window->bounds());
  for (auto host : {window, hidden}) {
    steps();
    a->viewWillAppear(true);
    host->addSubview(a->view());
    host->layoutIfNeeded();
    a->viewDidAppear(true);
    EXPECT_EQ(steps(), "a!will b!will b!did a!did ");
    a->viewWillDisappear(false);
    a->viewDidDisappear(false);
    a->view()->removeFromSuperview();
    EXPECT_EQ(steps(), "a.leaves a.left b.leaves b.left ");
  }
}

// A page that also records when its view is laid out.
class LaidOutPage : public Page {
  OBJECT(LaidOutPage, Page)
  void viewDidLayoutSubviews() override { say("layout"); }
};
IMPLEMENT(LaidOutPage)

TEST_F(Controllers, AreLaidOutBeforeTheyHaveAppeared) {
  auto page = [] { return make<LaidOutPage>("p"); };
  auto navigation = make<UINavigationController>(a);
  auto tabs = make<UITabBarController>();
  const std::pair<const char*, std::function<void()>> ways[] = {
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
         steps();
         navigation->pushViewControllerAnimated(page(), false);
       }},
      {"a child", [&] {
         window->setRootViewController(a);
         auto child = page();
         a->addChildViewController(child);
         steps();
         a->view()->addSubview(child->view());
       }}};
  for (auto& [way, show] : ways) {
    show();
    clock.step();
    std::string its, word;
    for (std::istringstream all(steps()); all >> word;)
      if (word == "p.will" || word == "p.layout" || word == "p.did") its += word + " ";
    EXPECT_EQ(its, "p.will p.layout p.did ") << way;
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

TEST_F(Controllers, StayWithTheOneThatTakesThemAndTheirPlace) {
  auto navigation = make<UINavigationController>(Ref<UIViewController>(a));
  auto tabs = make<UITabBarController>();
  tabs->setViewControllers(arrayOf(navigation));
  window->setRootViewController(tabs);
  arrive();
  b->addChildViewController(a);
  b->view()->addSubview(a->view());
  navigation->setViewControllers(arrayOf(b));
  arrive();
  c->addChildViewController(navigation);
  c->view()->addSubview(navigation->view());
  tabs->setViewControllers(arrayOf(c));
  arrive();
  EXPECT_EQ(a->parentViewController(), b);
  EXPECT_EQ(navigation->parentViewController(), c);
  EXPECT_TRUE(a->view()->isDescendantOfView(window));
}

TEST_F(Controllers, PresentOthersAndCloseThem) {
  window->setRootViewController(a);
  steps();
  a->presentViewControllerAnimatedCompletion(b, true, [] { told += "shown "; });
  EXPECT_EQ(steps(), "b.load b!will a!leaves ");
  EXPECT_EQ(a->presentedViewController(), Ref<UIViewController>(b));
  arrive();
  EXPECT_EQ(steps(), "a!left b!did shown ");
  EXPECT_FALSE(a->view()->window());
  {
    Log log;
    a->presentViewControllerAnimatedCompletion(c, true, nullptr);
    EXPECT_TRUE(log.has("already presents another one"));
    EXPECT_FALSE(c->presentingViewController());
  }
  b->dismissViewControllerAnimatedCompletion(true, [] { told += "closed "; });
  arrive();
  EXPECT_EQ(steps(), "b!leaves a!will b!left a!did closed ");
  EXPECT_FALSE(a->presentedViewController());
  a->dismissViewControllerAnimatedCompletion(true, [] { told += "closed "; });
  arrive();
  EXPECT_EQ(steps(), "") << "nothing is presented";

  // Hiding and showing the window only notifies the controller in front.
  a->presentViewControllerAnimatedCompletion(b, false, nullptr);
  steps();
  window->setHidden(true);
  window->setHidden(false);
  EXPECT_EQ(steps(), "b.leaves b.left b.will b.did ");
  a->dismissViewControllerAnimatedCompletion(false, nullptr);
  steps();

  // On a tablet, the controller below a form sheet stays visible. The sheet can be dismissed before its transition has
  // ended.
  b->setModalPresentationStyle(UIModalPresentationFormSheet);
  a->presentModalViewControllerAnimated(b, true);
  a->dismissModalViewControllerAnimated(false);
  EXPECT_EQ(steps(), "b!will b!did b.leaves b.left ");
  EXPECT_EQ(window->subviews()->count(), 1u);
}

// Only controllers that were visible are notified that they disappear, and only the front one is animated.
TEST_F(Controllers, CloseAllThatLiesInFrontOfThem) {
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
      EXPECT_EQ(b->view()->frame(), frame) << "a sheet comes back as one";
      b->presentViewControllerAnimatedCompletion(c, false, nullptr);
      steps();
      closing->dismissViewControllerAnimatedCompletion(true, nullptr);
      arrive();
      EXPECT_EQ(steps(), expected);
    }
    EXPECT_EQ(window->subviews()->count(), 1u);
    EXPECT_FALSE(b->presentedViewController());
  }
}

TEST_F(Controllers, LeaveNothingBehindThatTheyPresentWhileTheyLeave) {
  window->setRootViewController(a);
  for (auto style : {UIModalPresentationFullScreen, UIModalPresentationFormSheet}) {
    b->setModalPresentationStyle(style);
    a->presentViewControllerAnimatedCompletion(b, false, nullptr);
    b->dismissViewControllerAnimatedCompletion(true, nullptr);
    b->presentViewControllerAnimatedCompletion(c, true, nullptr);
    arrive();
    EXPECT_EQ(a->presentedViewController(), Ref<UIViewController>(c));
    EXPECT_FALSE(b->view()->window());
    a->dismissViewControllerAnimatedCompletion(true, nullptr);
    arrive();
    EXPECT_EQ(window->subviews()->count(), 1u);
  }
}

// A page that leads elsewhere as soon as a certain method of it is called.
class HastyPage : public Page {
  OBJECT(HastyPage, Page)
  void init(const std::string& moment, const std::function<void()>& leave) {
    Page::init("h");
    moment_ = moment;
    leave_ = leave;
  }
  void viewDidLoad() override { leaveAt("load"); }
  void viewWillAppear(bool animated) override {
    Page::viewWillAppear(animated);
    leaveAt("will");
  }
  void viewDidLayoutSubviews() override { leaveAt("layout"); }
  void viewDidAppear(bool animated) override {
    Page::viewDidAppear(animated);
    leaveAt("did");
  }
  void viewWillDisappear(bool animated) override {
    Page::viewWillDisappear(animated);
    leaveAt("leaves");
  }

 private:
  void leaveAt(const std::string& moment) {
    if (moment == moment_ && leave_) std::exchange(leave_, nullptr)();
  }
  std::string moment_;
  std::function<void()> leave_;
};
IMPLEMENT(HastyPage)

TEST_F(Controllers, MayLeaveWhileTheyCome) {
  auto navigation = make<UINavigationController>(a);
  auto tabs = make<UITabBarController>();
  using Way = std::pair<std::function<void(const Ref<UIViewController>&)>, std::function<void()>>;
  const std::pair<const char*, Way> ways[] = {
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
  for (auto moment : {"load", "will", "layout", "did"})
    for (auto& [name, way] : ways) {
      tabs->setViewControllers(nullptr);
      window->setRootViewController(navigation);
      steps();
      auto& [come, leave] = way;
      come(make<HastyPage>(moment, leave));
      arrive();
      EXPECT_EQ(stepsOf('h'), "will did leaves left ") << name << " that leaves at " << moment;
      EXPECT_EQ(a->view()->window(), window) << name << " that leaves at " << moment;
      EXPECT_EQ(window->subviews()->count(), 1u) << name << " that leaves at " << moment;
      EXPECT_TRUE(a->hasAppeared());
    }

  auto first = make<HastyPage>("load", [&] { tabs->setSelectedIndex(1); });  // before any of its views is visible
  tabs->setViewControllers(arrayOf(first, navigation));
  window->setRootViewController(tabs);
  arrive();
  EXPECT_TRUE(a->hasAppeared());
  EXPECT_FALSE(first->view()->superview());
}

// A screen that is still appearing may be covered, by a login for example. It is notified of that, and of its return.
TEST_F(Controllers, MayBeCoveredWhileTheyCome) {
  for (bool isTab : {false, true})
    for (bool animated : {false, true}) {
      auto navigation = make<UINavigationController>(a);
      auto tabs = make<UITabBarController>();
      Ref<Page> page;
      page = make<HastyPage>("will", [&] { page->presentViewControllerAnimatedCompletion(b, animated, nullptr); });
      tabs->setViewControllers(isTab ? arrayOf(navigation, page) : arrayOf(navigation));
      window->setRootViewController(tabs);
      arrive();
      steps();
      isTab ? tabs->setSelectedIndex(1) : navigation->pushViewControllerAnimated(page, true);
      arrive();
      EXPECT_EQ(stepsOf('h'), "will leaves left ") << isTab << animated;
      b->dismissViewControllerAnimatedCompletion(true, nullptr);
      arrive();
      EXPECT_EQ(stepsOf('h'), "will did ") << isTab << animated;
    }
}

TEST_F(Controllers, HearOfEachTurnOnTheirWay) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  navigation->pushViewControllerAnimated(b, true);
  clock.step(0.1);
  navigation->presentViewControllerAnimatedCompletion(c, true, nullptr);
  arrive();
  EXPECT_EQ(stepsOf('b'), "load will leaves left ");
  navigation->dismissViewControllerAnimatedCompletion(true, nullptr);
  arrive();
  navigation->popViewControllerAnimated(true);
  arrive();
  EXPECT_EQ(stepsOf('b'), "will did leaves left ");
}

TEST_F(Controllers, MayBeTakenOutWhileWhatLiesAroundThemComes) {
  auto place = make<UIView>(), beside = make<UIView>();
  auto page = make<HastyPage>("will", [&] { place->removeFromSuperview(); });
  place->addSubview(page->view());
  place->addSubview(beside);
  a->view()->addSubview(place);
  window->setRootViewController(a);
  arrive();
  EXPECT_EQ(stepsOf('h'), "will leaves left ");
  EXPECT_FALSE(page->view()->window() || beside->window());
}

TEST_F(Controllers, ComeBackWhenWhatLiesInThemWantsTo) {
  auto inside = make<HastyPage>("leaves", [&] { a->dismissViewControllerAnimatedCompletion(true, nullptr); });
  a->view()->addSubview(inside->view());
  window->setRootViewController(a);
  arrive();
  a->presentViewControllerAnimatedCompletion(b, true, nullptr);
  arrive();
  EXPECT_EQ(a->view()->window(), window);
  EXPECT_TRUE(a->hasAppeared() && !b->isShown());
}

TEST_F(Controllers, AreNotCalledBackOnTheirWayOut) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  arrive();
  steps();
  navigation->pushViewControllerAnimated(b, true);
  clock.step(0.1);
  navigation->presentViewControllerAnimatedCompletion(c, false, nullptr);
  navigation->dismissViewControllerAnimatedCompletion(false, nullptr);
  arrive();
  EXPECT_EQ(stepsOf('a'), "leaves left ");
  EXPECT_TRUE(b->hasAppeared());
}

TEST_F(Controllers, DoNotMoveBehindWhatCoversThemByThen) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  auto page = make<HastyPage>("did", [&] {
    navigation->pushViewControllerAnimated(b, true);  // deferred until the page has been notified
    navigation->presentViewControllerAnimatedCompletion(c, false, nullptr);
  });
  navigation->pushViewControllerAnimated(page, false);
  navigation->dismissViewControllerAnimatedCompletion(true, nullptr);
  arrive();
  EXPECT_EQ(stepsOf('h'), "will did leaves left ") << "it doesn't come back with the others";
  EXPECT_TRUE(b->hasAppeared());
}

TEST_F(Controllers, StayInTheStackThatTheyComeBackTo) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  auto page = make<HastyPage>("did", [&] { navigation->popViewControllerAnimated(true); });
  navigation->pushViewControllerAnimated(page, true);
  navigation->pushViewControllerAnimated(b, true);  // ends the page's transition, so the page tries to pop itself
  arrive();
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

TEST_F(Controllers, HearThatTheyGoWhenTheirPlaceIsTakenWhereNobodySeesIt) {
  auto tabs = make<RestlessTabs>();
  tabs->setViewControllers(arrayOf(a, b));
  for (bool comes : {true, false}) {  // the controllers are in no window
    tabs->beginAppearanceTransitionAnimated(comes, false);
    tabs->endAppearanceTransition();
  }
  EXPECT_EQ(stepsOf('a'), "load will did leaves left ");
}

TEST_F(Controllers, AreToldOnceThatTheyComeThoughTheyArePlacedAsTheyLoad) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  arrive();
  auto page = make<HastyPage>("load", [&] {
    navigation->view()->setNeedsLayout();
    window->layoutIfNeeded();
  });
  navigation->pushViewControllerAnimated(page, true);
  arrive();
  EXPECT_EQ(stepsOf('h'), "will did ");
}

// Records the calls that a navigation controller makes to its delegate.
class NavigationListener : public NSObject, public UINavigationControllerDelegate {
  OBJECT(NavigationListener, NSObject)
  void navigationControllerWillShowViewControllerAnimated(Navigation, Shown shown, bool) override {
    told += "(to " + shown->title()->utf8() + ") ";
  }
  void navigationControllerDidShowViewControllerAnimated(Navigation, Shown shown, bool) override {
    told += "(at " + shown->title()->utf8() + ") ";
  }
};
IMPLEMENT(NavigationListener)

TEST_F(Controllers, AreStacked) {
  auto navigation = make<UINavigationController>(a);
  EXPECT_EQ(steps(), "") << "nothing loads before it shows";
  window->setRootViewController(navigation);
  EXPECT_EQ(steps(), "a.load a.will a.did ");
  auto listener = make<NavigationListener>();
  navigation->setDelegate(listener);

  navigation->pushViewControllerAnimated(b, true);
  EXPECT_EQ(b->navigationController(), navigation);
  arrive();
  EXPECT_EQ(steps(), "(to b) a!leaves b.load b!will a!left b!did (at b) ");
  EXPECT_EQ(b->view()->frame(), window->bounds());
  EXPECT_FALSE(a->view()->superview());

  // The next transition starts before the first has ended.
  navigation->pushViewControllerAnimated(c, true);
  EXPECT_EQ(navigation->popToRootViewControllerAnimated(true)->count(), 2u);
  arrive();
  EXPECT_EQ(steps(), "(to c) b!leaves c.load c!will b!left c!did (at c) (to a) c!leaves a!will c!left a!did (at a) ");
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

TEST_F(Controllers, HaveBodiesThatCanBeExchanged) {
  static const bool hooked =
      exchange<CountingNavigation, &UINavigationController::pushViewControllerAnimated>(
          [](CountingNavigation&, auto& former, const Ref<UIViewController>& pushed, bool animated) {
            told += "push ";
            former(pushed, animated);
          }) &&
      exchange<CountingNavigation, &UINavigationController::setToolbarHiddenAnimated>(
          [](CountingNavigation&, auto& former, bool hidden, bool animated) {
            former(hidden, animated);
            told += "toolbar ";
          }) &&
      exchange<CountingNavigation, &UINavigationController::setToolbarHidden>(
          [](CountingNavigation&, auto& former, bool hidden) {
            former(hidden);
            told += "toolbar ";
          });
  EXPECT_TRUE(hooked);
  auto navigation = make<CountingNavigation>(a);
  navigation->setToolbarHidden(false);
  EXPECT_EQ(steps(), "push toolbar ") << "one notice for each call";
  EXPECT_FALSE(navigation->toolbarHidden());
}

TEST_F(Controllers, ArePulledAwayByAFingerFromTheEdge) {
  auto list = make<UIScrollView>(window->bounds());
  list->setContentSize({900, 900});
  b->setView(list);
  auto navigation = make<UINavigationController>(Ref<UIViewController>(a));
  window->setRootViewController(navigation);
  navigation->pushViewControllerAnimated(b, false);
  arrive();
  steps();

  finger.down({5, 200});
  finger.glide({100, 200}, 0.2);
  EXPECT_EQ(steps(), "b!leaves a!will ");
  EXPECT_NEAR(list->frame().origin.x, 95, 12);
  EXPECT_EQ(navigation->navigationBar()->topItem(), b->navigationItem()) << "the finger may still turn back";
  finger.glide({20, 200}, 0.2);
  finger.up();
  arrive();
  EXPECT_EQ(steps(), "a!leaves b!will a!left b!did ") << "neither of the two has arrived anywhere";
  EXPECT_EQ(navigation->topViewController(), b);
  EXPECT_EQ(b->parentViewController(), navigation);
  EXPECT_EQ(list->frame().origin.x, 0);
  EXPECT_FALSE(a->view()->superview());

  struct {
    const char* what;
    CGPoint from, to;
    bool hidesWayBack, leaves;
  } cases[] = {{"from within", {60, 200}, {300, 200}, false, false},
               {"first of all down", {5, 200}, {40, 300}, false, false},
               {"a screen that hides the way back", {5, 200}, {300, 200}, true, false},
               {"from the edge", {5, 200}, {200, 200}, false, true},
               {"the last one stays", {5, 200}, {300, 200}, false, false}};
  for (auto& c : cases) {
    auto before = navigation->viewControllers()->count();
    b->navigationItem()->setHidesBackButton(c.hidesWayBack);
    finger.drag(c.from, c.to);
    arrive();
    EXPECT_EQ(navigation->viewControllers()->count(), before - c.leaves) << c.what;
  }
  steps();

  // A finger gives up a swipe back. Before the screen has returned to its place, somebody presses the back button or
  // opens another screen.
  for (bool opens : {false, true}) {
    navigation->setViewControllers(arrayOf(a, b));
    finger.drag({5, 200}, {60, 200}, 0.4);
    opens ? navigation->pushViewControllerAnimated(c, true) : void(navigation->popViewControllerAnimated(true));
    arrive();
    EXPECT_EQ(navigation->viewControllers()->count(), opens ? 3u : 1u);
    EXPECT_EQ(navigation->topViewController(), opens ? c : a);
    EXPECT_TRUE(navigation->topViewController()->view()->superview());
    EXPECT_FALSE(b->view()->superview());
  }
  steps();

  // Another screen appears while a finger still drags this one.
  navigation->setViewControllers(arrayOf(a, b));
  finger.down({5, 200});
  finger.glide({100, 200}, 0.2);
  navigation->pushViewControllerAnimated(c, false);
  finger.glide({20, 200}, 0.2);
  finger.up();
  arrive();
  EXPECT_EQ(navigation->viewControllers()->count(), 2u);
  EXPECT_EQ(navigation->topViewController(), c);
  EXPECT_EQ(c->view()->frame().origin.x, 0);
  EXPECT_FALSE(b->view()->superview());
}

TEST_F(Controllers, ComeBackFromAFingerUnlessSomebodyPopsThem) {
  auto navigation = make<UINavigationController>(Ref<UIViewController>(a));
  window->setRootViewController(navigation);
  auto pop = [&] { navigation->popViewControllerAnimated(true); };
  auto ask = [&] {
    navigation->pushViewControllerAnimated(c, false);
    pop();
  };
  auto popToTheOneBelow = [&] {
    navigation->popToViewControllerAnimated(as<UIViewController>(navigation->viewControllers()[1]), true);
  };
  const struct {
    const char* what;
    std::function<void()> asTheOneBelowComes, later;
    const char* stack;
  } cases[] = {{"the one below asks something", ask, [] {}, "ahb"},
               {"a pop", nullptr, pop, "ah"},
               {"a pop to the one below", nullptr, popToTheOneBelow, "ah"}};
  for (auto& each : cases) {
    navigation->setViewControllers(arrayOf(a, make<HastyPage>("will", each.asTheOneBelowComes), b));
    arrive();
    finger.down({5, 200});
    finger.glide({100, 200}, 0.2);
    each.later();
    finger.glide({20, 200}, 0.2);
    finger.up();
    arrive();
    std::string stack;
    for (auto& page : navigation->viewControllers()) {
      stack += as<Page>(page)->title()->utf8();
      EXPECT_EQ(as<Page>(page)->parentViewController(), navigation) << each.what;
    }
    EXPECT_EQ(stack, each.stack) << each.what;
  }
}

TEST_F(Controllers, LieBetweenTheBars) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  a->setEdgesForExtendedLayout(UIRectEdgeNone);
  navigation->setToolbarHidden(false);
  arrive();
  EXPECT_EQ(a->view()->frame(), CGRectMake(0, 44, 320, 480 - 88));
  navigation->setNavigationBarHiddenAnimated(true, true);
  arrive();
  EXPECT_EQ(a->view()->frame(), CGRectMake(0, 0, 320, 480 - 44));
  EXPECT_TRUE(navigation->navigationBar()->hidden());
  for (bool hidden : {false, true}) {
    navigation->setNavigationBarHiddenAnimated(hidden, true);
    clock.step(0.1);
  }
  EXPECT_FALSE(navigation->navigationBar()->hidden()) << "sent back on its way, it moves out of sight";
  arrive();
  EXPECT_TRUE(navigation->navigationBar()->hidden());
  window->setRootViewController(nullptr);
  navigation->setToolbarHiddenAnimated(true, true);
  EXPECT_TRUE(navigation->toolbar()->hidden()) << "nobody sees it move";
  navigation->setToolbarHidden(false);
  window->setRootViewController(navigation);

  // Lists scroll under the bars, but their content starts below them.
  navigation->setNavigationBarHidden(false);
  auto list = make<UIScrollView>(CGRectMake(0, 0, 320, 480));
  list->setContentSize({320, 2000});
  b->setView(list);
  navigation->pushViewControllerAnimated(b, false);
  arrive();
  EXPECT_EQ(list->frame(), window->bounds());
  EXPECT_EQ(list->contentInset(), (UIEdgeInsets{44, 0, 44, 0}));
  EXPECT_EQ(list->contentOffset(), (CGPoint{0, -44}));

  auto pager = make<UIScrollView>(CGRectMake(0, 60, 320, 200));
  c->view()->addSubview(pager);
  navigation->pushViewControllerAnimated(c, false);
  arrive();
  EXPECT_EQ(pager->contentInset(), UIEdgeInsets()) << "it lies below the bar, not under it";

  Ref<UIScrollView> lists[] = {make<UIScrollView>(window->bounds()), make<UIScrollView>(window->bounds())};
  Ref<UIView> shown = pager;
  for (auto& next : {lists[0], lists[1], lists[0]}) {  // each list replaces the previous one
    shown->removeFromSuperview();
    c->view()->addSubview(shown = next);
    arrive();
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

TEST_F(Controllers, MayMoveTheBarsWhileTheyAreLaidOut) {
  auto page = make<RestlessPage>("p");
  page->setEdgesForExtendedLayout(UIRectEdgeNone);
  Log log;
  window->setRootViewController(make<UINavigationController>(Ref<UIViewController>(page)));
  arrive();
  EXPECT_EQ(page->view()->frame(), CGRectMake(0, 44, 320, 480 - 88));
  EXPECT_LE(page->layouts, 2);
  EXPECT_FALSE(log.has("settle"));
}

// Records which buttons are pressed.
class Presser : public NSObject {
  OBJECT(Presser, NSObject)
  void press(const Ref<UIBarButtonItem>& item) { told += item->title() ? item->title()->utf8() + " " : "sign "; }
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
  arrive();
  steps();

  finger.tap({290, 20});
  finger.tap({295, 460});
  EXPECT_EQ(steps(), "Save it sign ");
  save->setEnabled(false);
  arrive();
  finger.tap({290, 20});
  EXPECT_EQ(steps(), "");

  save->setEnabled(true);
  arrive();
  finger.down({290, 20});
  b->setTitle("three of ten");
  save->setTitle("Saved");
  finger.up(0.1);
  EXPECT_EQ(steps(), "Saved ") << "what changes under a finger takes no press away";
  auto shown = as<UIButton>(window->hitTestWithEvent({290, 20}, nullptr));
  EXPECT_TRUE(shown && equal(shown->titleForState(UIControlStateNormal), String("Saved")));
  finger.tap({290, 20});
  EXPECT_EQ(steps(), "Saved ");

  finger.tap({20, 20});
  arrive();
  EXPECT_EQ(navigation->topViewController(), Ref<UIViewController>(a)) << "the way back";
  EXPECT_EQ(navigation->navigationBar()->items()->count(), 1u);
  EXPECT_FALSE(navigation->toolbar()->items());
}

TEST_F(Controllers, HaveBarButtonsThatReactBesideThemselves) {
  auto presser = make<Presser>();
  auto item = [&](const char* title) {
    return make<UIBarButtonItem>(title, UIBarButtonItemStylePlain, presser, "press:");
  };
  auto near = item("near"), last = item("last");  // items on the right are listed from the edge inwards
  auto title = make<UIControl>(CGRectMake(0, 0, 320, 30));
  a->navigationItem()->setRightBarButtonItems(arrayOf(last, near));
  a->navigationItem()->setTitleView(title);
  window->setRootViewController(make<UINavigationController>(a));
  arrive();
  steps();
  auto nearFrame = near->shownView()->frame(), lastFrame = last->shownView()->frame();
  CGFloat middle = (CGRectGetMaxX(nearFrame) + lastFrame.origin.x) / 2;
  const std::pair<CGFloat, std::string> taps[] = {{319, "last "},
                                                  {middle + 2, "last "},
                                                  {middle - 2, "near "},
                                                  {nearFrame.origin.x - 4, "near "},
                                                  {CGRectGetMaxX(title->frame()) - 1, ""}};
  for (auto& [x, pressed] : taps) {
    finger.tap({x, 22});
    EXPECT_EQ(steps(), pressed) << x;
  }
  a->navigationItem()->setTitleView(nullptr);
  arrive();
  finger.tap({100, 22});
  EXPECT_EQ(steps(), "") << "far from all";
}

TEST_F(Controllers, ExchangeButtonsSlowlyWhenAsked) {
  window->setRootViewController(make<UINavigationController>(Ref<UIViewController>(a)));
  auto item = [](const char* title) {
    return make<UIBarButtonItem>(title, UIBarButtonItemStylePlain, nullptr, Selector());
  };
  for (bool slowly : {false, true}) {
    auto edit = item("Edit"), done = item("Done");
    a->navigationItem()->setRightBarButtonItem(edit);
    arrive();
    a->navigationItem()->setRightBarButtonItemAnimated(done, slowly);
    clock.step();
    clock.step(0.1);
    auto shows = done->shownView()->layer()->presentationLayer()->opacity();
    EXPECT_EQ(shows > 0 && shows < 1, slowly);
    EXPECT_EQ(bool(edit->shownView()), slowly);
    arrive();
    EXPECT_EQ(done->shownView()->alpha(), 1);
    EXPECT_FALSE(edit->shownView());
  }
}

TEST_F(Controllers, KeepTheirTitleInTheMiddle) {
  auto title = make<UIView>(CGRectMake(0, 0, 40, 20));
  a->navigationItem()->setTitleView(title);
  window->setRootViewController(make<UINavigationController>(a));
  arrive();
  for (CGFloat width : {40, 100, 60}) {
    title->setFrame({title->frame().origin, {width, 20}});
    EXPECT_EQ(title->frame(), CGRectMake(160 - width / 2, 12, width, 20));
  }
  auto wordy =
      make<UIBarButtonItem>("Back to all the films of the week", UIBarButtonItemStylePlain, nullptr, Selector());
  a->navigationItem()->setLeftBarButtonItem(wordy);
  arrive();
  EXPECT_EQ(title->frame().size.width, 60) << "a long button leaves it room";
  title->setFrame(CGRectMake(0, 0, 250, 20));
  EXPECT_LT(title->frame().size.width, 200);
  a->navigationItem()->setLeftBarButtonItem(nullptr);
  arrive();
  EXPECT_EQ(title->frame(), CGRectMake(35, 12, 250, 20)) << "there is room again";
  a->navigationItem()->setTitleView(nullptr);
  arrive();
  title->setFrame(CGRectMake(0, 0, 10, 10));
  EXPECT_EQ(title->frame(), CGRectMake(0, 0, 10, 10)) << "the bar has let go of it";
}

TEST_F(Controllers, ShowALateTitleWhenTheyHaveArrived) {
  auto navigation = make<UINavigationController>(a);
  window->setRootViewController(navigation);
  arrive();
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
  EXPECT_EQ(titles(), "b") << "nothing jumps into the movement";
  arrive();
  EXPECT_EQ(titles(), "late");

  b->navigationItem()->setPrompt("why ");
  navigation->navigationBar()->setTitleColor(UIColor::redColor());
  arrive();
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
  for (auto& shown : {a, b}) {
    if (shown == b) a->presentViewControllerAnimatedCompletion(b, false, nullptr);
    for (CGSize size : {CGSize{320, 480}, CGSize{480, 320}}) {
      window->setFrame({{}, size});
      EXPECT_EQ(shown->view()->frame().size, size) << shown->title()->utf8();
    }
  }
}

TEST_F(Controllers, TurnWithTheDevice) {
  auto application = UIApplication::sharedApplication();
  auto former = application->statusBarOrientation();
  application->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait);
  arrive();
  window->setFrame(UIScreen::mainScreen()->bounds());
  auto navigation = make<UINavigationController>(c);
  navigation->pushViewControllerAnimated(a, false);
  auto tabs = make<UITabBarController>();
  tabs->setViewControllers(arrayOf(navigation, make<Page>("unseen")));
  window->setRootViewController(tabs);
  steps();
  application->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  auto width = [](UIView& view) { return view.layer()->presentationLayer()->frame().size.width; };
  EXPECT_EQ(width(*navigation->navigationBar()), UIScreen::mainScreen()->bounds().size.width);
  EXPECT_EQ(width(*window), UIScreen::mainScreen()->bounds().size.width) << "nothing stays black on the way";
  arrive();
  EXPECT_EQ(steps(), "a.turns a.wide a.turned ") << "nobody else is seen";

  application->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait);
  navigation->pushViewControllerAnimated(b, false);
  arrive();
  EXPECT_EQ(steps(), "a.turns a.high a.leaves b.load b.will a.left b.did a.turned ") << "what has begun ends";
  navigation->popViewControllerAnimated(false);
  application->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  arrive();

  b->setModalPresentationStyle(UIModalPresentationFormSheet);
  navigation->presentViewControllerAnimatedCompletion(b, false, nullptr);
  application->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait);
  EXPECT_EQ(b->view()->center().x, UIScreen::mainScreen()->bounds().size.width / 2) << "a sheet stays in the middle";
  application->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  navigation->dismissViewControllerAnimatedCompletion(false, nullptr);
  b->setModalPresentationStyle(UIModalPresentationFullScreen);

  navigation->presentViewControllerAnimatedCompletion(b, false, nullptr);
  b->supported = UIInterfaceOrientationMaskLandscape;
  steps();
  application->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait);
  EXPECT_EQ(steps(), "") << "the one in front stays sideways";
  application->receiveMemoryWarning();
  EXPECT_EQ(steps(), "c.warned a.warned unseen.warned b.warned ");
  b->supported = UIInterfaceOrientationMaskAll;
  application->rotateToInterfaceOrientation(former);
  arrive();
}

// A delegate that prevents the selection of the second tab.
class Guard : public NSObject, public UITabBarControllerDelegate {
  OBJECT(Guard, NSObject)
  bool tabBarControllerShouldSelectViewController(Tabs tabs, Chosen chosen) override {
    return chosen != Ref<UIViewController>(as<UIViewController>(tabs->viewControllers()[1]));
  }
};
IMPLEMENT(Guard)

TEST_F(Controllers, StandSideBySideBehindTabs) {
  auto tabs = make<UITabBarController>();
  tabs->setViewControllers(arrayOf(a, b));
  window->setRootViewController(tabs);
  EXPECT_EQ(steps(), "a.load a.will a.did ");
  arrive();
  finger.tap({240, 460});
  EXPECT_EQ(steps(), "a.leaves b.load b.will a.left b.did ");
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
  EXPECT_EQ(as<UITabBarItem>(tabs->tabBar()->items()[1])->title()->utf8(), "b") << "the first of a stack names its tab";
  navigation->setViewControllers(nullptr);
  Log log;
  tabs->setViewControllers(arrayOf(a, "no controller", c, a));
  EXPECT_EQ(tabs->viewControllers()->count(), 2u);
  EXPECT_TRUE(log.has("Page occurs twice"));
  EXPECT_EQ(tabs->selectedViewController(), Ref<UIViewController>(a));
  EXPECT_FALSE(b->parentViewController());
}

}  // namespace
