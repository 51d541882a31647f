/*
 * Drives a segmented control by taps and by direct calls, then compares its titles, selection,
 * frames, events and log lines with expected values. The fixture centres the control in a window
 * and makes a recorder its target, so that reported changes add up in one string, while row()
 * reads the same state from the segments themselves. Frames are read after a clock step, which
 * gives the layout time to happen.
 */
#include <algorithm>

#include "framework/Classes/UI/Public/Views/QWSegmentedControl.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

// Keeps the selected index of each call in order, as in "1 2 ", so that a missing, extra or
// repeated event shows up in a single comparison.
class SelectionRecorder : public NSObject {
  OBJECT(SelectionRecorder, NSObject)
  void changeList(const Ref<QWSegmentedControl>& control) {
    selections += std::to_string(control->selectedSegmentIndex()) + " ";
  }
  OPERATION("changeList:", changeList)
  std::string selections;
};
IMPLEMENT(SelectionRecorder)

class Segments : public testing::Test, protected Screen {
 protected:
  Segments() {
    control->setCenter({160, 100});
    control->addTargetActionForControlEvents(recorder, "changeList:", UIControlEventValueChanged);
    window->addSubview(control);
    clock.step();
  }
  std::string row() {  // returns each title with its position, the selected one in brackets
    std::string all;
    auto segments = control->segments();
    for (auto& item : *segments) {
      auto segment = as<QWSegmentedControlButton>(item);
      auto title = segment->titleForState(UIControlStateNormal)->utf8();
      // The position is 1 for the first segment, 2 for those in between, 4 for the last and 8 for
      // one that stands alone.
      all += (segment->selected() ? "[" + title + "]" : title) + std::to_string(segment->position()) + " ";
    }
    return all;
  }
  void expectRow() {  // expects no gaps, and a row that is centred in the control
    clock.step();
    // x is the sum of the widths so far: each segment has to start where the one before it ends,
    // and the final sum is the width of the control.
    CGFloat x = 0, height = 0;
    auto segments = control->segments();
    for (auto& item : *segments) {
      auto frame = as<UIView>(item)->frame();
      EXPECT_EQ(frame.origin.x, x);
      EXPECT_EQ(frame, CGRectIntegral(frame));
      x += frame.size.width;
      height = std::max(height, frame.size.height);
    }
    EXPECT_EQ(control->bounds(), CGRectMake(0, 0, x, height));
    EXPECT_EQ(control->center(), (CGPoint{160, 100}));
  }

  Ref<SelectionRecorder> recorder = make<SelectionRecorder>();
  // The 7 isn't a title and yields no segment, so Actors has index 1 and Places index 2.
  Ref<QWSegmentedControl> control = make<QWSegmentedControl>(arrayOf("Films", 7, "Actors", "Places"));
};

TEST_F(Segments, AreSelectedOnce) {
  EXPECT_EQ(control->selectedSegmentIndex(), -1);
  int runs = 0;
  control->segmentAtIndex(1)->setBlock([&] { ++runs; });
  tapButton("Actors");
  EXPECT_EQ(row(), "Films1 [Actors]2 Places4 ");
  // Actors is already selected, so this tap neither sends an event nor runs the block again.
  tapButton("Actors");
  tapButton("Places");
  EXPECT_EQ(row(), "Films1 Actors2 [Places]4 ");
  EXPECT_EQ(recorder->selections, "1 2 ");
  EXPECT_EQ(runs, 1);

  control->setEnabledForSegmentAtIndex(false, 0);
  finger.tap(control->segmentAtIndex(0)->convertPointToView({5, 5}, nullptr));
  EXPECT_EQ(recorder->selections, "1 2 ");

  // From here on a tap on the selected segment is reported too, hence the two 1s at the end.
  control->setMomentary(false);
  tapButton("Actors");
  tapButton("Actors");
  EXPECT_EQ(recorder->selections, "1 2 1 1 ");
}

TEST_F(Segments, KeepTheSelectionWhenOthersAreAddedAndRemoved) {
  control->setSelectedSegmentIndex(1);
  control->insertSegmentWithTitleAtIndexAnimated("New", 0, false);
  EXPECT_EQ(row(), "New1 Films2 [Actors]2 Places4 ");
  control->insertSegmentWithTitleAtIndexAnimatedTargetAction("Old", 4, false, recorder, "changeList:");
  control->removeSegmentAtIndexAnimated(0, false);
  EXPECT_EQ(row(), "Films1 [Actors]2 Places2 Old4 ");
  EXPECT_EQ(control->selectedSegmentIndex(), 1);
  // Removing the selected segment clears the selection; it doesn't pass to a neighbour.
  control->removeSegmentAtIndexAnimated(1, false);
  EXPECT_EQ(control->selectedSegmentIndex(), -1);
  // Selections made by code are recorded like taps, so the earlier ones have to go before the next
  // comparison.
  recorder->selections.clear();
  control->setSelectedSegmentIndex(2);
  EXPECT_EQ(recorder->selections, "2 2 ") << "the event, then the segment's own action";
  control->removeAllSegments();
  control->insertSegmentWithTitleAtIndexAnimated("Alone", 0, false);
  control->setSelectedSegmentIndex(0);
  EXPECT_EQ(row(), "[Alone]8 ");
}

TEST_F(Segments, FormARowOfTheirSize) {
  expectRow();
  control->setTitleForSegmentAtIndex("Distributeurs indépendants", 1);
  expectRow();
  control->setWidthForSegmentAtIndex(33.5, 0);
  expectRow();
  control->segmentAtIndex(2)->titleLabel()->setFont(UIFont::systemFontOfSize(30));
  control->segmentAtIndex(2)->sizeToFit();
  expectRow();

  control->setAutoResizeToFitContent(false);
  // The widths alternate because a layout that rounds its own last result would grow a little each
  // time. 33.5 has become 34 and must stay there.
  for (CGFloat width : {301, 300, 301, 300}) {
    control->setFrame(CGRectMake(0, 0, width, 44));
    clock.step();
  }
  auto first = control->segmentAtIndex(0)->frame(), last = control->segmentAtIndex(2)->frame();
  EXPECT_EQ(first.size.width, 34) << "the segment hasn't grown";
  EXPECT_NEAR(first.origin.x, 300 - CGRectGetMaxX(last), 1) << "the row is centred";
}

TEST_F(Segments, ReportInvalidSegments) {
  Log log;
  // Valid indexes are 0 to 2, and two calls for each of these two wrong ones make four log lines.
  for (int64_t index : {-1, 3}) {
    control->setSelectedSegmentIndex(index);
    control->setTitleForSegmentAtIndex("x", index);
  }
  EXPECT_EQ(log.lines.size(), 4u);
  EXPECT_TRUE(log.has("Trying to access to a non valid segment"));
  control->setSelectedSegment(make<QWSegmentedControlButton>());
  EXPECT_TRUE(log.has("Trying to select a segment that is not in the segmentedControl"));
  EXPECT_EQ(recorder->selections, "");
}

}  // namespace
