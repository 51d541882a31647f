#include <cmath>

#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWSegmentedViewController.h"
#include "tests/Log.h"
#include "tests/framework/UI/Containers/Screens.h"

namespace {

class SegmentedScreens : public ContainerTest {
 protected:
  std::string titles() {
    std::string all;
    for (auto& segment : container->segmentedControl()->segments())
      all += as<UIButton>(segment)->titleForState(UIControlStateNormal)->utf8() + " ";
    return all;
  }
  Ref<UIView> control() { return container->segmentedControl(); }

  Ref<QWViewController> a = child("Aa"), b = child(nullptr), c = child("Cc");
  Ref<QWSegmentedViewController> container = make<QWSegmentedViewController>(arrayOf(a, b, c));
};

TEST_F(SegmentedScreens, SelectTheChildAndStayInPlace) {
  show(container);
  EXPECT_EQ(titles(), "Aa No Title Cc ");
  EXPECT_EQ(takeEvents(), "+Aa Aa! ");
  auto bar = container->navigationItem();
  auto first = control();
  EXPECT_EQ(bar->titleView(), first);
  screen.tapButton("Cc");
  screen.finger.tapAgain();
  EXPECT_EQ(takeEvents(), "-Aa +Cc ");
  settle();
  EXPECT_EQ(takeEvents(), "Aa. Cc! ");
  EXPECT_TRUE(bar->titleView() == first && control() == first);
  b->setTitle("Bb");
  EXPECT_EQ(titles(), "Aa Bb Cc ");

  navigation->pushViewControllerAnimated(make<UIViewController>(), true);
  settle();
  takeEvents();
  navigation->popViewControllerAnimated(true);
  settle();
  EXPECT_EQ(takeEvents(), "+Aa Aa! ") << "the first child is selected again";
  EXPECT_EQ(container->segmentedControl()->selectedSegmentIndex(), 0);
}

TEST_F(SegmentedScreens, StayUnchangedWhenASwipeIsCancelled) {
  show(child("Home"));
  navigation->pushViewControllerAnimated(container, true);
  settle();
  screen.tapButton("Cc");
  settle();
  takeEvents();
  cancelSwipe();
  EXPECT_EQ(takeEvents(), "-Cc +Home -Home +Cc Home. Cc! ");
  EXPECT_EQ(container->segmentedControl()->selectedSegmentIndex(), 2);
  EXPECT_TRUE(container->selectedViewController() == c && c->hasAppeared());
}

TEST_F(SegmentedScreens, SupportFourPositions) {
  show(container);
  auto size = container->view()->bounds().size;
  CGFloat height = control()->frame().size.height;
  ASSERT_GT(height, 0);
  container->setSegmentPosition(QWSegmentedViewControllerPositionTop);
  settle();
  EXPECT_NE(container->navigationItem()->titleView(), control());
  EXPECT_EQ(barOf(*container), "Aa:");
  EXPECT_EQ(control()->frame(), CGRectMake(0, 0, size.width, height));
  EXPECT_EQ(container->containerView()->frame(), CGRectMake(0, height, size.width, size.height - height));

  container->setSegmentPosition(QWSegmentedViewControllerPositionBottom);
  screen.tapButton("Cc");
  settle();
  EXPECT_EQ(control()->frame(), CGRectMake(0, size.height - height, size.width, height));
  EXPECT_EQ(container->containerView()->frame(), CGRectMake(0, 0, size.width, size.height - height));

  container->setSegmentPosition(QWSegmentedViewControllerPositionToolbar);
  settle();
  EXPECT_FALSE(navigation->toolbarHidden());
  EXPECT_TRUE(control()->isDescendantOfView(navigation->toolbar()));
  screen.tapButton("Aa");
  settle();
  EXPECT_TRUE(control()->isDescendantOfView(navigation->toolbar())) << "the child's items don't replace the control";
  EXPECT_EQ(container->containerView()->frame().size, container->view()->bounds().size);
  navigation->pushViewControllerAnimated(make<UIViewController>(), true);
  settle();
  EXPECT_TRUE(navigation->toolbarHidden());

  navigation->popViewControllerAnimated(true);
  settle();
  EXPECT_FALSE(navigation->toolbarHidden());
  container->setSegmentPosition(QWSegmentedViewControllerPositionNavigationBar);
  settle();
  EXPECT_TRUE(navigation->toolbarHidden());
  EXPECT_TRUE(control()->isDescendantOfView(navigation->navigationBar()));
}

TEST_F(SegmentedScreens, FitTheirTitlesInEachLanguage) {
  b->setTitle(stringWithLocalizedStrings(dictionaryOf({{"en", "Map"}, {"fr", "Carte des environs"}})));
  container->setSegmentPosition(QWSegmentedViewControllerPositionTop);
  show(container);
  screen.tapButton("Map");
  settle();
  auto manager = QWLocalizationManager::sharedManager();
  manager->setLanguage("fr");
  settle();
  auto segment = container->segmentedControl()->segmentAtIndex(1);
  EXPECT_GE(segment->bounds().size.width, segment->sizeThatFits({}).width);
  EXPECT_TRUE(segment->selected() && container->selectedViewController() == b);
  manager->resetToSystemDefaultLanguage();
  settle();
}

TEST_F(SegmentedScreens, HaveTheHeightThatTheirStyleRequires) {
  QWStyleManager::defaultManager()->loadContentOfFile(
      folder.write("segments.style",
                   "{'QWSegmentedViewController':{'segmentedControl':{'QWSegmentedControlButton':"
                   "{'contentEdgeInsets':'12 16 12 16'}}}}"));
  for (auto position : {QWSegmentedViewControllerPositionTop, QWSegmentedViewControllerPositionBottom}) {
    container->setSegmentPosition(position);
    show(container);
    auto segment = as<UIView>(container->segmentedControl()->segments()->firstObject());
    auto frame = segment->convertRectToView(segment->bounds(), container->view());
    EXPECT_EQ(CGRectIntersection(container->view()->bounds(), frame), frame);
    EXPECT_FALSE(CGRectIntersectsRect(container->containerView()->frame(), frame));
  }
}

TEST_F(SegmentedScreens, FitIntoTheNavigationBar) {
  for (auto& [child, title] : {std::pair{a, "Recommended"}, {b, "Most popular"}, {c, "TV"}}) child->setTitle(title);
  Log log;
  show(child("Films"));
  navigation->pushViewControllerAnimated(container, true);
  settle();
  EXPECT_FALSE(log.has("doesn't settle"));
  auto segments = container->segmentedControl()->segments();
  CGFloat end = 90;  // the right edge of the back button
  for (auto& segment : segments) {
    auto view = as<UIView>(segment);
    auto frame = view->convertRectToView(view->bounds(), nullptr);
    EXPECT_GE(frame.origin.x, end);
    end = CGRectGetMaxX(frame);
  }
  EXPECT_LE(end, 320);
  auto last = as<UIButton>(segments->lastObject());
  EXPECT_EQ(last->bounds().size.width, std::ceil(last->sizeThatFits({}).width))
      << "only the longer segments are narrowed";
  EXPECT_TRUE(equal(last->titleColorForState(UIControlStateNormal), UIColor::blackColor()))
      << "the text must be readable on a white bar";

  screen.window->setFrame(CGRectMake(0, 0, 640, 320));
  settle();
  for (auto& segment : segments)
    EXPECT_EQ(as<UIView>(segment)->bounds().size.width, std::ceil(as<UIView>(segment)->sizeThatFits({}).width));
}

TEST_F(SegmentedScreens, ChangeWithTheList) {
  show(container);
  screen.tapButton("Cc");
  container->setViewControllers(arrayOf(c, a));
  settle();
  EXPECT_EQ(titles(), "Cc Aa ");
  EXPECT_TRUE(c->hasAppeared() && !a->isShown());
  container->setViewControllers(nullptr);
  settle();
  EXPECT_EQ(titles(), "");
  EXPECT_FALSE(c->isShown());
}

// A container that contains this one shows its segmented control as well.
TEST_F(SegmentedScreens, CanBeInAnotherContainer) {
  auto other = child("Other");
  auto outer = make<QWContainerViewController>(arrayOf(container, other));
  show(outer);
  EXPECT_EQ(outer->navigationItem()->titleView(), control());
  screen.tapButton("Cc");
  settle();
  EXPECT_EQ(outer->navigationItem()->titleView(), control());
  EXPECT_EQ(outer->title()->utf8(), "Cc");
  outer->presentViewControllerAtIndexWithTransition(1, 0);
  EXPECT_EQ(barOf(*outer), "Other:");
  outer->presentViewControllerAtIndexWithTransition(0, 0);
  settle();
  EXPECT_EQ(outer->navigationItem()->titleView(), control());
}

}  // namespace
