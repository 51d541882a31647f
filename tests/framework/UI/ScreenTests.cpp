#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/Controllers/QWBarSide.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "framework/Classes/UI/Public/Controllers/UIViewController+QWHierarchy.h"
#include "framework/Classes/UI/Public/Views/UIBarButtonItem+BlockBasedInterface.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controllers/UITabBarController.h"
#include "platform/UIKit/Controls/UIPageControl.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/Log.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

class BarScreen : public QWViewController {
  OBJECT(BarScreen, QWViewController)
  void observerNavigationChanges(bool done) override { heard += done ? "]" : "["; }
  std::string heard;
};
IMPLEMENT(BarScreen)

class ForgetfulScreen : public QWViewController {
  OBJECT(ForgetfulScreen, QWViewController)
  void viewDidLoad() override {}
};
IMPLEMENT(ForgetfulScreen)

Ref<BarScreen> screenWithTitle(const char* title) {
  auto screen = make<BarScreen>();
  screen->setTitle(title);
  return screen;
}
Ref<UIBarButtonItem> button(const char* title) {
  return make<UIBarButtonItem>(title, UIBarButtonItemStylePlain, nullptr, Selector());
}

// Two screens in a navigation controller, and a style sheet with items for their bars.
class BaseScreens : public testing::Test {
 protected:
  ~BaseScreens() override {
    screen.window->setHidden(true);
    QWStyleManager::defaultManager()->setTree(nullptr);
  }
  void sheet(const std::string& barStyle, const std::string& more = "") {
    static int sheets = 0;
    auto text = "{'BarScreen':{'navigationController':{'navigationBar':{" + barStyle + "}" + more + "}}}";
    QWStyleManager::defaultManager()->setTree(nullptr);
    QWStyleManager::defaultManager()->loadContentOfFile(folder.write(format("%d.style", ++sheets), text));
  }
  void show() {
    navigation = make<UINavigationController>(Ref<UIViewController>(first));
    screen.window->setRootViewController(navigation);
    settle();
  }
  void push() {
    navigation->pushViewControllerAnimated(second, true);
    settle();
  }
  void settle() {
    for (int i = 0; i < 3; ++i) screen.clock.step(0.5);
  }

  TreeFolder folder;
  Screen screen;
  Ref<BarScreen> first = screenWithTitle("First"), second = screenWithTitle("Second");
  Ref<UINavigationController> navigation;
};

// Returns the titles of bar items, with "_" for a space: "_ Share Save".
std::string listed(const Array& items) {
  std::string text;
  if (items)
    for (auto& object : items) {
      auto item = as<UIBarButtonItem>(object);
      text += (text.empty() ? "" : " ") + (item->width() == -9 ? "_" : item->title()->utf8());
    }
  return text;
}
std::string left(const Ref<UIViewController>& screen) { return listed(screen->navigationItem()->leftBarButtonItems()); }
std::string right(const Ref<UIViewController>& screen) {
  return listed(screen->navigationItem()->rightBarButtonItems());
}
Ref<UILabel> titleOf(const Ref<UIViewController>& screen) { return as<UILabel>(screen->navigationItem()->titleView()); }

// ---- appearing and disappearing

TEST_F(BaseScreens, TellOfEachStepInOrder) {
  std::string heard;
  auto hear = [&](const char* step) {
    return [&heard, step](const Ref<QWViewController>& screen, bool animated) {
      heard +=
          format("%s%d%s%s ", step, int(screen->state()), screen->isViewDisplayed() ? "+" : "", animated ? "!" : "")
              ->utf8();
      if (*step == 'a') heard += titleOf(screen) ? "styled " : "";
    };
  };
  sheet("'leftBarButtonItem':{}");
  second->setViewDidLoadBlock([&](auto& screen) { heard += format("load%d ", int(screen->state()))->utf8(); });
  second->setViewWillAppearBlock(hear("a"));
  second->setViewWillAppearEndBlock(hear("aa"));
  second->setViewDidAppearBlock(hear("here"));
  second->setViewWillDisappearBlock(hear("leaves"));
  second->setViewDidDisappearBlock(hear("gone"));
  second->setDeallocBlock([&](auto& screen) { heard += screen->title()->utf8(); });
  EXPECT_EQ(second->state(), QWViewControllerStateNone);
  show();
  push();
  EXPECT_EQ(heard, "load64 a2+! aa2+! styled here4+! ");
  heard = "";
  navigation->popViewControllerAnimated(true);
  settle();
  EXPECT_EQ(heard, "leaves8! gone16! ");
  heard = "";
  second = nullptr;
  EXPECT_EQ(heard, "Second");

  Log log;
  navigation->pushViewControllerAnimated(make<ForgetfulScreen>(), true);
  EXPECT_TRUE(log.has("ForgetfulScreen's viewDidLoad doesn't call the one of its base class"));
}

TEST_F(BaseScreens, TurnAsTheySay) {
  struct {
    uint64_t supported;
    bool portrait, upsideDown, left;
  } cases[] = {{QWInterfaceOrientationAll, true, true, true},
               {QWInterfaceOrientationLandscape, false, false, true},
               {QWInterfaceOrientationPortrait, true, true, false},
               {8, false, false, true}};
  for (auto& c : cases) {
    first->setSupportedInterfaceOrientations(c.supported);
    EXPECT_EQ(first->shouldAutorotateToInterfaceOrientation(UIInterfaceOrientationPortrait), c.portrait);
    EXPECT_EQ(first->shouldAutorotateToInterfaceOrientation(UIInterfaceOrientationPortraitUpsideDown), c.upsideDown);
    EXPECT_EQ(first->shouldAutorotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft), c.left);
  }
  auto sheet = "{'BarScreen':{'supportedInterfaceOrientations':'QWInterfaceOrientationLandscape'}}";
  QWStyleManager::defaultManager()->loadContentOfFile(folder.write("sideways.style", sheet));
  show();
  EXPECT_EQ(first->supportedInterfaceOrientations(), QWInterfaceOrientationLandscape);
}

TEST_F(BaseScreens, TellOnceOfEditing) {
  std::string heard;
  first->setEditingBlock([&](bool editing) { heard += editing ? "on " : "off "; });
  first->setEditing(true);
  first->setEditingAnimated(false, true);
  EXPECT_EQ(heard, "on off ");
}

// ---- bars

TEST_F(BaseScreens, KeepAllButtonsOfASideAndStyleEach) {
  sheet("'rightBarButtonItem':{'defaultTextColor':'0xFF0000'}");
  first->navigationItem()->setRightBarButtonItems(arrayOf(button("Share"), button("Save")));
  first->setLeftButton(button("Menu"));
  show();
  EXPECT_EQ(left(first), "_ Menu");
  EXPECT_EQ(right(first), "_ Share Save");
  for (auto& item : buttonsOnSide(*first->navigationItem(), QWBarSide::Right)) {
    auto shown = as<UIButton>(as<UIBarButtonItem>(item)->customView());
    ASSERT_TRUE(shown);
    EXPECT_TRUE(equal(shown->titleColorForState(UIControlStateNormal), UIColor::redColor()));
    EXPECT_TRUE(shown->isDescendantOfView(navigation->navigationBar()));
  }
  first->viewWillAppear(false);
  first->applyStyleForRightBarButtonItem();
  EXPECT_EQ(right(first), "_ Share Save") << "one space, however often it is styled";
  first->setRightButton(button("Edit"));
  EXPECT_EQ(right(first), "_ Edit");
  first->setRightButton(nullptr);
  EXPECT_EQ(right(first), "_");
  EXPECT_FALSE(buttonOnSide(*first->navigationItem(), QWBarSide::Right));
  EXPECT_EQ(first->heard.back(), ']');
}

TEST_F(BaseScreens, ShowTheSingleButtonThatWasWrittenLast) {
  sheet("'rightBarButtonItem':{'defaultTextColor':'0xFF0000'}");
  auto item = first->navigationItem();
  item->setRightBarButtonItem(button("Edit"));
  show();
  item->setRightBarButtonItem(button("Done"));
  settle();
  EXPECT_TRUE(Finger::canReach("Done") && !Finger::canReach("Edit"));
  item->setRightBarButtonItem(nullptr);
  settle();
  EXPECT_FALSE(Finger::canReach("Done") || Finger::canReach("Edit"));
  first->setRightButton(nullptr);
  item->setRightBarButtonItem(button("Share"));
  settle();
  EXPECT_TRUE(Finger::canReach("Share"));
}

TEST_F(BaseScreens, BringTheirOwnButtonsAlong) {
  sheet("'rightBarButtonItem':{'defaultTextColor':'0xFF0000'}");
  first->setRightButton(button("Share"));
  show();
  for (auto& others : {arrayOf(button("Stop")), arrayOf(button("Stop"), button("Pause"))}) {
    first->navigationItem()->setRightBarButtonItems(others);
    settle();
    EXPECT_TRUE(Finger::canReach("Stop") && !Finger::canReach("Share"));
    push();
    navigation->popViewControllerAnimated(true);
    settle();
    EXPECT_EQ(right(first), "_ Share");
  }
}

TEST_F(BaseScreens, HearAButtonWhoseBarChangesUnderTheFinger) {
  int pressed = 0;
  sheet("'rightBarButtonItem':{'defaultTextColor':'0xFF0000'}");
  auto play = barButtonItemWithTitleStyleBlock("Play", UIBarButtonItemStylePlain, [&] { ++pressed; });
  first->navigationItem()->setRightBarButtonItems(arrayOf(play, button("Save")));
  show();
  auto shown = play->customView();
  screen.finger.down(shown->convertPointToView({5, 5}, nullptr));
  first->setLeftButton(button("Menu"));
  screen.clock.step();
  screen.finger.up();
  EXPECT_EQ(pressed, 1);
}

TEST_F(BaseScreens, LeadBackByAButtonOfTheSheet) {
  sheet("'backBarButtonItem':{'defaultTextColor':'0xFF0000'}");
  show();
  EXPECT_EQ(left(first), "") << "nothing to go back to";
  push();
  EXPECT_EQ(left(second), "_ First");
  EXPECT_EQ(second->navigationItem()->backBarButtonItem()->style(), UIBarButtonItemStyleBordered);
  navigation->pushViewControllerAnimated(make<UIViewController>(), true);
  settle();
  screen.tapButton("Second");  // the platform's own back button
  settle();
  screen.tapButton("First");
  settle();
  EXPECT_EQ(navigation->topViewController(), first);

  second->navigationItem()->setHidesBackButton(true);
  push();
  EXPECT_EQ(left(second), "");
  EXPECT_FALSE(second->navigationItem()->backBarButtonItem());
}

TEST_F(BaseScreens, AreLeftByASwipeAlsoWithAButtonOfTheirOwn) {
  show();
  second->setLeftButton(button("Menu"));
  push();
  screen.finger.drag({5, 200}, {300, 210});
  settle();
  EXPECT_EQ(navigation->topViewController(), first);
}

TEST_F(BaseScreens, KeepThePlatformsWayBackWithoutAButton) {
  show();
  second->setLeftButton(button("Menu"));
  second->setLeftButton(nullptr);
  push();
  EXPECT_EQ(left(second), "_");
  screen.tapButton("First");
  settle();
  EXPECT_EQ(navigation->topViewController(), first);
}

TEST_F(BaseScreens, ShowTheirTitleHoweverItChanges) {
  sheet("'titleView':{'textColor':'0xFF0000'}");
  show();
  auto label = titleOf(first);
  EXPECT_EQ(label->text()->utf8(), "First");
  EXPECT_TRUE(equal(label->textColor(), UIColor::redColor()));
  first->setTitle("A far longer title");
  EXPECT_EQ(label->text()->utf8(), "A far longer title");
  EXPECT_EQ(label->bounds().size.width, label->sizeThatFits({}).width);
  push();
  first->setTitle("Changed while it was covered");
  EXPECT_EQ(label->text()->utf8(), "A far longer title");
  navigation->popViewControllerAnimated(true);
  settle();
  EXPECT_EQ(titleOf(first), label);
  EXPECT_EQ(label->text()->utf8(), "Changed while it was covered");
}

TEST_F(BaseScreens, MeasureTheViewInTheTitlesPlaceWheneverTheyCome) {
  sheet("'barStyle':'UIBarStyleBlack'");
  auto dots = make<UIPageControl>();
  first->navigationItem()->setTitleView(dots);
  show();
  dots->setNumberOfPages(5);
  push();
  navigation->popViewControllerAnimated(true);
  settle();
  EXPECT_EQ(dots->bounds().size.width, dots->sizeThatFits({}).width);
  EXPECT_GT(dots->bounds().size.width, 20);
}

TEST_F(BaseScreens, ShowTitlesThatCanBeRead) {
  struct {
    const char* bar;
    Ref<UIColor> title;
  } cases[] = {{"", UIColor::blackColor()},
               {"'barStyle':'UIBarStyleBlack'", UIColor::whiteColor()},
               {"'barTintColor':'0x0000FF'", UIColor::whiteColor()},
               {"'titleColor':'0xFF0000'", UIColor::redColor()}};
  for (auto& c : cases) {
    sheet(c.bar);
    setStyleManager(first, nullptr);
    show();
    EXPECT_TRUE(equal(titleOf(first)->textColor(), c.title)) << c.bar;
  }
}

TEST_F(BaseScreens, GiveToolbarsWhatANewSheetSays) {
  sheet("", ",'toolbar':{'UIBarButtonItem':{'defaultTextColor':'0xFF0000'}}");
  auto item = button("One");
  first->setToolbarItems(arrayOf(item));
  show();
  navigation->setToolbarHidden(false);
  auto color = [&] { return as<UIButton>(item->customView())->titleColorForState(UIControlStateNormal); };
  EXPECT_TRUE(equal(color(), UIColor::redColor()));
  sheet("", ",'toolbar':{'UIBarButtonItem':{'defaultTextColor':'0x00FF00'}}");
  first->reapplyStylesheet();
  EXPECT_TRUE(equal(color(), UIColor::greenColor()));
}

TEST_F(BaseScreens, HaveABackgroundBelowTheToolbar) {
  sheet("", "},'view':{'backgroundGradientColors':['0xFF0000','0x00FF00']");
  show();
  auto background = gradientView(first->view());
  ASSERT_TRUE(background);
  auto size = first->view()->bounds().size;
  EXPECT_EQ(background->frame().size, size);
  navigation->setToolbarHidden(false);
  EXPECT_EQ(background->frame().size, (CGSize{size.width, size.height + 44}));
  navigation->setToolbarHidden(true);
  EXPECT_EQ(background->frame().size, size);
}

TEST_F(BaseScreens, KnowWhatBarsCover) {
  show();
  EXPECT_EQ(second->navigationControllerTransparencyInsets(), UIEdgeInsets()) << "it isn't in a window";
  EXPECT_EQ(first->navigationControllerTransparencyInsets(), (UIEdgeInsets{44, 0, 0, 0}));
  navigation->setToolbarHidden(false);
  settle();
  EXPECT_EQ(first->navigationControllerTransparencyInsets(), (UIEdgeInsets{44, 0, 44, 0}));
  navigation->setNavigationBarHidden(true);
  navigation->toolbar()->setTranslucent(false);
  settle();
  EXPECT_EQ(first->navigationControllerTransparencyInsets(), UIEdgeInsets());
}

// ---- containers

TEST_F(BaseScreens, AnswerLikeTheirContainer) {
  show();
  EXPECT_EQ(topMostRootPresentedViewController(first), navigation);
  auto child = make<QWViewController>();
  EXPECT_FALSE(containerViewController(*child));
  setContainerViewController(*child, first);
  first->view()->addSubview(child->view());
  auto link = containerViewControllerRef(*child);
  EXPECT_EQ(child->parentViewController(), first);
  EXPECT_EQ(child->navigationController(), navigation);
  EXPECT_EQ(topMostRootPresentedViewController(child), navigation);

  setContainerViewController(*child, nullptr);
  EXPECT_FALSE(child->view()->superview());
  EXPECT_FALSE(child->parentViewController());
  {
    auto container = make<UIViewController>();
    setContainerViewController(*child, container);
    EXPECT_EQ(containerViewControllerRef(*child), link);
  }
  EXPECT_FALSE(containerViewController(*child));
}

// Views that a style sheet creates are created again when the language changes.
TEST_F(BaseScreens, KeepWhatIsTypedWhenTheLanguageChanges) {
  auto text = "{'BarScreen':{'view':{'layout':[{'UITextField':'first'},{'UITextField':'last'}]}}}";
  QWStyleManager::defaultManager()->loadContentOfFile(folder.write("Form.style", text));
  show();
  auto field = [&](const char* name) { return as<UITextField>(viewWithName(first->view(), name)); };
  auto former = field("last");
  ASSERT_TRUE(former);
  field("first")->setText("Ada");
  former->becomeFirstResponder();
  screen.type("Love");
  auto manager = QWLocalizationManager::sharedManager();
  manager->setLanguage("fr");
  EXPECT_TRUE(screen.clock.await([&] { return field("last") != former; }));
  screen.type("lace");
  EXPECT_TRUE(equal(field("first")->text(), "Ada"));
  EXPECT_TRUE(equal(field("last")->text(), "Lovelace"));
  manager->resetToSystemDefaultLanguage();
  screen.clock.step(3);
}

}  // namespace
