/*
 * Tests how view controllers find their style, when it is applied to a screen, and how styles
 * reach navigation bars, toolbars and bar button items. Most sheets are written to a folder and
 * loaded into the default style manager, on which controllers without a sheet of their own fall
 * back. That manager is shared, so the fixture removes its tree after each test. The test for old
 * systems builds a manager of its own in a child process and reports through the exit code.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Styles/QWBarButtonItemButton.h"
#include "framework/Classes/Styles/UINavigationController+Style.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/Controllers/QWBarSide.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Bars/UINavigationButton.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UIWindow.h"
#include "tests/Log.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

// Adds nothing but a class name, like `OtherScreen` below. The sheets use these names as keys, so
// the two classes can get different styles.
class StyledScreen : public QWViewController {
  OBJECT(StyledScreen, QWViewController)
};
IMPLEMENT(StyledScreen)
class OtherScreen : public QWViewController {
  OBJECT(OtherScreen, QWViewController)
};
IMPLEMENT(OtherScreen)

class ControllerStyles : public testing::Test {
 protected:
  // Removes the style sheets that `loadDefaultSheet` has loaded into the default manager.
  ~ControllerStyles() override { QWStyleManager::defaultManager()->setTree(nullptr); }
  // The counter is static, so no two calls in a process use the same file name, even from
  // different tests.
  void loadDefaultSheet(const std::string& text) {
    QWStyleManager::defaultManager()->loadContentOfFile(folder.write(format("%d.style", ++sheets), text));
  }
  static std::string styleOf(const Ref<UIViewController>& controller) {
    auto style = controllerStyle(controller);
    return style ? json(style) : "";
  }
  TreeFolder folder;
  static inline int sheets = 0;
};

TEST_F(ControllerStyles, ComeFromTheNearestStyleSheet) {
  folder.write("Own.style", "{'UIViewController':{'from':'own'}}");
  auto withoutSheet = make<OtherScreen>(), withOwnSheet = make<OtherScreen>();
  auto styled = make<StyledScreen>();
  for (auto& controller : {Ref<UIViewController>(withOwnSheet), Ref<UIViewController>(styled)})
    stylesheetFileName.set(*controller, "Own");
  loadDefaultSheet("{'StyledScreen':{'from':'standard'}}");
  // Both controllers name the sheet "Own", which only has a section for their base class. `styled`
  // gets the section that the default sheet has for its own class, while `withOwnSheet` finds
  // nothing there and gets the one from "Own".
  EXPECT_EQ(styleOf(styled), "{'from':'standard'}");
  EXPECT_EQ(styleOf(withOwnSheet), "{'from':'own'}");
  EXPECT_EQ(styleOf(withoutSheet), "");
  EXPECT_EQ(styleManager(withoutSheet), QWStyleManager::defaultManager());

  // A sheet file with the name of the class is found without being set on the controller.
  folder.write("OtherScreen.style", "{'OtherScreen':{'from':'class'}}");
  auto withSheetOfItsClass = make<OtherScreen>();
  EXPECT_EQ(styleOf(withSheetOfItsClass), "{'from':'class'}");
  EXPECT_EQ(stylesheetFileName(*withSheetOfItsClass)->utf8(), "OtherScreen");

  auto pushed = make<StyledScreen>(), inside = make<StyledScreen>();
  QWStyleManager::defaultManager()->setTree(nullptr);
  auto navigation = make<UINavigationController>(Ref<UIViewController>(withOwnSheet));
  navigation->pushViewControllerAnimated(pushed, false);
  setContainerViewController(*inside, withOwnSheet);
  // One controller was pushed on top of `withOwnSheet`, the other has it as its container. Both
  // take over its manager, as they have no sheet and the default tree is gone.
  for (auto& controller : {pushed, inside}) EXPECT_EQ(styleManager(controller), styleManager(withOwnSheet));
  EXPECT_EQ(stylesheetFileName(*inside)->utf8(), "Own");
}

TEST_F(ControllerStyles, AreSearchedInParentControllers) {
  loadDefaultSheet(
      "{'UIWindow':{},'outer':{'StyledScreen':{'x':1}},'inner':{'StyledScreen':{'x':2}},'before':{'OtherScreen':{'x':3}"
      "}}");
  auto section = [](const char* name) {
    return as<NSMutableDictionary>(QWStyleManager::defaultManager()->dictionaryForKey(name));
  };
  auto outer = make<UIViewController>(), previous = make<UIViewController>();
  auto inner = make<QWViewController>();
  auto screen = make<StyledScreen>();
  auto pushed = make<OtherScreen>();
  // Sets the applied styles by hand, so the search can be tested without showing a screen.
  appliedStyle.set(*outer, section("outer"));
  appliedStyle.set(*previous, section("before"));
  setContainerViewController(*inner, outer);
  setContainerViewController(*screen, inner);
  // `inner` has no applied style, so the search goes on to its container `outer` and finds 1
  // there.
  EXPECT_EQ(styleOf(screen), "{'x':1}");
  auto navigation = make<UINavigationController>(previous);
  navigation->pushViewControllerAnimated(pushed, false);
  EXPECT_EQ(styleOf(pushed), "{'x':3}");
  // A parent style that is passed in wins over the one found through the containers, hence 2 and
  // not 1.
  EXPECT_EQ(json(applyStyleWithParentStyle(screen, section("inner"))), "{'x':2}");
}

// ---- screens that appear

TEST_F(ControllerStyles, AreAppliedWhenTheScreenAppears) {
  loadDefaultSheet(
      "{'StyledScreen':{'title':'kTitle','contentSizeForViewInPopover':'300 200','view':{'backgroundColor':'0xFF0000'},"
      "'navigationController':{'navigationBar':{'barTintColor':'0x0000FF'},'toolbar':{'barTintColor':'0x00FF00'}},"
      "'leftBarButtonItem':{'title':'kLeft'}}}");
  auto screen = make<StyledScreen>();
  // The sheet restyles an item that is already there, so it must be set before the screen appears;
  // its title changes from `x` to `kLeft`.
  screen->navigationItem()->setLeftBarButtonItem(
      make<UIBarButtonItem>("x", UIBarButtonItemStylePlain, nullptr, Selector()));
  auto navigation = make<UINavigationController>(Ref<UIViewController>(screen));
  auto window = make<UIWindow>(CGRect{{0, 0}, {320, 480}});
  window->setRootViewController(navigation);
  window->makeKeyAndVisible();
  EXPECT_EQ(screen->title()->utf8(), "kTitle");
  EXPECT_EQ(screen->contentSizeForViewInPopover(), (CGSize{300, 200}));
  EXPECT_TRUE(equal(screen->view()->backgroundColor(), UIColor::redColor()));
  EXPECT_TRUE(equal(navigation->navigationBar()->barTintColor(), UIColor::blueColor()));
  EXPECT_EQ(buttonOnSide(*screen->navigationItem(), QWBarSide::Left)->title()->utf8(), "kLeft");
  navigation->setToolbarHidden(false);
  EXPECT_TRUE(equal(navigation->toolbar()->barTintColor(), UIColor::greenColor()));

  {
    Log log;
    // The section for the navigation controller has no target here and must be skipped silently.
    window->setRootViewController(make<StyledScreen>());
    EXPECT_TRUE(log.lines.empty()) << "a screen without a navigation controller causes no warning";
    window->setRootViewController(navigation);
  }

  QWStyleManager::defaultManager()->setTree(nullptr);  // loads another style sheet
  loadDefaultSheet("{'StyledScreen':{'view':{'backgroundColor':'0x00FF00'}}}");
  // Appearing again does not apply the changed sheet: the view stays red until the manager
  // announces a reload.
  screen->viewWillAppear(false);
  EXPECT_TRUE(equal(screen->view()->backgroundColor(), UIColor::redColor()));
  QWStyleManager::defaultManager()->notifyStyleManagerDidReload();
  auto isGreen = [&] { return equal(screen->view()->backgroundColor(), UIColor::greenColor()); };
  // The new style arrives through the run loop and not within the call above. The loop waits for
  // at most 1000 turns of up to 10 ms, so about 10 seconds.
  for (int i = 0; i < 1000 && !isGreen(); ++i)
    NSRunLoop::currentRunLoop()->runModeBeforeDate(NSDefaultRunLoopMode, NSDate::dateWithTimeIntervalSinceNow(0.01));
  EXPECT_TRUE(isGreen());
  window->setHidden(true);
}

// ---- bars

class ToolbarRecorder : public NSObject {
  OBJECT(ToolbarRecorder, NSObject)
  void record(const Object& notification) {
    auto received = as<NSNotification>(notification);
    // Cuts off the 26 characters of `UINavigationControllerWill`, which leaves `DisplayToolbar` or
    // `HideToolbar`. An exclamation mark stands for an animated change. A name shorter than 26
    // characters would make `substr` throw.
    text += received->name()->utf8().substr(26) + (unboxed<bool>(received->userInfo()["animated"]) ? "! " : " ");
  }
  OPERATION("record:", record)
  std::string text;
};
IMPLEMENT(ToolbarRecorder)

TEST_F(ControllerStyles, ReportEachChangeOfAToolbarOnce) {
  auto navigation = make<UINavigationController>(make<UIViewController>());
  auto recorder = make<ToolbarRecorder>();
  for (auto name : {UINavigationControllerWillDisplayToolbar, UINavigationControllerWillHideToolbar})
    NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(recorder, "record:", name, navigation);
  // Changes the toolbar by the plain setter, the animated one and key-value coding; each way has
  // to post exactly one notification.
  navigation->setToolbarHidden(false);
  navigation->setToolbarHiddenAnimated(true, true);
  navigation->setValueForKey(box(false), "toolbarHidden");
  EXPECT_EQ(recorder->text, "DisplayToolbar HideToolbar! DisplayToolbar ");
}

TEST_F(ControllerStyles, SetTheBackgroundsOfBars) {
  auto image = make<UIImage>();
  auto style = make<NSMutableDictionary>();
  style->setObjectForKey(image, "backgroundImage");
  auto bar = make<UINavigationBar>(CGRect{{0, 0}, {320, 44}});
  auto applied = make<NSMutableSet>();
  EXPECT_TRUE(applyStyleToViewAppliedStackDelegate(bar->isa(), style, bar, applied, nullptr));
  // The first call has put the bar into `applied`, so the second does nothing and returns false.
  // The toolbar below shares the set but is another view, so it is styled.
  EXPECT_FALSE(applyStyleToViewAppliedStackDelegate(bar->isa(), style, bar, applied, nullptr));
  EXPECT_EQ(bar->backgroundImageForBarPositionBarMetrics(UIBarPositionTop, UIBarMetricsDefault), image);
  // The style names no shadow, yet the bar gets one as wide as itself and one point high.
  EXPECT_EQ(bar->shadowImage()->size(), (CGSize{320, 1}));
  auto toolbar = make<UIToolbar>();
  EXPECT_TRUE(applyStyleToViewAppliedStackDelegate(toolbar->isa(), style, toolbar, applied, nullptr));
  EXPECT_EQ(toolbar->backgroundImageForToolbarPositionBarMetrics(UIBarPositionAny, UIBarMetricsDefault), image);
  EXPECT_FALSE(gradientView(toolbar));
}

// Runs in a separate process, because the system version is only read once.
TEST(BarsOfOldSystemsDeathTest, AreStyledLikeOtherViews) {
  // This mode runs the test binary afresh for the child. A plain fork would inherit a system
  // version that earlier tests have already caused to be read.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto isCorrect = [] {
    DeviceProfile::current().systemVersion = "4.1";
    TreeFolder folder;
    auto manager = make<QWStyleManager>();
    manager->loadContentOfFile(folder.write(
        "a.style",
        "{'UIView':{'cornerSize':3,'UINavigationItem':{'prompt':'kAll'},'UIBarButtonItem':{'title':'kA'}}}"));
    auto bar = make<UINavigationBar>(CGRect{{0, 0}, {320, 44}});
    auto item = make<UINavigationItem>("x");
    bar->setItems(arrayOf(item));
    applyStyle(bar, manager->tree());
    auto above = make<UIView>();
    // Although inserted at index 0, the view must end up at index 1, because the style view has to
    // stay behind all other subviews of the bar.
    bar->insertSubviewAtIndex(above, 0);
    bool isBarCorrect = is<QWStyleView>(bar->subviews()[0]) && bar->subviews()[1] == above && item->prompt();

    auto toolbar = make<UIToolbar>();
    auto button = make<UIBarButtonItem>("x", UIBarButtonItemStylePlain, nullptr, Selector());
    toolbar->setItems(arrayOf(button));
    applyStyle(toolbar, manager->tree());
    return isBarCorrect && gradientView(toolbar) && button->customView()->superview() == toolbar;
  };
  // `isCorrect` runs in the child, where `_exit` ends the process without destructors of static
  // objects. Its verdict becomes the exit code, with 0 for correct.
  EXPECT_EXIT(_exit(isCorrect() ? 0 : 1), testing::ExitedWithCode(0), "");
}

class ButtonTarget : public NSObject {
  OBJECT(ButtonTarget, NSObject)
  void press(const Object& by) { sender = by; }
  OPERATION("press:", press)
  Object sender;
};
IMPLEMENT(ButtonTarget)

TEST_F(ControllerStyles, ConvertBarButtonItemsToButtons) {
  loadDefaultSheet(
      "{'UIBarButtonItem':{'title':'kSave','defaultTextColor':'0xFF0000','fontSize':20,"
      "'contentEdgeInsets':'0 30 0 30'}}");
  auto target = make<ButtonTarget>();
  auto item = make<UIBarButtonItem>("x", UIBarButtonItemStylePlain, target, "press:");
  auto space = make<UIBarButtonItem>(UIBarButtonSystemItemFlexibleSpace, nullptr, Selector());
  auto done = make<UIBarButtonItem>(UIBarButtonSystemItemDone, nullptr, Selector());
  auto toolbar = make<UIToolbar>();
  toolbar->setItems(arrayOf(space, item, done));
  applyStyle(toolbar, QWStyleManager::defaultManager()->tree());
  // The sheet leaves system items alone: the space gets no custom view, and the other keeps `Done`
  // instead of `kSave`.
  EXPECT_FALSE(space->customView());
  EXPECT_EQ(UINavigationButton::buttonFor(done)->titleForState(UIControlStateNormal)->utf8(), "Done");
  auto button = as<QWBarButtonItemButton>(item->customView());
  ASSERT_TRUE(button);
  EXPECT_TRUE(is<QWLocalizedString>(item->title()));
  EXPECT_EQ(button->titleForState(UIControlStateNormal)->utf8(), "kSave");
  EXPECT_TRUE(equal(button->titleColorForState(UIControlStateNormal), UIColor::redColor()));

  auto width = button->bounds().size.width;
  EXPECT_EQ(width, button->sizeThatFits({}).width);
  item->setTitle("a far longer title");
  EXPECT_GT(button->bounds().size.width, width);
  width = button->bounds().size.width;
  // A longer title widens the button, but a shorter one does not shrink it again. Disabling the
  // item disables its button too.
  item->setTitle("s");
  item->setEnabled(false);
  EXPECT_EQ(button->bounds().size.width, width);
  EXPECT_FALSE(button->enabled());

  button->sendActionsForControlEvents(UIControlEventTouchUpInside);
  EXPECT_EQ(target->sender, button);
  target->sender = nullptr;
  // The toolbar and the test give up the item, while `button` lives on. A press must then cope
  // without it, and `barButtonItem` has to be null, so the button may not own its item.
  toolbar->setItems(nullptr);
  item = nullptr;
  button->sendActionsForControlEvents(UIControlEventTouchUpInside);
  EXPECT_FALSE(button->barButtonItem());
}

}  // namespace
