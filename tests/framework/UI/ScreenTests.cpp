#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/Controllers/QWBarSide.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "framework/Classes/UI/Public/Controllers/UIViewController+QWHierarchy.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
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
  void observerNavigationChanges(bool done) override { navigationChanges += done ? "]" : "["; }
  std::string navigationChanges;
};
IMPLEMENT(BarScreen)

class ForgetfulScreen : public QWViewController {
  OBJECT(ForgetfulScreen, QWViewController)
  void viewDidLoad() override {}
};
IMPLEMENT(ForgetfulScreen)

// Screens that are created without arguments, and call an initializer that needs some.
class RecentFilms : public QWTableCollectionViewController {
  OBJECT(RecentFilms, QWTableCollectionViewController)
  void init() override { super::init(make<QWArrayCollection>(), QWCollectionCellControllerFactory::factory()); }
  void postInit() override {
    super::postInit();
    ++postInits;
  }
  int postInits = 0;
};
IMPLEMENT(RecentFilms)
class FilterForm : public QWFormTableViewController {
  OBJECT(FilterForm, QWFormTableViewController)
  void init() override { super::init(arrayOf(QWFormSection::section())); }
};
IMPLEMENT(FilterForm)
class FilmNavigation : public UINavigationController {
  OBJECT(FilmNavigation, UINavigationController)
  void init() override { super::init(make<RecentFilms>()); }
};
IMPLEMENT(FilmNavigation)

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
  void loadSheet(const std::string& barStyle, const std::string& more = "") {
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
std::string titlesOf(const Array& items) {
  std::string text;
  if (items)
    for (auto& object : items) {
      auto item = as<UIBarButtonItem>(object);
      text += (text.empty() ? "" : " ") + (item->width() == -9 ? "_" : item->title()->utf8());
    }
  return text;
}
std::string leftTitles(const Ref<UIViewController>& screen) {
  return titlesOf(screen->navigationItem()->leftBarButtonItems());
}
std::string rightTitles(const Ref<UIViewController>& screen) {
  return titlesOf(screen->navigationItem()->rightBarButtonItems());
}
Ref<UILabel> titleOf(const Ref<UIViewController>& screen) { return as<UILabel>(screen->navigationItem()->titleView()); }

TEST(ScreensWithoutArguments, CanCallAnInitializerWithArguments) {
  auto films = as<RecentFilms>(make<FilmNavigation>()->topViewController());
  ASSERT_TRUE(films);
  EXPECT_TRUE(films->objectController());
  EXPECT_EQ(films->postInits, 1);
  EXPECT_EQ(make<FilterForm>()->sections()->count(), 1u);
}

// ---- appearing and disappearing

TEST_F(BaseScreens, ReportEachStepInOrder) {
  std::string steps;
  auto record = [&](const char* step) {
    return [&steps, step](const Ref<QWViewController>& screen, bool animated) {
      steps +=
          format("%s%d%s%s ", step, int(screen->state()), screen->isViewDisplayed() ? "+" : "", animated ? "!" : "")
              ->utf8();
      if (*step == 'a') steps += titleOf(screen) ? "styled " : "";
    };
  };
  loadSheet("'leftBarButtonItem':{}");
  second->setViewDidLoadBlock([&](auto& screen) { steps += format("load%d ", int(screen->state()))->utf8(); });
  second->setViewWillAppearBlock(record("a"));
  second->setViewWillAppearEndBlock(record("aa"));
  second->setViewDidAppearBlock(record("here"));
  second->setViewWillDisappearBlock(record("leaves"));
  second->setViewDidDisappearBlock(record("gone"));
  second->setDeallocBlock([&](auto& screen) { steps += screen->title()->utf8(); });
  EXPECT_EQ(second->state(), QWViewControllerStateNone);
  show();
  push();
  EXPECT_EQ(steps, "load64 a2+! aa2+! styled here4+! ");
  steps = "";
  navigation->popViewControllerAnimated(true);
  settle();
  EXPECT_EQ(steps, "leaves8! gone16! ");
  steps = "";
  second = nullptr;
  EXPECT_EQ(steps, "Second");

  Log log;
  navigation->pushViewControllerAnimated(make<ForgetfulScreen>(), true);
  EXPECT_TRUE(log.has("ForgetfulScreen's viewDidLoad doesn't call the one of its base class"));
}

TEST_F(BaseScreens, RotateToTheSupportedOrientations) {
  struct {
    uint64_t supported;
    bool portrait, upsideDown, leftTitles;
  } cases[] = {{QWInterfaceOrientationAll, true, true, true},
               {QWInterfaceOrientationLandscape, false, false, true},
               {QWInterfaceOrientationPortrait, true, true, false},
               {8, false, false, true}};
  for (auto& c : cases) {
    first->setSupportedInterfaceOrientations(c.supported);
    EXPECT_EQ(first->shouldAutorotateToInterfaceOrientation(UIInterfaceOrientationPortrait), c.portrait);
    EXPECT_EQ(first->shouldAutorotateToInterfaceOrientation(UIInterfaceOrientationPortraitUpsideDown), c.upsideDown);
    EXPECT_EQ(first->shouldAutorotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft), c.leftTitles);
  }
  auto loadSheet = "{'BarScreen':{'supportedInterfaceOrientations':'QWInterfaceOrientationLandscape'}}";
  QWStyleManager::defaultManager()->loadContentOfFile(folder.write("sideways.style", loadSheet));
  show();
  EXPECT_EQ(first->supportedInterfaceOrientations(), QWInterfaceOrientationLandscape);
}

TEST_F(BaseScreens, ReportEditingOnce) {
  std::string changes;
  first->setEditingBlock([&](bool editing) { changes += editing ? "on " : "off "; });
  first->setEditing(true);
  first->setEditingAnimated(false, true);
  EXPECT_EQ(changes, "on off ");
}

// ---- bars

TEST_F(BaseScreens, KeepAllButtonsOfASideAndStyleEach) {
  loadSheet("'rightBarButtonItem':{'defaultTextColor':'0xFF0000'}");
  first->navigationItem()->setRightBarButtonItems(arrayOf(button("Share"), button("Save")));
  first->setLeftButton(button("Menu"));
  show();
  EXPECT_EQ(leftTitles(first), "_ Menu");
  EXPECT_EQ(rightTitles(first), "_ Share Save");
  for (auto& item : buttonsOnSide(*first->navigationItem(), QWBarSide::Right)) {
    auto styledButton = as<UIButton>(as<UIBarButtonItem>(item)->customView());
    ASSERT_TRUE(styledButton);
    EXPECT_TRUE(equal(styledButton->titleColorForState(UIControlStateNormal), UIColor::redColor()));
    EXPECT_TRUE(styledButton->isDescendantOfView(navigation->navigationBar()));
  }
  first->viewWillAppear(false);
  first->applyStyleForRightBarButtonItem();
  EXPECT_EQ(rightTitles(first), "_ Share Save") << "styling it again adds no further space";
  first->setRightButton(button("Edit"));
  EXPECT_EQ(rightTitles(first), "_ Edit");
  first->setRightButton(nullptr);
  EXPECT_EQ(rightTitles(first), "_");
  EXPECT_FALSE(buttonOnSide(*first->navigationItem(), QWBarSide::Right));
  EXPECT_EQ(first->navigationChanges.back(), ']');
}

TEST_F(BaseScreens, ShowTheLatestSingleButton) {
  loadSheet("'rightBarButtonItem':{'defaultTextColor':'0xFF0000'}");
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

TEST_F(BaseScreens, RestoreTheirOwnButtonsWhenTheyAppear) {
  loadSheet("'rightBarButtonItem':{'defaultTextColor':'0xFF0000'}");
  first->setRightButton(button("Share"));
  show();
  for (auto& others : {arrayOf(button("Stop")), arrayOf(button("Stop"), button("Pause"))}) {
    first->navigationItem()->setRightBarButtonItems(others);
    settle();
    EXPECT_TRUE(Finger::canReach("Stop") && !Finger::canReach("Share"));
    push();
    navigation->popViewControllerAnimated(true);
    settle();
    EXPECT_EQ(rightTitles(first), "_ Share");
  }
}

TEST_F(BaseScreens, AcceptAPressWhileTheBarChanges) {
  int pressed = 0;
  loadSheet("'rightBarButtonItem':{'defaultTextColor':'0xFF0000'}");
  auto play = barButtonItemWithTitleStyleBlock("Play", UIBarButtonItemStylePlain, [&] { ++pressed; });
  first->navigationItem()->setRightBarButtonItems(arrayOf(play, button("Save")));
  show();
  auto buttonView = play->customView();
  screen.finger.down(buttonView->convertPointToView({5, 5}, nullptr));
  first->setLeftButton(button("Menu"));
  screen.clock.step();
  screen.finger.up();
  EXPECT_EQ(pressed, 1);
}

TEST_F(BaseScreens, UseTheBackButtonOfTheStyleSheet) {
  loadSheet("'backBarButtonItem':{'defaultTextColor':'0xFF0000'}");
  show();
  EXPECT_EQ(leftTitles(first), "") << "the first screen has no back button";
  push();
  EXPECT_EQ(leftTitles(second), "_ First");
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
  EXPECT_EQ(leftTitles(second), "");
  EXPECT_FALSE(second->navigationItem()->backBarButtonItem());
}

TEST_F(BaseScreens, CanBeSwipedBackWithTheirOwnLeftButton) {
  show();
  second->setLeftButton(button("Menu"));
  push();
  screen.finger.drag({5, 200}, {300, 210});
  settle();
  EXPECT_EQ(navigation->topViewController(), first);
}

TEST_F(BaseScreens, KeepTheStandardBackButtonWithoutTheirOwn) {
  show();
  second->setLeftButton(button("Menu"));
  second->setLeftButton(nullptr);
  push();
  EXPECT_EQ(leftTitles(second), "_");
  screen.tapButton("First");
  settle();
  EXPECT_EQ(navigation->topViewController(), first);
}

TEST_F(BaseScreens, UpdateTheirTitle) {
  loadSheet("'titleView':{'textColor':'0xFF0000'}");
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

TEST_F(BaseScreens, MeasureTheirTitleViewWheneverTheyAppear) {
  loadSheet("'barStyle':'UIBarStyleBlack'");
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

TEST_F(BaseScreens, ShowReadableTitles) {
  struct {
    const char* bar;
    Ref<UIColor> title;
  } cases[] = {{"", UIColor::blackColor()},
               {"'barStyle':'UIBarStyleBlack'", UIColor::whiteColor()},
               {"'barTintColor':'0x0000FF'", UIColor::whiteColor()},
               {"'titleColor':'0xFF0000'", UIColor::redColor()}};
  for (auto& c : cases) {
    loadSheet(c.bar);
    setStyleManager(first, nullptr);
    show();
    EXPECT_TRUE(equal(titleOf(first)->textColor(), c.title)) << c.bar;
  }
}

TEST_F(BaseScreens, ApplyANewStyleSheetToToolbars) {
  loadSheet("", ",'toolbar':{'UIBarButtonItem':{'defaultTextColor':'0xFF0000'}}");
  auto item = button("One");
  first->setToolbarItems(arrayOf(item));
  show();
  navigation->setToolbarHidden(false);
  auto color = [&] { return as<UIButton>(item->customView())->titleColorForState(UIControlStateNormal); };
  EXPECT_TRUE(equal(color(), UIColor::redColor()));
  loadSheet("", ",'toolbar':{'UIBarButtonItem':{'defaultTextColor':'0x00FF00'}}");
  first->reapplyStylesheet();
  EXPECT_TRUE(equal(color(), UIColor::greenColor()));
}

TEST_F(BaseScreens, ExtendTheirBackgroundBelowTheToolbar) {
  loadSheet("", "},'view':{'backgroundGradientColors':['0xFF0000','0x00FF00']");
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

TEST_F(BaseScreens, KnowTheAreasThatBarsCover) {
  show();
  EXPECT_EQ(second->navigationControllerTransparencyInsets(), UIEdgeInsets()) << "the second screen isn't in a window";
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

TEST_F(BaseScreens, ReturnThePropertiesOfTheirContainer) {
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

// Views from a style sheet are created again when the language changes.
TEST_F(BaseScreens, KeepTypedTextWhenTheLanguageChanges) {
  auto text = "{'BarScreen':{'view':{'layout':[{'UITextField':'first'},{'UITextField':'last'}]}}}";
  QWStyleManager::defaultManager()->loadContentOfFile(folder.write("Form.style", text));
  show();
  auto field = [&](const char* name) { return as<UITextField>(viewWithName(first->view(), name)); };
  auto previousField = field("last");
  ASSERT_TRUE(previousField);
  field("first")->setText("Ada");
  previousField->becomeFirstResponder();
  screen.type("Love");
  auto manager = QWLocalizationManager::sharedManager();
  manager->setLanguage("fr");
  EXPECT_TRUE(screen.clock.await([&] { return field("last") != previousField; }));
  screen.type("lace");
  EXPECT_TRUE(equal(field("first")->text(), "Ada"));
  EXPECT_TRUE(equal(field("last")->text(), "Lovelace"));
  manager->resetToSystemDefaultLanguage();
  screen.clock.step(3);
}

}  // namespace
