/*
 * Drives animations by hand and compares the text that a recording animation builds up. The
 * fixture passes its manager a display link whose time it sets, the manager calls the animation
 * with events and ratios, and both are appended to one string, so an expected text fixes their
 * order as well as their values. Manager and link live as long as the test, so animations can
 * share them and time runs on between calls. The last two tests do without the fixture: one uses
 * the main screen with a stepped clock, the other calls the interpolator directly.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "framework/Classes/Animation/Public/QWAnimationInterpolator.h"
#include "framework/Classes/Animation/Public/QWAnimationManager.h"
#include "platform/UIKit/Views/UIView.h"
#include "tests/Log.h"
#include "tests/SteppedClock.h"

namespace {
// An animation that records the calls that it receives.
class RecordingAnimation : public QWAnimation {
  OBJECT(RecordingAnimation, QWAnimation)
  void init() override {
    setEventBlock([this](auto&, QWAnimationEvent event) { text += "<" + std::to_string(event) + ">"; });
  }
  void updateUsingRatio(double ratio) override {
    // Repeated addition of 0.4 to the time can leave a tiny remainder, which %g would print in
    // place of a plain 0, so the ratio is rounded to two decimals. It is recorded before onUpdate
    // runs, because a callback may look at the end of the text.
    text += format("%g ", std::round(ratio * 100) / 100)->utf8();
    if (onUpdate) onUpdate();
  }
  std::string text;
  std::function<void()> onUpdate;
};
IMPLEMENT(RecordingAnimation)

// A display link whose frames are triggered by the test.
class Frames : public CADisplayLink {
  OBJECT(Frames, CADisplayLink)
  double timestamp() const override { return time; }
  // Does not start at 0, so a ratio computed from the absolute time and not from the time since
  // the start would show up in the text.
  double time = 100;
};
IMPLEMENT(Frames)
class Animation : public testing::Test {
 protected:
  // The time moves on after the update, so the first frame is at 100 and a later call continues
  // where this one left off: after frames(2) the next frame is at 100.8.
  void frames(int count, double step = 0.4) {
    for (; count > 0; --count, link->time += step) manager->update(link);
  }
  Ref<RecordingAnimation> recordingAnimation(double duration = 1, int options = 0) {
    auto recordingAnimation = make<RecordingAnimation>();
    recordingAnimation->setDuration(duration);
    recordingAnimation->setOptions(QWAnimationOptions(options));
    return recordingAnimation;
  }
  Ref<QWAnimationManager> manager = make<QWAnimationManager>();
  Ref<Frames> link = make<Frames>();
};

}  // namespace

TEST_F(Animation, ConvertsTimeToRatios) {
  struct {
    int options;
    // In these texts <0> is the start, <1> the end, <2> a loop and <3> a stop. Starting already
    // reports a ratio of 0, and the first frame of a new manager repeats it. With repeat, the
    // frame at 1.2 seconds gives <2> and then 0.2; with autoreverse the same frame is on its way
    // back, at 0.8.
    const char* expected;
  } cases[] = {{0, "<0>0 0 0.4 0.8 1 <1>"},
               {QWAnimationOptionReverse, "<0>1 1 0.6 0.2 0 <1>"},
               {QWAnimationOptionAutoreverse, "<0>0 0 0.4 0.8 0.8 0.4 0 <1>"},
               {QWAnimationOptionRepeat, "<0>0 0 0.4 0.8 <2>0.2 0.6 <2>0 0.4 0.8 "}};
  for (auto& [options, expected] : cases) {
    manager = make<QWAnimationManager>();
    auto animation = recordingAnimation(1, options);
    animation->startInManager(manager);
    frames(8);
    EXPECT_EQ(animation->text, expected);
  }
}

TEST_F(Animation, ObeysTheLatestCall) {
  auto restarted = recordingAnimation(), stopped = recordingAnimation(), other = recordingAnimation();
  restarted->startInManager(manager);
  restarted->startInManager(manager);
  stopped->startInManager(manager);
  stopped->stop();
  frames(2);
  EXPECT_EQ(restarted->text, "<0>0 <0>0 0 0.4 ");
  EXPECT_EQ(stopped->text, "<0>0 <3>");

  restarted->onUpdate = [&] {
    // The restart happens while the manager is busy with a frame. The expected text has a single
    // 0, from the start itself, so an animation started during a frame must wait for the next one.
    other->stop();  // this animation would have moved in the same frame
    other->startInManager(manager);
  };
  other->startInManager(manager);
  other->text.clear();
  frames(1);
  EXPECT_EQ(other->text, "<3><0>0 ");
  other->text.clear();
  restarted->onUpdate = [&] { other->stop(); };
  frames(1);
  EXPECT_EQ(other->text, "<3>");
  other->startInManager(manager);
  restarted->onUpdate = nullptr;
  manager->stopAllAnimations();
  other->text.clear();
  frames(2);
  EXPECT_EQ(other->text, "");
}

TEST_F(Animation, StopsFromItsOwnCallbacks) {
  // No event has the value -1, so it selects the case that stops from onUpdate, which happens as
  // early as the ratio reported by the start.
  for (int event : {int(QWAnimationEventDidStart), int(QWAnimationEventDidLoop), -1}) {
    auto animation = recordingAnimation(1, QWAnimationOptionRepeat);
    auto recordEvent = animation->eventBlock();
    animation->setEventBlock([=](auto& animation, QWAnimationEvent e) {
      recordEvent(animation, e);
      if (e == event) animation->stop();
    });
    // The callback is stored in the animation, so it holds a plain pointer; a counted reference
    // would keep the animation alive through itself.
    if (event < 0) animation->onUpdate = [&, a = animation.get()] { a->stop(); };
    animation->startInManager(manager);
    frames(5);
    EXPECT_TRUE(String(animation->text)->hasSuffix("<3>")) << animation->text;
  }
  auto finishing = recordingAnimation(0.5);
  finishing->onUpdate = [&] {
    if (finishing->text.ends_with(" 1 ")) finishing->stop();
  };
  finishing->startInManager(manager);
  frames(4);
  // There is one 0 here, not two, because the manager has already seen frames in the loop above
  // and counts from the latest one. The next frame is 0.4 seconds later, which is 0.8 of the
  // duration of 0.5.
  EXPECT_EQ(finishing->text, "<0>0 0.8 1 <3>") << "a stopped animation doesn't report its end";
}

TEST_F(Animation, ChangesFromItsOwnCallbacks) {
  for (bool stops : {false, true}) {
    auto animation = recordingAnimation(1, QWAnimationOptionRepeat);
    auto recordEvent = animation->eventBlock();
    animation->setEventBlock([=, this](auto& animation, QWAnimationEvent e) {
      recordEvent(animation, e);
      if (e != QWAnimationEventDidLoop) return;
      // Both changes arrive between <2> and the ratio of the same frame. Stopping all animations
      // suppresses that ratio and reports no <3>, whereas a duration of 0 still lets the 0.2
      // through and then must produce nothing more, although a ratio can't be computed from it.
      stops ? manager->stopAllAnimations() : animation->setDuration(0);
    });
    animation->startInManager(manager);
    frames(6);
    EXPECT_EQ(animation->text, stops ? "<0>0 0.4 0.8 <2>" : "<0>0 0 0.4 0.8 <2>0.2 ");
  }
}

TEST_F(Animation, CanBeStartedAgainAtItsEnd) {
  auto animation = recordingAnimation(0.5);
  int runs = 0;
  auto recordEvent = animation->eventBlock();
  animation->setEventBlock([&](auto& animation, QWAnimationEvent e) {
    recordEvent(animation, e);
    // The limit on runs allows one restart; without it the animation would start again at each
    // end.
    if (e == QWAnimationEventDidEnd && ++runs < 2) animation->startInManager(manager);
  });
  animation->startInManager(manager);
  frames(8);
  EXPECT_EQ(animation->text, "<0>0 0 0.8 1 <1><0>0 0.8 1 <1>");
}

TEST(AnimationManager, RunsWithTheScreenUntilItIsReleased) {
  SteppedClock clock;
  auto view = make<UIView>();
  auto manager = make<QWAnimationManager>();
  manager->registerInScreen(UIScreen::mainScreen());
  auto fade = QWAnimationPropertyInterpolator::animationWithObjectKeyPath(view, "alpha");
  fade->setDuration(1);
  fade->setValues(arrayOf(0.0, 1.0));
  fade->startInManager(manager);
  EXPECT_EQ(view->alpha(), 0);
  clock.step(0.5);
  EXPECT_NEAR(view->alpha(), 0.5, 0.05);

  manager->unregisterFromScreen();
  clock.step(10);
  // The ten seconds without a screen must not count: the fade goes on from about 0.5 and reaches
  // about 0.6 after another 0.1 seconds.
  manager->registerInScreen(UIScreen::mainScreen());
  clock.step(0.1);
  EXPECT_NEAR(view->alpha(), 0.6, 0.05);

  Weak<QWAnimationManager> released = manager;
  manager = nullptr;
  // Neither the screen nor the running animation may keep the manager alive. Once it is gone the
  // fade stands still, so alpha stays below 0.7 although a full second passes.
  EXPECT_FALSE(released);
  clock.step(1);
  EXPECT_LT(view->alpha(), 0.7);
}

TEST(Interpolator, InterpolatesBetweenItsValues) {
  Object lastValue;
  auto interpolated = [&](const Array& values, double ratio) {
    auto interpolator = make<QWAnimationInterpolator>();
    interpolator->setUpdateBlock([&](auto&, const Object& value) { lastValue = value; });
    interpolator->setValues(values);
    interpolator->updateUsingRatio(ratio);
    return lastValue;
  };
  // Three values make two segments of equal length. A ratio of 0.75 is 1.5 segments, so the result
  // lies halfway between 10 and 20.
  EXPECT_TRUE(equal(interpolated(arrayOf(0, 10, 20), 0.75), box(15.0f)));
  EXPECT_TRUE(equal(interpolated(arrayOf(0, 10, 20), 1), box(20)));
  EXPECT_EQ(unboxed<CGPoint>(interpolated(arrayOf(CGPoint{0, 0}, CGPoint{10, 20}), 0.5)), (CGPoint{5, 10}));
  EXPECT_EQ(unboxed<CGSize>(interpolated(arrayOf(CGSize{0, 0}, CGSize{10, 20}), 0.5)), (CGSize{5, 10}));
  EXPECT_EQ(unboxed<CGRect>(interpolated(arrayOf(CGRect(), CGRectMake(2, 4, 6, 8)), 0.5)), CGRectMake(1, 2, 3, 4));
  auto half =
      unboxed<CGAffineTransform>(interpolated(arrayOf(CGAffineTransform(), CGAffineTransformMakeScale(3, 3)), 0.5));
  EXPECT_EQ(half, CGAffineTransformMakeScale(2, 2));

  Log log;
  // The helper returns whatever the last update left here, so the value is cleared first;
  // otherwise a refused interpolation would seem to return the result of an earlier one.
  lastValue = nullptr;
  interpolated(arrayOf("a", 1), 0);
  interpolated(nullptr, 0);
  EXPECT_FALSE(lastValue);
  for (auto text : {"Values must have 2 or more elements", "All items in values must be of the same class",
                    "The values type is not supported by QWAnimationInterpolator",
                    "Interpolator has not been initialized correctly"})
    EXPECT_TRUE(log.has(text)) << text;
}
