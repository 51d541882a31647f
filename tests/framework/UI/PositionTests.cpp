#include <algorithm>
#include <cmath>

#include "framework/Classes/UI/Public/Views/UIView+Bounce.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "tests/Finger.h"

namespace {

class Positions : public testing::Test, protected Screen {
 protected:
  Ref<UIView> view = [&] {
    auto made = make<UIView>(CGRectMake(10, 20, 30, 40));
    window->addSubview(made);
    return made;
  }();
};

TEST_F(Positions, ChangeOnePartOfTheFrame) {
  setX(*view, 1);
  setY(*view, 2);
  setWidth(*view, 3);
  setHeight(*view, 4);
  EXPECT_EQ(view->frame(), CGRectMake(1, 2, 3, 4));
  view->setTransform(CGAffineTransformMakeRotation(M_PI / 2));
  EXPECT_EQ(width(*view), 3) << "as in its own space";
  EXPECT_TRUE(hasSuperviewWithClass(*view, UIWindow::theClass()));
}

TEST_F(Positions, SwingAroundTheTarget) {
  auto from = view->frame(), to = CGRectMake(110, 20, 30, 40);
  CGFloat farthest = 0;
  bool ended = false;
  auto swing = animateWithBounce(
      view, {.from = from, .to = to, .duration = 1},
      [&](CGRect frame) { farthest = std::max(farthest, frame.origin.x); }, [&](bool) { ended = true; });
  clock.step(0.5);
  EXPECT_FALSE(ended);
  clock.step(0.6);
  EXPECT_TRUE(ended);
  EXPECT_GT(farthest, 120);
  EXPECT_NEAR(view->frame().origin.x, 110, 0.1);

  swing->stop();  // too late
  animateWithBounce(view, {.from = to, .to = from, .duration = 1});
  clock.step(1.1);
  EXPECT_NEAR(view->frame().origin.x, 10, 0.1) << "others still swing";
}

TEST_F(Positions, AreTakenAtOnceWhereNothingCanSwing) {
  auto here = view->frame(), larger = CGRectMake(10, 20, 60, 80), away = CGRectMake(50, 60, 30, 40);
  auto alone = make<UIView>(here);
  const struct {
    Ref<UIView> view;
    Bounce bounce;
  } cases[] = {
      {view, {here, larger, 1}}, {view, {here, away, 0}}, {view, {here, away, 1, 10, 1}}, {alone, {here, away, 1}}};
  for (auto& [moved, bounce] : cases) {
    int told = 0;
    bool ended = false;
    animateWithBounce(
        moved, bounce, [&](CGRect) { ++told; }, [&](bool) { ended = true; });
    EXPECT_EQ(moved->frame(), bounce.to);
    EXPECT_FALSE(ended) << "later than the call";
    clock.step();
    EXPECT_TRUE(ended);
    EXPECT_EQ(told, 1);
  }
}

}  // namespace
