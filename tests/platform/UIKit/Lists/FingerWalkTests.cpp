// Several fingers do random things on a table that changes meanwhile. Once they are lifted, no row may stay highlighted
// and nothing may keep moving. A further finger must be able to tap and scroll normally, even while others rest on the
// table.
#include <gtest/gtest.h>

#include <random>

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "tests/Finger.h"

namespace {

constexpr CGFloat rowHeight = 44;

class Rows : public NSObject, public UITableViewDataSource, public UITableViewDelegate {
  OBJECT(Rows, NSObject)
  int64_t count = 60, selectedRow = -1;

  int64_t tableViewNumberOfRowsInSection(TableView, int64_t) override { return count; }
  CGFloat tableViewHeightForRowAtIndexPath(TableView, const IndexPath&) override { return rowHeight; }
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView, const IndexPath& path) override {
    auto cell = make<UITableViewCell>(UITableViewCellStyleDefault, String("row"));
    // Every third row has a button over its left 60 points, so random fingers land on controls as
    // well as on plain rows. The checking tap at 200 misses the buttons.
    if (path->row() % 3) return cell;
    auto button = UIButton::buttonWithType(UIButtonTypeCustom);
    button->setFrame(CGRectMake(0, 0, 60, rowHeight));
    cell->contentView()->addSubview(button);
    return cell;
  }
  void tableViewDidSelectRowAtIndexPath(TableView table, const IndexPath& path) override {
    selectedRow = path->row();
    // The row is deselected at once, so a selection does not linger into later checks. The stored
    // row keeps the result.
    table->deselectRowAtIndexPathAnimated(path, false);
  }
};
IMPLEMENT(Rows)

class Walk {
 public:
  // The seed decides the random choices, so a failing walk can be repeated by its number.
  explicit Walk(unsigned seed) : random_(seed) {
    table->setDelegate(Ref<UIScrollViewDelegate>(rows.get()));
    table->setDataSource(Ref<UITableViewDataSource>(rows.get()));
    screen.window->addSubview(table);
    screen.clock.step(1);
  }

  // Two of the eight outcomes put a raised hand down or lift a lowered one, and they are the only
  // way for a hand to touch the table. Trembling, lifting and gliding do nothing with a raised
  // hand.
  void step() {
    auto& hand = hands_[size_t(randomBelow(3))];
    switch (randomBelow(8)) {
      case 0: return screen.clock.step(randomBelow(10) * 0.1);
      case 1: return edit();
      case 2: return tremble(hand);
      case 3: return lift(hand);
      case 4:
      case 5: return glide(hand);
      default: return hand.isDown ? lift(hand) : putDown(hand);
    }
  }
  void liftAll() {
    for (auto& hand : hands_) lift(hand);
    // Five seconds give scrolling and bouncing time to come to rest.
    screen.clock.step(5);
  }

  // This must hold even while other fingers rest on the table.
  void checkThatOneFingerWorks() {
    screen.clock.step(5);
    if (table->isDragging() || !isInside(table->contentOffset().y)) return;  // a resting finger holds the content
    rows->selectedRow = -1;
    screen.finger.tap({200, 100});
    // The table lies at the window's origin, so the tapped row follows from the offset: at 200 it
    // is (200 + 100) / 44, rounded down to 6.
    ASSERT_EQ(rows->selectedRow, int64_t((table->contentOffset().y + 100) / rowHeight));
    // A known start makes the result predictable. The finger moves up by 150, which would give
    // 350. The range from 328 to 352 leaves room for the distance that passes before a touch
    // counts as a drag.
    table->setContentOffset({0, 200});
    screen.finger.down({200, 250});
    screen.finger.glide({200, 100}, 0.3);
    ASSERT_NEAR(table->contentOffset().y, 340, 12);
    screen.finger.up(0.2);
  }
  void checkThatNothingMoves() {
    ASSERT_FALSE(Touches::isAnyDown());
    ASSERT_FALSE(table->isTracking() || table->isDragging() || table->isDecelerating());
    // The run loop must have left the mode for tracking touches, or work scheduled for the default
    // mode would wait.
    ASSERT_EQ(NSRunLoop::mainRunLoop()->currentMode(), std::string(NSDefaultRunLoopMode));
    for (auto& cell : table->visibleCells()) ASSERT_FALSE(as<UITableViewCell>(cell)->highlighted());
    auto offset = table->contentOffset();
    // Another second shows any movement that the flags above don't report.
    screen.clock.step(1);
    ASSERT_EQ(table->contentOffset(), offset);
    ASSERT_TRUE(isInside(offset.y));
  }

  Screen screen;
  Ref<Rows> rows = make<Rows>();
  Ref<UITableView> table = make<UITableView>(CGRectMake(0, 0, 320, 400), UITableViewStylePlain);

 private:
  struct Hand {
    Finger finger;
    bool isDown = false;
    CGPoint at = {};
  };
  bool isInside(CGFloat offset) const {
    // With 60 rows the largest offset is 60 * 44 - 400 = 2240. Anything outside means that the
    // content is pulled past an end.
    return offset >= 0 && offset <= rowHeight * CGFloat(rows->count) - table->bounds().size.height;
  }
  int randomBelow(int n) { return int(random_() % unsigned(n)); }
  CGPoint randomPoint() { return {CGFloat(randomBelow(320)), CGFloat(randomBelow(400))}; }
  void putDown(Hand& hand) {
    hand.isDown = true;
    hand.finger.down(hand.at = randomPoint());
  }
  void lift(Hand& hand) {
    // The flag is cleared in the same step, so lifting a raised hand is harmless and a finger goes
    // up once per touch.
    if (std::exchange(hand.isDown, false)) hand.finger.up();
  }
  void tremble(Hand& hand) {
    if (!hand.isDown) return;
    // Each move is up to 4 points away from the resting place, not from the previous move, so the
    // finger doesn't drift.
    for (int i = 0; i < 5; ++i) hand.finger.move({hand.at.x + randomBelow(9) - 4, hand.at.y + randomBelow(9) - 4});
  }
  void glide(Hand& hand) {
    if (hand.isDown) hand.finger.glide(hand.at = randomPoint(), 0.05 + randomBelow(4) * 0.1);
  }
  void edit() {
    auto path = NSIndexPath::indexPathForRowInSection(randomBelow(int(rows->count)), 0);
    auto paths = make<NSArray>(std::vector<Object>{path});
    Turn turn;
    if (randomBelow(4) == 0) return table->reloadData();
    // Below 40 rows it always inserts, so the table keeps at least 39 rows and enough room to
    // scroll. The count must change before the table is told, as the table asks for it again.
    bool isInserting = rows->count < 40 || randomBelow(2);
    rows->count += isInserting ? 1 : -1;
    isInserting ? table->insertRowsAtIndexPathsWithRowAnimation(paths, UITableViewRowAnimationFade)
                : table->deleteRowsAtIndexPathsWithRowAnimation(paths, UITableViewRowAnimationFade);
  }

  std::mt19937 random_;
  // The fingers share the screen's clock, so screen must be declared before them.
  Hand hands_[3] = {{Finger(screen.clock, 1)}, {Finger(screen.clock, 2)}, {Finger(screen.clock, 3)}};
};

TEST(FingerWalks, LeaveNothingMovingOrHighlighted) {
  // A failed ASSERT leaves just the function it is in, so both loops ask for fatal failures
  // themselves and stop at the first bad seed.
  for (unsigned seed = 0; seed < 40 && !testing::Test::HasFatalFailure(); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    Walk walk(seed);
    for (int round = 0; round < 8 && !testing::Test::HasFatalFailure(); ++round) {
      for (int i = 0; i < 15; ++i) walk.step();
      // This comes before liftAll() on purpose, as some hands may still be resting on the table.
      walk.checkThatOneFingerWorks();
      walk.liftAll();
      walk.checkThatNothingMoves();
    }
  }
}

}  // namespace
