#include <gtest/gtest.h>

#include "platform/CoreAnimation/CATransition.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "tests/SteppedClock.h"

namespace {

// A container that shows a red view, from which the tests lead to other contents.
class Transitions : public testing::Test {
 protected:
  Transitions() {
    root->setBackgroundColor(UIColor::whiteColor());
    root->addSubview(container);
    add(UIColor::redColor());
    picture.update();
  }
  void add(const Ref<UIColor>& color) {
    auto view = make<UIView>(container->bounds());
    view->setBackgroundColor(color);
    container->addSubview(view);
  }
  // Returns the colours at the middle of the container's edges: left, right, top, bottom.
  std::string sides() {
    picture.update();
    std::string all;
    for (QPoint at : {QPoint(12, 30), QPoint(47, 30), QPoint(30, 12), QPoint(30, 47)}) {
      auto c = picture.pixels().pixelColor(at);
      all += c == Qt::red ? 'r' : c == Qt::blue ? 'b' : c == Qt::white ? '-' : '?';
    }
    return all;
  }

  SteppedClock clock;
  Ref<UIView> root = make<UIView>(CGRectMake(0, 0, 60, 60)), container = make<UIView>(CGRectMake(10, 10, 40, 40));
  ScreenPicture picture{root->layer(), 1};
  std::string endings;
  std::function<void(bool)> recordEnding = [this](bool finished) { endings += finished ? "finished " : "stopped "; };
};

TEST_F(Transitions, OfLayersLeadFromTheOldToTheNewContent) {
  const struct {
    const char *type, *subtype, *halfWay;
  } cases[] = {{kCATransitionPush, kCATransitionFromRight, "rb??"},
               {kCATransitionPush, kCATransitionFromLeft, "br??"},
               {kCATransitionMoveIn, kCATransitionFromBottom, "??rb"},
               {kCATransitionReveal, kCATransitionFromTop, "??br"},
               {kCATransitionFade, nullptr, "????"}};
  for (auto& c : cases) {
    auto transition = make<CATransition>();
    transition->setType(c.type);
    if (c.subtype) transition->setSubtype(c.subtype);
    transition->setDuration(0.4);
    transition->completion = recordEnding;
    container->layer()->addAnimationForKey(transition, kCATransition);
    add(UIColor::blueColor());
    EXPECT_EQ(sides(), "rrrr") << c.type;
    clock.step(0.2);
    auto half = sides();
    for (size_t i = 0; i < 4; ++i) EXPECT_TRUE(c.halfWay[i] == '?' || half[i] == c.halfWay[i]) << c.type << " " << half;
    EXPECT_EQ(endings, "");
    clock.step(0.3);
    EXPECT_EQ(sides(), "bbbb") << c.type;
    EXPECT_EQ(std::exchange(endings, {}), "finished ");
    add(UIColor::redColor());
    sides();
  }
}

TEST_F(Transitions, KeepEqualColoursOpaqueWhileTheyFade) {
  container->layer()->addAnimationForKey(make<CATransition>(), kCATransition);
  add(UIColor::redColor());
  for (int i = 0; i < 5; ++i) {
    EXPECT_EQ(sides(), "rrrr") << i;
    clock.step(0.05);
  }
}

TEST_F(Transitions, IncludeTheNewAreaOfAViewThatGrows) {
  container->setFrame(CGRectMake(10, 10, 20, 40));
  picture.update();
  container->layer()->addAnimationForKey(make<CATransition>(), kCATransition);
  container->setFrame(CGRectMake(10, 10, 40, 40));
  add(UIColor::redColor());
  clock.step(0.1);
  EXPECT_EQ(sides()[1], '?') << "the new area must fade in";
}

TEST_F(Transitions, OfViewsStartWithTheVisibleContent) {
  add(UIColor::blueColor());  // not drawn yet
  UIView::transitionWithViewDurationOptionsAnimationsCompletion(
      container, 0.4, UIViewAnimationOptionTransitionFlipFromLeft, nullptr, recordEnding);
  EXPECT_EQ(sides(), "rrrr");
  clock.step(0.2);
  EXPECT_EQ(sides().substr(0, 2), "--") << "the flipped view must be seen from its edge";
  clock.step(0.3);
  EXPECT_EQ(sides(), "bbbb");
  EXPECT_EQ(std::exchange(endings, {}), "finished ");

  UIView::transitionWithViewDurationOptionsAnimationsCompletion(
      container, 0.4, UIViewAnimationOptionTransitionNone,
      [&] { as<UIView>(container->subviews()->lastObject())->removeFromSuperview(); }, recordEnding);
  EXPECT_EQ(endings, "") << "the completion must not run at once";
  EXPECT_EQ(sides(), "rrrr");
  clock.step(0.4);
  EXPECT_EQ(endings, "finished ");
}

TEST_F(Transitions, WithKeyframesContinueFromThePreviousKeyframe) {
  auto scrollView = make<UIScrollView>(CGRectMake(0, 0, 40, 40));
  container->addSubview(scrollView);
  auto step = [&](double start, double duration, std::function<double()> offset) {
    UIView::addKeyframeWithRelativeStartTimeRelativeDurationAnimations(start, duration, [&] {
      scrollView->setContentOffset({offset(), 0});
    });
  };
  UIView::animateKeyframesWithDurationDelayOptionsAnimationsCompletion(
      1, 0, UIViewAnimationOptionCurveLinear,
      [&] {
        step(0, 0.5, [] { return 80; });
        step(0.5, 0.4, [&] { return scrollView->contentOffset().x * 1.1; });
        step(0.9, 0.1, [] { return 80; });
      },
      recordEnding);
  EXPECT_EQ(scrollView->contentOffset().x, 80);
  const std::pair<double, double> offsets[] = {{0, 0},    {0.25, 40}, {0.5, 80}, {0.7, 84},
                                               {0.9, 88}, {0.95, 84}, {1.1, 80}};
  for (auto& [time, offset] : offsets) {
    clock.step(time - double(clock.uptime()) / 1e9);
    EXPECT_NEAR(scrollView->layer()->presentationLayer()->bounds().origin.x, offset, 1e-6) << time;
  }
  EXPECT_EQ(endings, "finished ");
}

}  // namespace
