#include "framework/Classes/UI/Public/Views/QWRangeSelectorView.h"
#include "platform/UIKit/Gestures/UILongPressGestureRecognizer.h"
#include "tests/Finger.h"

namespace {

class Ranges : public testing::Test, protected Screen {
 protected:
  Ranges() {
    view->setTextFormat("%.0f");
    view->setJoinedTextFormat("%.0f to %.0f");
    view->setMaximumValue(10);
    view->setStartValue(2);
    view->setEndValue(8);
    view->setWillStartEditingBlock([this](int64_t selector) { events += "edits " + std::to_string(selector) + " "; });
    view->setDidEndEditingBlock([this] { events += "done "; });
    window->addSubview(view);
    clock.step();
  }
  std::string values() {
    clock.step();
    return format("%g %g", view->startValue(), view->endValue())->utf8();
  }
  void drag(const Ref<UIButton>& selector, CGFloat distance) {
    auto from = selector->center();
    finger.drag({from.x, from.y + 100}, {from.x + distance, from.y + 100});
  }
  std::string events;
  // The selectors have a size of 20 x 20 points and a range of 200 points, so a step of one value is 20 points.
  Ref<QWRangeSelectorView> view = make<QWRangeSelectorView>(CGRectMake(0, 100, 240, 20));
};

TEST_F(Ranges, PlaceTheirSelectors) {
  EXPECT_EQ(view->startSelectorButton()->frame(), CGRectMake(40, 0, 20, 20));
  EXPECT_EQ(view->endSelectorButton()->frame(), CGRectMake(180, 0, 20, 20));
  EXPECT_EQ(view->selectedRangeImageView()->frame(), CGRectMake(50, 0, 140, 20));
  view->setEndValue(1);
  clock.step();
  EXPECT_EQ(view->endSelectorButton()->frame().origin.x, 220) << "an end before the start counts as the last value";
  view->setMaximumValue(0);
  clock.step();
  EXPECT_EQ(view->startSelectorButton()->frame().origin.x, 0);
  EXPECT_EQ(view->endSelectorButton()->frame().origin.x, 220);
}

TEST_F(Ranges, AreDraggedInSteps) {
  drag(view->startSelectorButton(), 30);
  EXPECT_EQ(values(), "3 8");
  EXPECT_EQ(events, "edits 0 done ");
  drag(view->endSelectorButton(), -500);
  EXPECT_EQ(values(), "3 3");
  drag(view->endSelectorButton(), 500);
  EXPECT_EQ(values(), "3 10");
  view->setIncrement(0);
  drag(view->startSelectorButton(), 30);
  EXPECT_EQ(values(), "4.5 10");
  view->setIncrement(0.1);
  view->didTranslateSelectorOffsetOldStartValueOldEndValue(0, 0, 0.7, 10);
  EXPECT_EQ(values(), "0.7 10") << "a value that is already a step isn't changed";
  view->setMinimumValue(5);
  view->setIncrement(4);
  view->didTranslateSelectorOffsetOldStartValueOldEndValue(1, -200, 5, 10);
  EXPECT_EQ(values(), "5 5") << "the end can't be before the start";
  events.clear();
  auto selector = view->startSelectorButton()->center();
  finger.tap({selector.x, selector.y + 100});
  EXPECT_EQ(events, "edits 0 done ");
}

TEST_F(Ranges, JoinOverlappingLabels) {
  auto start = view->startSelectorLabel(), end = view->endSelectorLabel();
  auto joined = view->joinedStartAndEndSelectorLabel();
  EXPECT_TRUE(joined->hidden() && !start->hidden() && start->highlighted());
  EXPECT_EQ(CGRectGetMaxX(start->frame()), 40);
  view->setStartValue(0);
  view->setEndValue(1);
  clock.step();
  EXPECT_TRUE(!joined->hidden() && start->hidden() && end->hidden());
  EXPECT_EQ(joined->text()->utf8(), "0 to 1");
  view->setDisplayType(QWRangeSelectorDisplayTypeSingle);
  clock.step();
  EXPECT_TRUE(joined->hidden() && !start->hidden() && end->hidden() && view->endSelectorButton()->hidden());
  drag(view->startSelectorButton(), 110);
  EXPECT_EQ(values(), "5 1") << "the selector stays under the finger on its longer range";
  EXPECT_EQ(view->selectedRangeImageView()->frame(), CGRectMake(10, 0, 110, 20));
}

TEST_F(Ranges, StopEditingWhenAnotherGestureStarts) {
  view->addGestureRecognizer(make<UILongPressGestureRecognizer>());
  finger.down({50, 110});
  EXPECT_EQ(events, "edits 0 ");
  clock.step(1);
  EXPECT_EQ(events, "edits 0 done ");
  finger.up();
  EXPECT_EQ(events, "edits 0 done ");
}

}  // namespace
