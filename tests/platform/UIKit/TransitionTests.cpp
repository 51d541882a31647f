#include <gtest/gtest.h>

#include "platform/CoreAnimation/CATransition.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "tests/SteppedClock.h"

namespace {

// A container that shows a red view first, and then a blue one.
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
  std::string told;
  std::function<void(bool)> tell = [this](bool finished) { told += finished ? "finished " : "stopped "; };
};

TEST_F(Transitions, OfLayersLeadFromWhatTheyShowedToWhatTheyShow) {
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
    transition->completion = tell;
    container->layer()->addAnimationForKey(transition, kCATransition);
    add(UIColor::blueColor());
    EXPECT_EQ(sides(), "rrrr") << c.type;
    clock.step(0.2);
    auto half = sides();
    for (size_t i = 0; i < 4; ++i) EXPECT_TRUE(c.halfWay[i] == '?' || half[i] == c.halfWay[i]) << c.type << " " << half;
    EXPECT_EQ(told, "");
    clock.step(0.3);
    EXPECT_EQ(sides(), "bbbb") << c.type;
    EXPECT_EQ(std::exchange(told, {}), "finished ");
    add(UIColor::redColor());
    sides();
  }
}

TEST_F(Transitions, LetNoGroundThroughWhileTheyFade) {
  container->layer()->addAnimationForKey(make<CATransition>(), kCATransition);
  add(UIColor::redColor());
  for (int i = 0; i < 5; ++i) {
    EXPECT_EQ(sides(), "rrrr") << i;
    clock.step(0.05);
  }
}

TEST_F(Transitions, ShowAllOfAViewThatGrowsMeanwhile) {
  container->setFrame(CGRectMake(10, 10, 20, 40));
  picture.update();
  container->layer()->addAnimationForKey(make<CATransition>(), kCATransition);
  container->setFrame(CGRectMake(10, 10, 40, 40));
  add(UIColor::redColor());
  clock.step(0.1);
  EXPECT_EQ(sides()[1], '?') << "it is on its way";
}

TEST_F(Transitions, OfViewsShowWhatWasThereBeforeTheyBegan) {
  add(UIColor::blueColor());  // not drawn yet
  UIView::transitionWithViewDurationOptionsAnimationsCompletion(
      container, 0.4, UIViewAnimationOptionTransitionFlipFromLeft, nullptr, tell);
  EXPECT_EQ(sides(), "rrrr");
  clock.step(0.2);
  EXPECT_EQ(sides().substr(0, 2), "--") << "it stands on its edge";
  clock.step(0.3);
  EXPECT_EQ(sides(), "bbbb");
  EXPECT_EQ(std::exchange(told, {}), "finished ");

  UIView::transitionWithViewDurationOptionsAnimationsCompletion(
      container, 0.4, UIViewAnimationOptionTransitionNone,
      [&] { as<UIView>(container->subviews()->lastObject())->removeFromSuperview(); }, tell);
  EXPECT_EQ(told, "") << "never at once";
  EXPECT_EQ(sides(), "rrrr");
  clock.step(0.4);
  EXPECT_EQ(told, "finished ");
}

TEST_F(Transitions, InStepsFindWhatTheStepBeforeHasSet) {
  auto scrolled = make<UIScrollView>(CGRectMake(0, 0, 40, 40));
  container->addSubview(scrolled);
  auto step = [&](double start, double duration, std::function<double()> offset) {
    UIView::addKeyframeWithRelativeStartTimeRelativeDurationAnimations(start, duration, [&] {
      scrolled->setContentOffset({offset(), 0});
    });
  };
  UIView::animateKeyframesWithDurationDelayOptionsAnimationsCompletion(
      1, 0, UIViewAnimationOptionCurveLinear,
      [&] {
        step(0, 0.5, [] { return 80; });
        step(0.5, 0.4, [&] { return scrolled->contentOffset().x * 1.1; });
        step(0.9, 0.1, [] { return 80; });
      },
      tell);
  EXPECT_EQ(scrolled->contentOffset().x, 80);
  const std::pair<double, double> way[] = {{0, 0}, {0.25, 40}, {0.5, 80}, {0.7, 84}, {0.9, 88}, {0.95, 84}, {1.1, 80}};
  for (auto& [time, offset] : way) {
    clock.step(time - double(clock.uptime()) / 1e9);
    EXPECT_NEAR(scrolled->layer()->presentationLayer()->bounds().origin.x, offset, 1e-6) << time;
  }
  EXPECT_EQ(told, "finished ");
}

}  // namespace
