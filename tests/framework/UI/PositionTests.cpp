#include <algorithm>
#include <cmath>

#include "framework/Classes/UI/Public/Views/UIView+Bounce.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "tests/Finger.h"

namespace {

class Positions : public testing::Test, protected Screen {
 protected:
  Ref<UIView> view = [&] {
    auto newView = make<UIView>(CGRectMake(10, 20, 30, 40));
    window->addSubview(newView);
    return newView;
  }();
};

TEST_F(Positions, CanBeChangedSeparately) {
  setX(*view, 1);
  setY(*view, 2);
  setWidth(*view, 3);
  setHeight(*view, 4);
  EXPECT_EQ(view->frame(), CGRectMake(1, 2, 3, 4));
  view->setTransform(CGAffineTransformMakeRotation(M_PI / 2));
  EXPECT_EQ(width(*view), 3) << "the width refers to the view's own coordinates";
  EXPECT_TRUE(hasSuperviewWithClass(*view, UIWindow::theClass()));
}

TEST_F(Positions, BounceAroundTheTarget) {
  auto from = view->frame(), to = CGRectMake(110, 20, 30, 40);
  CGFloat farthest = 0;
  bool isComplete = false;
  auto animation = animateWithBounce(
      view, {.from = from, .to = to, .duration = 1},
      [&](CGRect frame) { farthest = std::max(farthest, frame.origin.x); }, [&](bool) { isComplete = true; });
  clock.step(0.5);
  EXPECT_FALSE(isComplete);
  clock.step(0.6);
  EXPECT_TRUE(isComplete);
  EXPECT_GT(farthest, 120);
  EXPECT_NEAR(view->frame().origin.x, 110, 0.1);

  animation->stop();  // has no effect any more
  animateWithBounce(view, {.from = to, .to = from, .duration = 1});
  clock.step(1.1);
  EXPECT_NEAR(view->frame().origin.x, 10, 0.1) << "stopping a finished animation doesn't affect the next one";
}

TEST_F(Positions, AreSetAtOnceIfNothingCanBounce) {
  auto start = view->frame(), larger = CGRectMake(10, 20, 60, 80), target = CGRectMake(50, 60, 30, 40);
  auto withoutSuperview = make<UIView>(start);
  const struct {
    Ref<UIView> view;
    Bounce bounce;
  } cases[] = {{view, {start, larger, 1}},
               {view, {start, target, 0}},
               {view, {start, target, 1, 10, 1}},
               {withoutSuperview, {start, target, 1}}};
  for (auto& [movedView, bounce] : cases) {
    int updates = 0;
    bool isComplete = false;
    animateWithBounce(
        movedView, bounce, [&](CGRect) { ++updates; }, [&](bool) { isComplete = true; });
    EXPECT_EQ(movedView->frame(), bounce.to);
    EXPECT_FALSE(isComplete) << "the completion isn't called immediately";
    clock.step();
    EXPECT_TRUE(isComplete);
    EXPECT_EQ(updates, 1);
  }
}

}  // namespace
