#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/CoreAnimation/CAPropertyAnimation.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Graphics/CGContext.h"
#include "platform/Graphics/CGImage.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/SteppedClock.h"

namespace {

// Records what animations report to their delegate.
class AnimationListener : public NSObject, public CAAnimationDelegate {
  OBJECT(AnimationListener, NSObject)
  void animationDidStart(const Ref<CAAnimation>&) override { calls += "began "; }
  void animationDidStopFinished(const Ref<CAAnimation>&, bool finished) override {
    calls += finished ? "finished " : "stopped ";
  }
  void endedFinishedContext(const String& name, bool finished, const Object& context) {
    calls += name->utf8() + (finished ? " finished " : " stopped ") + context->description()->utf8();
  }
  OPERATION("ended:finished:context:", endedFinishedContext)
  std::string calls;
};
IMPLEMENT(AnimationListener)

class Animations : public testing::Test {
 protected:
  CGFloat shownX() { return view->layer()->presentationLayer()->frame().origin.x; }
  void move(CGFloat x) { view->setFrame(CGRectMake(x, 0, 10, 10)); }

  SteppedClock clock;
  Ref<UIView> view = make<UIView>(CGRectMake(0, 0, 10, 10));
  std::string calls;
  std::function<void(bool)> recordEnding = [this](bool finished) { calls += finished ? "finished " : "stopped "; };
};

TEST_F(Animations, DrawAViewForItsFinalSize) {
  auto label = make<UILabel>(CGRectMake(0, 0, 10, 10));
  label->setText("Film");
  UIView::animateWithDurationAnimations(1, [&] { label->setFrame(CGRectMake(0, 0, 100, 40)); });
  for (double seconds : {0.3, 1.0}) {
    clock.step(seconds);
    label->layer()->displayIfNeeded();  // done for every frame on the screen
  }
  auto drawn = as<CGImage>(label->layer()->contents());
  ASSERT_TRUE(drawn);
  EXPECT_EQ(CGImageGetWidth(drawn), 100 * label->contentScaleFactor());
}

TEST_F(Animations, KeepTheSizeOfText) {
  for (auto alignment : {NSTextAlignmentLeft, NSTextAlignmentCenter, NSTextAlignmentRight}) {
    auto page = make<UIView>(CGRectMake(0, 0, 200, 60));
    page->setBackgroundColor(UIColor::whiteColor());
    auto label = make<UILabel>(CGRectMake(0, 0, 40, 20));
    label->setText("Film");
    label->setTextAlignment(alignment);
    page->addSubview(label);
    auto letters = [&] {
      ScreenPicture picture(page->layer(), 1);
      picture.update();
      QRect found;
      for (int y = 0; y < 60; ++y)
        for (int x = 0; x < 200; ++x)
          if (picture.pixels().pixelColor(x, y).lightness() < 128) found |= QRect(x, y, 1, 1);
      return found;
    };
    auto before = letters();
    UIView::animateWithDurationAnimations(1, [&] { label->setFrame(page->bounds()); });
    clock.step(0.5);
    auto halfway = letters();
    clock.step(1);
    EXPECT_NEAR(halfway.width(), before.width(), 2);
    EXPECT_NEAR(halfway.height(), before.height(), 2);
    EXPECT_NEAR(halfway.center().x(), (before.center().x() + letters().center().x()) / 2, 2);
  }
}

TEST_F(Animations, ChangeOnlyThePresentation) {
  UIView::animateWithDurationDelayOptionsAnimationsCompletion(
      1, 0.5, UIViewAnimationOptionCurveLinear,
      [&] {
        move(100);
        EXPECT_EQ(view->frame().origin.x, 100);
      },
      recordEnding);
  EXPECT_EQ(shownX(), 0);
  clock.step(0.5);
  EXPECT_NEAR(shownX(), 0, 1e-6);
  clock.step(0.25);
  EXPECT_NEAR(shownX(), 25, 1e-6);
  EXPECT_EQ(calls, "");
  clock.step(0.8);
  EXPECT_EQ(shownX(), 100);
  EXPECT_EQ(calls, "finished ");
}

TEST_F(Animations, AlwaysReportTheirEndInALaterPass) {
  UIView::animateWithDurationAnimationsCompletion(
      1, [] {}, recordEnding);  // an animation without changes
  UIView::setAnimationsEnabled(false);
  UIView::animateWithDurationAnimationsCompletion(
      1, [&] { move(50); }, recordEnding);
  UIView::setAnimationsEnabled(true);
  EXPECT_EQ(shownX(), 50);
  EXPECT_EQ(calls, "");
  clock.step();
  EXPECT_EQ(calls, "finished finished ");

  calls = "";
  UIView::animateWithDurationAnimationsCompletion(
      1, [&] { move(150); }, recordEnding);
  clock.step(0.5);
  EXPECT_NEAR(shownX(), 100, 1e-3);
  UIView::animateWithDurationAnimationsCompletion(
      1, [&] { move(0); }, recordEnding);  // reverses direction at its current position
  EXPECT_NEAR(shownX(), 100, 1e-3);
  EXPECT_EQ(calls, "");
  clock.step(0.1);
  EXPECT_EQ(calls, "stopped ");
  view->layer()->removeAllAnimations();
  EXPECT_EQ(shownX(), 0);
  clock.step();
  EXPECT_EQ(calls, "stopped stopped ");

  UIView::animateWithDurationAnimationsCompletion(
      1, [&] { move(70); }, recordEnding);
  view = nullptr;
  clock.step();
  EXPECT_EQ(calls, "stopped stopped stopped ");
}

TEST_F(Animations, CallTheSelectorOfTheOlderForm) {
  auto listener = make<AnimationListener>();
  UIView::beginAnimationsContext("fade", "context");
  UIView::setAnimationDuration(0.3);
  UIView::setAnimationDelegate(listener);
  UIView::setAnimationDidStopSelector("ended:finished:context:");
  view->setAlpha(0);
  UIView::commitAnimations();
  clock.step(0.2);
  EXPECT_GT(view->layer()->presentationLayer()->opacity(), 0);
  clock.step(0.2);
  EXPECT_EQ(listener->calls, "fade finished context");
}

TEST_F(Animations, InheritTheOuterDurationUnlessOverridden) {
  UIView::animateWithDurationAnimations(2, [&] {
    UIView::animateWithDurationAnimationsCompletion(
        0.1, [&] { move(10); }, recordEnding);
    UIView::animateWithDurationDelayOptionsAnimationsCompletion(
        0.1, 0, UIViewAnimationOptionOverrideInheritedDuration, [&] { view->setAlpha(0.5); }, recordEnding);
  });
  clock.step(0.2);
  EXPECT_EQ(calls, "finished ");
  clock.step(2);
  EXPECT_EQ(calls, "finished finished ");
}

TEST_F(Animations, OvershootWithASpringAndComeToRest) {
  UIView::animateWithDurationDelayUsingSpringWithDampingInitialSpringVelocityOptionsAnimationsCompletion(
      1, 0, 0.3, 0, 0, [&] { move(100); }, recordEnding);
  double farthest = 0;
  for (int i = 0; i < 30; ++i) {
    clock.step(1 / 30.0);
    farthest = std::max(farthest, shownX());
  }
  EXPECT_GT(farthest, 110);
  clock.step(0.1);
  EXPECT_EQ(shownX(), 100);
  EXPECT_EQ(calls, "finished ");
}

TEST_F(Animations, RotateTheShorterWay) {
  UIView::animateWithDurationDelayOptionsAnimationsCompletion(
      1, 0, UIViewAnimationOptionCurveLinear, [&] { view->setTransform(CGAffineTransformMakeRotation(3)); }, nullptr);
  clock.step(0.5);
  auto half = view->layer()->presentationLayer()->affineTransform();
  EXPECT_NEAR(half.a, std::cos(1.5), 1e-6);
  EXPECT_NEAR(half.b, std::sin(1.5), 1e-6);

  clock.step(1);  // from 3 to -3 radians, the shorter way leads through half a turn, not back through zero
  UIView::animateWithDurationDelayOptionsAnimationsCompletion(
      1, 0, UIViewAnimationOptionCurveLinear, [&] { view->setTransform(CGAffineTransformMakeRotation(-3)); }, nullptr);
  clock.step(0.5);
  EXPECT_NEAR(view->layer()->presentationLayer()->affineTransform().a, -1, 1e-6);
}

// A layer that redraws itself whenever `level` changes, also during an animation.
class Gauge : public CALayer {
  OBJECT(Gauge, CALayer)
  PROPERTY(double, level, setLevel)
  bool needsDisplayForKey(Key key) const override { return key == "level"; }
  void drawInContext(const CGContextRef&) override { as<Gauge>(modelLayer())->drawnLevels.push_back(level()); }
  std::vector<double> drawnLevels;
};
IMPLEMENT(Gauge)

TEST_F(Animations, SupportPropertiesOfLayersAndKeepTheEndOnRequest) {
  auto gauge = make<Gauge>();
  gauge->setFrame(CGRectMake(0, 0, 10, 10));
  auto listener = make<AnimationListener>();
  auto steps = make<CAKeyframeAnimation>("level");
  steps->setValues(arrayOf(0.0, 30.0, 40.0));
  steps->setCalculationMode(kCAAnimationPaced);
  steps->setKeyTimes(arrayOf(0.0, 0.1, 1.0));  // ignored, because the paced mode sets the times
  steps->setDuration(0.4);
  steps->setDelegate(listener);
  steps->setRemovedOnCompletion(false);
  steps->setFillMode(kCAFillModeForwards);
  gauge->addAnimationForKey(steps, "level");
  gauge->setLevel(7);
  gauge->displayIfNeeded();  // starts at the animation's first value, not at the layer's own
  for (double at : {0.1, 0.2, 0.3, 0.4, 1.0}) {
    clock.step(at - double(clock.uptime()) / 1e9);
    gauge->presentationLayer();
    gauge->displayIfNeeded();
  }
  ASSERT_EQ(gauge->drawnLevels.size(), 5u);
  for (size_t i = 0; i < 5; ++i) EXPECT_NEAR(gauge->drawnLevels[i], 10 * double(i), 1e-6);
  EXPECT_EQ(gauge->level(), 7);
  EXPECT_EQ(listener->calls, "began finished ");
  gauge->removeAnimationForKey("level");
  clock.step();
  EXPECT_EQ(as<Gauge>(gauge->presentationLayer())->level(), 7);
  EXPECT_EQ(listener->calls, "began finished ");
}

}  // namespace
