/*
 * Lays out small trees and compares the frames of their nodes, as text, with frames worked out by
 * hand. The first test is a table in which each row holds a rule, a tree and the expected frames
 * in depth-first order. The second keeps one tree and checks that its frames survive a
 * measurement, a repeated layout and a new height. Frames are only meaningful after
 * layoutIfNeeded, so it comes before each comparison.
 */
#include <gtest/gtest.h>

#include "tests/Log.h"
#include "tests/framework/Layout/Pieces.h"

// Takes a plain function pointer, so a lambda passed here can't capture anything.
static Object with(const Object& node, void (*change)(QWLayoutBoxProtocol&)) {
  change(*layoutBoxOf(node));
  return node;
}
// Lets a stack fill its view instead of shrinking to its children, so that the alignment has room
// to show. The numbers are cast to the alignment enums unchecked, and the node must be a
// QWBoxLayout.
static Object filling(const Object& stack, int64_t horizontal, int64_t vertical) {
  as<QWBoxLayout>(stack)->setSizeToFitLayoutBoxes(false);
  as<QWBoxLayout>(stack)->setHorizontalAlignment(QWLayoutHorizontalAlignment(horizontal));
  as<QWBoxLayout>(stack)->setVerticalAlignment(QWLayoutVerticalAlignment(vertical));
  return stack;
}
static Object fixed(CGFloat width, const Object& node) {
  layoutBoxOf(node)->setFixedWidth(width);
  return node;
}

static Object tall(CGFloat height, const Object& node) {
  layoutBoxOf(node)->setFixedHeight(height);
  return node;
}

// All cases are laid out in a view of 200 x 300 points.
TEST(Placement, IsCorrectForStacks) {
  // Insets are top, left, bottom, right. In the first case the margins 6 and 12 give a gap of 12,
  // so the second block starts at 10 + 50 + 12 = 72. The last one starts at 300 - 8 - 50 = 242,
  // and the space fills 122 to 242. In the second case 200 - 18 = 182 points are split into 60, 61
  // and 61. In the case of the rounded row, 95 and 90 are the smallest widths that keep two lines:
  // one point less would give three.
  struct {
    const char* description;
    Object tree;
    const char* frames;
  } cases[] = {
      {"only the larger of two adjacent margins counts, and none beside a space",
       column({margins({10, 0, 6, 0}, block(50, 50)), margins({12, 0, 0, 0}, block(50, 50)), space(),
               margins({4, 0, 8, 0}, block(50, 50))}),
       "0 0 50 300, 0 10 50 50, 0 72 50 50, 24 122 2 120, 0 242 50 50"},
      {"spaces share the remaining length, in whole points", row({space(), block(18, 20), space(), space()}),
       "0 0 200 20, 0 9 60 2, 60 0 18 20, 78 9 61 2, 139 9 61 2"},
      {"texts that fit aren't cut", row({words({100}), words({60}), words({20})}),
       "0 0 180 20, 0 0 100 20, 100 0 60 20, 160 0 20 20"},
      {"if texts don't fit, spaces get nothing and the longest text wraps",
       row({words({60, 60, 60, 60}), space(), words({40})}), "0 0 160 40, 0 0 120 40, 120 19 0 2, 120 10 40 20"},
      {"a text isn't cut beside a label that is wider than necessary",
       row({column({words({50})}), column({words({120})})}),
       "0 0 200 20, 0 0 80 20, 0 0 80 20, 80 0 120 20, 80 0 120 20"},
      {"a space within another view shrinks, too", row({viewOf({}, row({words({50}), space()})), words({120})}),
       "0 0 200 20, 0 0 80 20, 0 0 80 20, 0 0 50 20, 50 9 30 2, 80 0 120 20"},
      {"a child that is too large starts below the previous one", column({block(50, 20), tall(400, block(50, 9))}),
       "0 0 50 300, 0 0 50 20, 0 20 50 400"},
      {"spaces take nothing from children of a fixed width",
       row({fixed(120, block(9, 20)), space(), fixed(120, block(9, 20))}),
       "0 0 200 20, 0 0 120 20, 120 9 0 2, 120 0 120 20"},
      {"spaces in inner stacks take nothing from other children",
       column({row({column({block(50, 20), space()})}), block(60, 270), column({space(), block(50, 10)})}),
       "0 0 60 300, 5 0 50 20, 5 0 50 20, 5 0 50 20, 29 20 2 0, 0 20 60 270, 5 290 50 10, 29 290 2 0, 5 290 50 10"},
      {"the larger of two margins counts, even if it is the first one",
       column({margins({0, 0, 9, 0}, block(50, 50)), margins({4, 0, 0, 0}, block(50, 50))}),
       "0 0 50 109, 0 0 50 50, 0 59 50 50"},
      {"hidden children take no space, and the margins around them are adjacent",
       column({margins({0, 0, 8, 0}, block(50, 50)),
               with(block(9, 9), [](auto& b) { as<UIView>(&b.object())->setHidden(true); }),
               margins({12, 0, 0, 0}, block(50, 50))}),
       "0 0 50 112, 0 0 50 50, 0 0 0 0, 0 62 50 50"},
      {"children are aligned within their own margins, and snap outward to whole points",
       filling(column({margins({0, 10, 0, 10}, block(50, 20)), block(51, 20), margins({0, 10, 0, 0}, block(50, 20))},
                      {10, 5, 0, 5}),
               2, 0),
       "0 0 200 300, 135 10 50 20, 144 30 51 20, 145 50 50 20"},
      {"texts keep their measured lines when the frame of their row is rounded",
       column({row({words({50, 45, 50}), words({60, 30, 60})}), block(200, 10)}),
       "0 0 200 50, 7 0 185 40, 7 0 95 40, 102 0 90 40, 0 40 200 10"},
      {"a label fills its column unless its flexible width is turned off",
       column(
           {words({50}), with(words({50}), [](auto& b) { static_cast<ViewLayoutBox&>(b).setFlexibleWidth(false); })}),
       "0 0 200 40, 0 0 200 20, 75 20 50 20"},
  };
  // Each row gets its own view, so no case sees the layout of another.
  for (auto& [description, tree, frames] : cases) {
    auto view = viewOf({200, 300}, tree);
    view->layoutIfNeeded();
    EXPECT_EQ(framesIn(view), frames) << description;
  }
}

TEST(Placement, IsKeptUntilSomethingChanges) {
  auto text = words({60, 60});
  auto stack = filling(column({row({text})}), 0, 0);
  layoutBoxOf(stack)->setMaximumHeight(100);
  auto view = viewOf({200, 300}, stack);
  view->layoutIfNeeded();
  EXPECT_EQ(framesIn(view), "0 0 200 300, 0 0 120 20, 0 0 120 20");
  layoutBoxOf(text)->preferredSizeConstraintToSize({60, FLT_MAX});  // measuring a box must not change the layout
  // At a width of 60 the text measures 60 x 40. If that measurement were kept, this second layout
  // would show it instead of 120 x 20.
  view->setNeedsLayout();
  view->layoutIfNeeded();
  EXPECT_EQ(framesIn(view), "0 0 200 300, 0 0 120 20, 0 0 120 20");
  // There is no setNeedsLayout here: the new size alone must cause a layout. The stack grows with
  // the view, while its children stay at the top left.
  view->setFrame(CGRectMake(0, 0, 200, 400));
  view->layoutIfNeeded();
  EXPECT_EQ(framesIn(view), "0 0 200 400, 0 0 120 20, 0 0 120 20");
}
