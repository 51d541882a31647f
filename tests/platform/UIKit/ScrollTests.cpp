#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Controls/UISlider.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "platform/UIKit/Text/UITextField.h"
#include "tests/Finger.h"

namespace {

class ScrollRecorder : public NSObject, public UIScrollViewDelegate {
  OBJECT(ScrollRecorder, NSObject)
  void scrollViewDidScroll(ScrollView) override {
    if (!calls.ends_with("scroll ")) calls += "scroll ";
  }
  void scrollViewWillBeginDragging(ScrollView) override { calls += "begin "; }
  void scrollViewWillEndDraggingWithVelocityTargetContentOffset(ScrollView view, CGPoint velocity,
                                                                CGPoint& to) override {
    EXPECT_TRUE(view->isTracking());
    speed = velocity;
    if (target) to = *target;
  }
  void scrollViewDidEndDraggingWillDecelerate(ScrollView, bool glides) override {
    calls += glides ? "release " : "end ";
  }
  void scrollViewDidEndDecelerating(ScrollView) override { calls += "rest "; }
  void scrollViewDidEndScrollingAnimation(ScrollView) override { calls += "arrived "; }
  std::string calls;
  CGPoint speed;
  std::optional<CGPoint> target;
};
IMPLEMENT(ScrollRecorder)

class Scrolling : public testing::Test, protected Screen {
 protected:
  Scrolling() {
    view->setContentSize({100, 1000});
    view->setDelegate(recorder);
    window->addSubview(view);
  }
  std::string takeCalls() { return std::exchange(recorder->calls, {}); }
  CGFloat y() { return view->contentOffset().y; }
  std::string mode() { return NSRunLoop::mainRunLoop()->currentMode(); }

  Ref<UIScrollView> view = make<UIScrollView>(CGRectMake(0, 0, 100, 200));
  Ref<ScrollRecorder> recorder = make<ScrollRecorder>();
};

TEST_F(Scrolling, FollowsTheFingerAndDecelerates) {
  finger.down({50, 150});
  finger.glide({50, 50}, 0.2);
  EXPECT_NEAR(y(), 90, 5);  // minus the distance that distinguishes a drag from a tap
  EXPECT_EQ(mode(), UITrackingRunLoopMode);
  finger.up(0);
  EXPECT_TRUE(view->isDecelerating());
  EXPECT_NEAR(recorder->speed.y, 0.5, 0.05);
  clock.step(5);
  EXPECT_NEAR(y(), 90 + 250, 15);
  EXPECT_EQ(takeCalls(), "begin scroll release scroll rest ");
  EXPECT_EQ(mode(), NSDefaultRunLoopMode);

  finger.down({50, 150});
  finger.glide({50, 50}, 0.2);
  finger.up(0.2);  // a finger that has stopped before it is lifted gives no momentum
  EXPECT_EQ(recorder->speed, CGPoint());
  EXPECT_EQ(takeCalls(), "begin scroll end ");
}

TEST_F(Scrolling, FollowsTheMouseWheel) {
  auto turnWheel = [&](CGPoint delta) {
    Turn pass;
    DesktopInput::wheel({{50, 50}, delta});
  };
  turnWheel({0, -60});
  EXPECT_EQ(y(), 60);
  turnWheel({0, 200});
  EXPECT_EQ(y(), 0) << "the wheel must not scroll beyond the edge";
  clock.step(1);
  EXPECT_EQ(takeCalls(), "begin scroll end ") << "a stopped wheel must be reported like the end of a drag";

  auto pages = make<UIScrollView>(CGRectMake(0, 0, 100, 100));
  pages->setContentSize({300, 100});
  pages->setPagingEnabled(true);
  view->addSubview(pages);
  turnWheel({-5, 0});
  clock.step(1);
  EXPECT_EQ(pages->contentOffset().x, 100) << "the wheel must turn one page at a time";
  turnWheel({5, 0});
  clock.step(1);
  for (int i = 0; i < 40; clock.step(0.016), ++i) turnWheel({-5, i % 3 - 1.0});
  EXPECT_EQ(pages->contentOffset().x, 100) << "a long movement on a touchpad must turn one page only";
  clock.step(1);
  view->setScrollEnabled(false);
  turnWheel({0, -60});
  clock.step(1);
  EXPECT_EQ(pages->contentOffset().x, 200) << "a vertical wheel must turn pages if nothing scrolls vertically";
  view->setScrollEnabled(true);
  turnWheel({0, -60});
  EXPECT_EQ(y(), 60) << "the outer view must scroll where the inner one can't";
  finger.down({50, 150});
  turnWheel({0, -60});
  finger.glide({50, 100}, 0.1);
  finger.up(0);
  clock.step(5);
  EXPECT_EQ(takeCalls(), "begin scroll end begin scroll release scroll rest ")
      << "a finger must take precedence over the wheel";
  EXPECT_EQ(mode(), NSDefaultRunLoopMode);
}

TEST_F(Scrolling, FollowsTheArrowKeysUnlessTextIsEdited) {
  auto bounds = window->bounds();
  auto pages = make<UIScrollView>(bounds);
  pages->setContentSize({3 * bounds.size.width, bounds.size.height});
  pages->setPagingEnabled(true);
  window->addSubview(pages);
  auto pageAfter = [&](KeyInput::Key key) {
    press(key);
    clock.step(1);
    return pages->contentOffset().x / bounds.size.width;
  };
  EXPECT_EQ(pageAfter(KeyInput::Key::Right), 1);
  EXPECT_EQ(pageAfter(KeyInput::Key::Down), 2);
  EXPECT_EQ(pageAfter(KeyInput::Key::Left), 1);
  auto field = make<UITextField>(CGRectMake(0, 0, 100, 40));
  window->addSubview(field);
  field->becomeFirstResponder();
  EXPECT_EQ(pageAfter(KeyInput::Key::Right), 1) << "the key must move the text cursor instead";
}

TEST_F(Scrolling, ReturnsFromBeyondTheEdge) {
  finger.down({50, 50});
  finger.glide({50, 150}, 0.2);
  EXPECT_LT(y(), -20);
  EXPECT_GT(y(), -60);
  finger.up(0.5);
  clock.step(2);
  EXPECT_EQ(y(), 0);

  view->setContentOffset({0, 700});
  finger.drag({50, 190}, {50, 10}, 0.1);
  CGFloat farthest = 0;
  for (int i = 0; i < 120; ++i) {
    clock.step(1 / 60.0);
    farthest = std::max(farthest, y());
  }
  EXPECT_GT(farthest, 810);
  clock.step(2);
  EXPECT_EQ(y(), 800);

  view->setBounces(false);
  finger.down({50, 150});
  finger.glide({50, 50}, 0.2);
  EXPECT_EQ(y(), 800);
  finger.up();
  view->setContentSize({100, 500});
  EXPECT_EQ(y(), 300) << "the offset must stay inside the smaller content";
}

TEST_F(Scrolling, ComesToRestAfterAnyInterruption) {
  auto flick = [&](CGFloat from, CGFloat to) { finger.drag({50, from}, {50, to}, 0.1); };
  finger.down({50, 50});
  finger.glide({50, 190}, 0.2);
  finger.glide({50, 160}, 0.15);
  finger.up(0);
  clock.step(5);
  EXPECT_FALSE(view->isDecelerating()) << "content that was thrown back from the edge must come to rest";
  EXPECT_EQ(mode(), NSDefaultRunLoopMode);

  view->setContentOffset({0, 700});
  flick(190, 10);
  view->setContentSize({100, 2000});
  clock.step(5);
  EXPECT_GT(y(), 900) << "the movement must continue into new rows";
  flick(190, 10);
  clock.step(0.1);
  view->setContentSize({100, 500});
  clock.step(5);
  EXPECT_EQ(y(), 300) << "the offset must return to the remaining rows";
  view->setContentOffsetAnimated({0, 300}, true);
  view->setContentSize({100, 400});
  clock.step(1);
  EXPECT_EQ(y(), 200);

  flick(20, 190);
  flick(20, 190);
  clock.step(0.05);
  ASSERT_LT(y(), 0);
  finger.tap({50, 100});
  clock.step(2);
  EXPECT_EQ(y(), 0) << "content that is released beyond the edge must return";
  view->setPagingEnabled(true);
  flick(150, 90);
  clock.step(0.05);
  finger.tap({50, 100});
  clock.step(2);
  EXPECT_EQ(std::remainder(y(), 200), 0) << "content that is released between two pages must move to one";
  view->setPagingEnabled(false);
  view->setDecelerationRate(1);
  flick(190, 10);
  for (int i = 0; i < 10; ++i) clock.step(5);
  EXPECT_EQ(y(), 200) << "only the edge may stop this movement";

  view->setContentOffset({});
  finger.down({50, 150});
  finger.glide({50, 100}, 0.1);
  view->setScrollEnabled(false);
  EXPECT_FALSE(view->isDragging());
  finger.glide({50, 20}, 0.1);
  EXPECT_LT(y(), 60) << "disabling must end the drag";
  finger.up();
}

TEST_F(Scrolling, StopsAtPagesOrAtTheDelegatesTarget) {
  view->setPagingEnabled(true);
  finger.drag({50, 150}, {50, 90}, 0.1);
  clock.step(2);
  EXPECT_EQ(y(), 200);
  finger.down({50, 150});
  finger.glide({50, 190}, 0.2);
  finger.up(0.2);
  clock.step(2);
  EXPECT_EQ(y(), 200) << "a slow drag over less than half a page must return";

  view->setPagingEnabled(false);
  recorder->target = CGPoint{0, 333};
  finger.drag({50, 150}, {50, 90}, 0.1);
  clock.step(5);
  EXPECT_EQ(y(), 333);
  recorder->target = CGPoint{0, 444};
  finger.drag({50, 150}, {50, 90}, 0.1);
  clock.step(0.02);
  ASSERT_TRUE(view->isDecelerating());
  finger.down({50, 100});
  finger.up(0.5);
  clock.step(1);
  EXPECT_EQ(y(), 444) << "the target must still apply after a finger has stopped the movement";
  recorder->target = CGPoint{0, 300};
  finger.down({50, 150});
  finger.glide({50, 130}, 0.2);
  finger.up(0.2);
  clock.step(0.6);
  EXPECT_EQ(y(), 300) << "the target must be reached without delay after a slow drag";
}

// A scroll view that always reports an offset of zero to others.
class SecretScrollView : public UIScrollView {
  OBJECT(SecretScrollView, UIScrollView)
  CGPoint contentOffset() const override { return {}; }
};
IMPLEMENT(SecretScrollView)

TEST_F(Scrolling, WorksIfASubclassHidesItsOffset) {
  auto secret = make<SecretScrollView>(CGRectMake(100, 0, 100, 200));
  secret->setContentSize({100, 1000});
  window->addSubview(secret);
  finger.drag({150, 100}, {150, 180}, 0.1);
  clock.step(2);
  EXPECT_EQ(secret->bounds().origin.y, 0) << "the content must return from beyond the edge";
  secret->setContentOffset({0, 700});
  secret->setContentSize({100, 500});
  EXPECT_EQ(secret->bounds().origin.y, 300);
}

TEST_F(Scrolling, IsStoppedByATouchOrByCode) {
  auto button = make<UIButton>(CGRectMake(0, 0, 100, 1000));
  view->addSubview(button);
  finger.drag({50, 190}, {50, 50}, 0.1);
  clock.step(0.1);
  finger.down({50, 100});
  auto stoppedOffset = y();
  EXPECT_FALSE(button->highlighted()) << "the touch only stops the content";
  clock.step(1);
  EXPECT_EQ(y(), stoppedOffset);
  finger.up();
  finger.down({50, 100});
  clock.step(0.2);
  EXPECT_TRUE(button->highlighted());
  finger.glide({50, 60}, 0.1);
  EXPECT_FALSE(button->highlighted()) << "a drag must cancel the button's touch";
  finger.up(0);
  takeCalls();
  view->setContentOffsetAnimated(view->contentOffset(), false);
  EXPECT_EQ(takeCalls(), "rest ");

  view->setContentOffset({});
  finger.drag({50, 50}, {50, 190}, 0.1);
  finger.down({50, 100});
  view->setContentOffset({0, 100});
  takeCalls();
  finger.up();
  EXPECT_EQ(takeCalls(), "") << "a finger that only stopped the movement must not report a drag";
}

TEST_F(Scrolling, ReportsTheEndOfAnAnimation) {
  view->setContentOffsetAnimated({0, 100}, true);
  EXPECT_EQ(y(), 0);
  clock.step(0.15);
  EXPECT_NEAR(y(), 50, 10);
  clock.step(0.5);
  EXPECT_EQ(y(), 100);
  EXPECT_EQ(takeCalls(), "scroll arrived ");
  view->setContentOffsetAnimated({0, 100}, true);  // the offset stays the same
  EXPECT_EQ(takeCalls(), "");
  clock.step(0.5);
  EXPECT_EQ(takeCalls(), "arrived ");
  view->setContentOffsetAnimated({0, 500}, true);
  view->setContentOffset({0, 2000});  // code may scroll beyond the content
  EXPECT_EQ(takeCalls(), "arrived scroll ");
  clock.step(0.5);
  EXPECT_EQ(y(), 2000);
}

TEST_F(Scrolling, LeavesTheOtherDirectionToTheOuterView) {
  auto pages = make<UIScrollView>(CGRectMake(0, 0, 100, 200));
  pages->setContentSize({300, 200});
  window->addSubview(pages);
  pages->addSubview(view);
  view->setFrame(CGRectMake(0, 0, 300, 200));
  finger.drag({90, 100}, {20, 105});
  finger.drag({50, 150}, {50, 100});
  clock.step(3);
  EXPECT_GT(pages->contentOffset().x, 50);
  EXPECT_GT(y(), 30);
}

TEST_F(Scrolling, LeavesHorizontalDragsToASlider) {
  auto slider = make<UISlider>(CGRectMake(0, 0, 100, 31));
  slider->setValue(0.5);
  view->setContentSize({1000, 1000});
  view->addSubview(slider);
  finger.drag({50, 15}, {90, 15});
  EXPECT_EQ(view->contentOffset(), CGPoint());
  EXPECT_EQ(slider->value(), 1);
  finger.drag({90, 15}, {90, -45});
  EXPECT_GT(y(), 30) << "the slider must only take horizontal drags";
}

TEST_F(Scrolling, CanLeaveTouchesToItsContent) {
  auto button = make<UIButton>(CGRectMake(0, 0, 100, 1000));
  view->addSubview(button);
  view->setCanCancelContentTouches(false);
  finger.down({50, 150});
  clock.step(0.3);
  finger.glide({50, 100}, 0.1);
  EXPECT_EQ(y(), 0);
  EXPECT_TRUE(button->isTracking());
  finger.up();
  finger.drag({50, 150}, {50, 100}, 0.1);
  EXPECT_GT(y(), 0);

  // Content can also claim a touch once it has received it.
  view->setCanCancelContentTouches(true);
  view->setContentOffset({});
  finger.down({50, 150});
  clock.step(0.2);
  view->setCanCancelContentTouches(false);
  finger.glide({50, 100}, 0.1);
  EXPECT_EQ(y(), 0);
  finger.up();
}

TEST_F(Scrolling, CancelsTapsOfSpreadingFingers) {
  auto button = make<UIButton>(CGRectMake(0, 0, 100, 1000));
  view->addSubview(button);
  using Phase = PointerInput::Phase;
  auto sendBoth = [&](Phase phase, CGFloat distance) {
    Turn turn;
    auto time = CACurrentMediaTime();
    DesktopInput::pointers({{phase, {50, 100 - distance / 2}, time, 0}, {phase, {50, 100 + distance / 2}, time, 1}});
  };
  for (double restingTime : {0.0, 0.3}) {
    sendBoth(Phase::Down, 20);
    clock.step(restingTime);
    EXPECT_EQ(button->isTracking(), restingTime > 0);
    sendBoth(Phase::Move, 80);
    clock.step(0.3);
    EXPECT_FALSE(button->isTracking());
    sendBoth(Phase::Up, 80);
    EXPECT_EQ(y(), 0);
  }
}

// For example, a thumb rests on the view while the other hand uses it.
TEST_F(Scrolling, CancelsTheTapOfARestingFinger) {
  auto button = make<UIButton>(CGRectMake(0, 0, 100, 1000));
  view->addSubview(button);
  view->setContentSize({300, 200});
  view->setPagingEnabled(true);
  Finger thumb(clock, 1);
  for (bool slides : {false, true})
    for (auto to : {CGPoint{80, 20}, CGPoint{20, 100}}) {
      view->setContentOffset({});
      thumb.down({20, 150});
      if (slides) thumb.glide({20, 165}, 0.1);
      clock.step(0.3);
      EXPECT_TRUE(button->isTracking());
      finger.drag({80, 100}, to, 0.1);
      EXPECT_FALSE(button->isTracking());
      thumb.up();
      clock.step(1);
      EXPECT_EQ(view->contentOffset().x, to.x < 80 ? 100 : 0) << "a flick turns the page";
    }
}

TEST_F(Scrolling, FollowsAFingerBesideATremblingThumb) {
  Finger thumb(clock, 1);
  thumb.down({10, 100});
  clock.step(0.3);
  finger.down({50, 190});
  for (int i = 1; i <= 15; ++i) {
    finger.move({50, 190. - 10 * i});
    thumb.move({10, i % 2 ? 106. : 94.});
  }
  EXPECT_NEAR(y(), 140, 15);
  finger.up(0.2);
  EXPECT_FALSE(view->isDragging());
  view->setContentOffset({});
  thumb.glide({10, 20}, 0.2);
  EXPECT_GT(y(), 50) << "the thumb can scroll, too";
  thumb.up();
}

TEST_F(Scrolling, EndsWhenTheLastFingerIsLifted) {
  Finger second(clock, 1), third(clock, 2);
  auto comeBackOneByOne = [&] {
    finger.move({50, 160});
    second.move({80, 160});
    finger.move({50, 100});
    finger.move({50, 160});
    second.move({80, 100});
  };
  auto slideAThumbThatHeldTheDevice = [&] {  // while the other fingers hardly move any more
    finger.move({50, 160});
    third.down({20, 100});
    second.move({80, 130});
    finger.move({50, 161});
  };
  for (auto& move : {std::function<void()>(comeBackOneByOne), std::function<void()>(slideAThumbThatHeldTheDevice)}) {
    finger.down({50, 100});
    second.down({80, 100});
    move();
    EXPECT_TRUE(view->isDragging());
    for (auto each : {&finger, &second, &third}) each->up();
    clock.step(3);
    EXPECT_FALSE(view->isDragging());
    EXPECT_EQ(mode(), NSDefaultRunLoopMode);
  }
}

TEST_F(Scrolling, EndsWhenItsViewIsRemoved) {
  view->setPagingEnabled(true);
  finger.drag({50, 190}, {50, 50}, 0.1);
  view->removeFromSuperview();
  EXPECT_EQ(mode(), NSDefaultRunLoopMode);
  EXPECT_EQ(y(), 200) << "the offset must not stay between two pages";
  window->addSubview(view);
  finger.down({50, 190});
  finger.glide({50, 50}, 0.1);
  view->removeFromSuperview();
  finger.up();
  EXPECT_EQ(y(), 400);
  EXPECT_EQ(mode(), NSDefaultRunLoopMode);
  window->addSubview(view);
  finger.down({50, 190});
  finger.glide({50, 100}, 0.1);
  view->removeFromSuperview();
  Weak<UIScrollView> weakView = view;
  view = nullptr;
  finger.up();
  EXPECT_FALSE(weakView);
  EXPECT_EQ(mode(), NSDefaultRunLoopMode);
}

}  // namespace
