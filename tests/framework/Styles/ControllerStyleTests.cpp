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
  // `standard` loads a style sheet into the default manager. The destructor removes it again.
  ~ControllerStyles() override { QWStyleManager::defaultManager()->setTree(nullptr); }
  void standard(const std::string& text) {
    QWStyleManager::defaultManager()->loadContentOfFile(folder.write(format("%d.style", ++sheets), text));
  }
  static std::string found(const Ref<UIViewController>& controller) {
    auto style = controllerStyle(controller);
    return style ? json(style) : "";
  }
  TreeFolder folder;
  static inline int sheets = 0;
};

TEST_F(ControllerStyles, ComeFromTheNearestSheet) {
  folder.write("Own.style", "{'UIViewController':{'from':'own'}}");
  auto plain = make<OtherScreen>(), own = make<OtherScreen>();
  auto styled = make<StyledScreen>();
  for (auto& controller : {Ref<UIViewController>(own), Ref<UIViewController>(styled)})
    stylesheetFileName.set(*controller, "Own");
  standard("{'StyledScreen':{'from':'standard'}}");
  EXPECT_EQ(found(styled), "{'from':'standard'}");
  EXPECT_EQ(found(own), "{'from':'own'}");
  EXPECT_EQ(found(plain), "");
  EXPECT_EQ(styleManager(plain), QWStyleManager::defaultManager());

  folder.write("OtherScreen.style", "{'OtherScreen':{'from':'class'}}");
  auto named = make<OtherScreen>();
  EXPECT_EQ(found(named), "{'from':'class'}");
  EXPECT_EQ(stylesheetFileName(*named)->utf8(), "OtherScreen");

  auto pushed = make<StyledScreen>(), inside = make<StyledScreen>();
  QWStyleManager::defaultManager()->setTree(nullptr);
  auto navigation = make<UINavigationController>(Ref<UIViewController>(own));
  navigation->pushViewControllerAnimated(pushed, false);
  setContainerViewController(*inside, own);
  for (auto& controller : {pushed, inside}) EXPECT_EQ(styleManager(controller), styleManager(own));
  EXPECT_EQ(stylesheetFileName(*inside)->utf8(), "Own");
}

TEST_F(ControllerStyles, AreLookedForInWhatLiesAround) {
  standard(
      "{'UIWindow':{},'outer':{'StyledScreen':{'x':1}},'inner':{'StyledScreen':{'x':2}},'before':{'OtherScreen':{'x':3}"
      "}}");
  auto part = [](const char* name) {
    return as<NSMutableDictionary>(QWStyleManager::defaultManager()->dictionaryForKey(name));
  };
  auto outer = make<UIViewController>(), before = make<UIViewController>();
  auto inner = make<QWViewController>();
  auto screen = make<StyledScreen>();
  auto pushed = make<OtherScreen>();
  appliedStyle.set(*outer, part("outer"));
  appliedStyle.set(*before, part("before"));
  setContainerViewController(*inner, outer);
  setContainerViewController(*screen, inner);
  EXPECT_EQ(found(screen), "{'x':1}");
  auto navigation = make<UINavigationController>(before);
  navigation->pushViewControllerAnimated(pushed, false);
  EXPECT_EQ(found(pushed), "{'x':3}");
  EXPECT_EQ(json(applyStyleWithParentStyle(screen, part("inner"))), "{'x':2}");
}

// ---- screens that appear

TEST_F(ControllerStyles, AreAppliedWhenTheScreenComes) {
  standard(
      "{'StyledScreen':{'title':'kTitle','contentSizeForViewInPopover':'300 200','view':{'backgroundColor':'0xFF0000'},"
      "'navigationController':{'navigationBar':{'barTintColor':'0x0000FF'},'toolbar':{'barTintColor':'0x00FF00'}},"
      "'leftBarButtonItem':{'title':'kLeft'}}}");
  auto screen = make<StyledScreen>();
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
    window->setRootViewController(make<StyledScreen>());
    EXPECT_TRUE(log.lines.empty()) << "a screen may stand alone";
    window->setRootViewController(navigation);
  }

  QWStyleManager::defaultManager()->setTree(nullptr);  // another sheet
  standard("{'StyledScreen':{'view':{'backgroundColor':'0x00FF00'}}}");
  screen->viewWillAppear(false);
  EXPECT_TRUE(equal(screen->view()->backgroundColor(), UIColor::redColor()));
  QWStyleManager::defaultManager()->notifyStyleManagerDidReload();
  auto isGreen = [&] { return equal(screen->view()->backgroundColor(), UIColor::greenColor()); };
  for (int i = 0; i < 1000 && !isGreen(); ++i)
    NSRunLoop::currentRunLoop()->runModeBeforeDate(NSDefaultRunLoopMode, NSDate::dateWithTimeIntervalSinceNow(0.01));
  EXPECT_TRUE(isGreen());
  window->setHidden(true);
}

// ---- bars

class ToolbarDiary : public NSObject {
  OBJECT(ToolbarDiary, NSObject)
  void hear(const Object& notification) {
    auto heard = as<NSNotification>(notification);
    text += heard->name()->utf8().substr(26) + (unboxed<bool>(heard->userInfo()["animated"]) ? "! " : " ");
  }
  OPERATION("hear:", hear)
  std::string text;
};
IMPLEMENT(ToolbarDiary)

TEST_F(ControllerStyles, TellOnceOfEachToolbar) {
  auto navigation = make<UINavigationController>(make<UIViewController>());
  auto diary = make<ToolbarDiary>();
  for (auto name : {UINavigationControllerWillDisplayToolbar, UINavigationControllerWillHideToolbar})
    NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(diary, "hear:", name, navigation);
  navigation->setToolbarHidden(false);
  navigation->setToolbarHiddenAnimated(true, true);
  navigation->setValueForKey(box(false), "toolbarHidden");
  EXPECT_EQ(diary->text, "DisplayToolbar HideToolbar! DisplayToolbar ");
}

TEST_F(ControllerStyles, GiveBarsTheirBackgrounds) {
  auto image = make<UIImage>();
  auto style = make<NSMutableDictionary>();
  style->setObjectForKey(image, "backgroundImage");
  auto bar = make<UINavigationBar>(CGRect{{0, 0}, {320, 44}});
  auto applied = make<NSMutableSet>();
  EXPECT_TRUE(applyStyleToViewAppliedStackDelegate(bar->isa(), style, bar, applied, nullptr));
  EXPECT_FALSE(applyStyleToViewAppliedStackDelegate(bar->isa(), style, bar, applied, nullptr));
  EXPECT_EQ(bar->backgroundImageForBarPositionBarMetrics(UIBarPositionTop, UIBarMetricsDefault), image);
  EXPECT_EQ(bar->shadowImage()->size(), (CGSize{320, 1}));
  auto toolbar = make<UIToolbar>();
  EXPECT_TRUE(applyStyleToViewAppliedStackDelegate(toolbar->isa(), style, toolbar, applied, nullptr));
  EXPECT_EQ(toolbar->backgroundImageForToolbarPositionBarMetrics(UIBarPositionAny, UIBarMetricsDefault), image);
  EXPECT_FALSE(gradientView(toolbar));
}

// Runs in a separate process, because the system version is only read once.
TEST(BarsOfOldSystemsDeathTest, AreStyledLikeOtherViews) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto isRight = [] {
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
    bar->insertSubviewAtIndex(above, 0);
    bool isBarRight = is<QWStyleView>(bar->subviews()[0]) && bar->subviews()[1] == above && item->prompt();

    auto toolbar = make<UIToolbar>();
    auto button = make<UIBarButtonItem>("x", UIBarButtonItemStylePlain, nullptr, Selector());
    toolbar->setItems(arrayOf(button));
    applyStyle(toolbar, manager->tree());
    return isBarRight && gradientView(toolbar) && button->customView()->superview() == toolbar;
  };
  EXPECT_EXIT(_exit(isRight() ? 0 : 1), testing::ExitedWithCode(0), "");
}

class Pressed : public NSObject {
  OBJECT(Pressed, NSObject)
  void press(const Object& by) { sender = by; }
  OPERATION("press:", press)
  Object sender;
};
IMPLEMENT(Pressed)

TEST_F(ControllerStyles, TurnItemsIntoButtonsThatFollowThem) {
  standard(
      "{'UIBarButtonItem':{'title':'kSave','defaultTextColor':'0xFF0000','fontSize':20,"
      "'contentEdgeInsets':'0 30 0 30'}}");
  auto target = make<Pressed>();
  auto item = make<UIBarButtonItem>("x", UIBarButtonItemStylePlain, target, "press:");
  auto space = make<UIBarButtonItem>(UIBarButtonSystemItemFlexibleSpace, nullptr, Selector());
  auto done = make<UIBarButtonItem>(UIBarButtonSystemItemDone, nullptr, Selector());
  auto toolbar = make<UIToolbar>();
  toolbar->setItems(arrayOf(space, item, done));
  applyStyle(toolbar, QWStyleManager::defaultManager()->tree());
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
  item->setTitle("s");
  item->setEnabled(false);
  EXPECT_EQ(button->bounds().size.width, width);
  EXPECT_FALSE(button->enabled());

  button->sendActionsForControlEvents(UIControlEventTouchUpInside);
  EXPECT_EQ(target->sender, button);
  target->sender = nullptr;
  toolbar->setItems(nullptr);
  item = nullptr;
  button->sendActionsForControlEvents(UIControlEventTouchUpInside);
  EXPECT_FALSE(button->barButtonItem());
}

}  // namespace
