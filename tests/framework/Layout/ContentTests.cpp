/*
 * Checks the sizes that views report for their contents and what happens when those contents
 * change. The first tests ask a view's box directly for its preferred size within an available
 * size, where FLT_MAX means unlimited. The next ones change a view that has been laid out and look
 * whether its tree lost its sizes. The rest lay out views that take the size of their boxes, or
 * scroll views whose content size follows them; a test that changes a measured label has to call
 * invalidateLayout, since the boxes keep what they measured.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "framework/Classes/Layout/UIScrollView+QWLayout.h"
#include "platform/UIKit/Bars/UINavigationBar.h"
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Controls/UIPickerView.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Text/UITextView.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "tests/Finger.h"
#include "tests/Log.h"
#include "tests/framework/Layout/Pieces.h"

template <class T>
static CGSize preferredSize(const Ref<T>& view, CGSize size) {
  return layoutBox(view).preferredSizeConstraintToSize(size);
}
static Ref<UILabel> label(const String& text, int64_t lines = 0) {
  auto label = make<UILabel>();
  label->setNumberOfLines(lines);
  label->setText(text);
  return label;
}
static constexpr char story[] = "A lighthouse keeper finds a film that nobody has made yet.";

TEST(ContentSize, OfViews) {
  EXPECT_EQ(preferredSize(make<UIView>(), {320, FLT_MAX}), (CGSize{320, 0}));
  auto view = make<UIView>();
  layoutBox(view).setPadding({10, 10, 10, 10});
  layoutBox(view).addLayoutBox(block(100, 40));
  EXPECT_EQ(preferredSize(view, {320, 200}), (CGSize{120, 60}));
  EXPECT_EQ(preferredSize(make<UIActivityIndicatorView>(), {320, 200}), (CGSize{20, 20}));
  // The picker wants at least 162 but yields to a smaller available height.
  EXPECT_EQ(preferredSize(make<UIPickerView>(), {320, 100}).height, 100);
  EXPECT_GE(preferredSize(make<UIPickerView>(), {320, 500}).height, 162);
}

TEST(ContentSize, OfTexts) {
  auto text = label(story);
  auto line = text->font()->lineHeight();
  auto fullSize = preferredSize(text, {FLT_MAX, FLT_MAX});
  EXPECT_NEAR(fullSize.height, line, 1);
  // A size of zero counts as no limit here, so the text stays on one line.
  EXPECT_EQ(text->sizeThatFits({0, 0}).height, fullSize.height);
  EXPECT_GT(preferredSize(text, {fullSize.width / 2, FLT_MAX}).height, 2 * line - 1);
  EXPECT_NEAR(preferredSize(label(story, 2), {60, FLT_MAX}).height, 2 * line, 1);
  EXPECT_EQ(preferredSize(label(story, 1), {60, FLT_MAX}).width,
            60);  // a text that may be truncated takes the available width
  EXPECT_EQ(preferredSize(label(""), {60, 60}), CGSize());
  EXPECT_GT(preferredSize(text, {60, FLT_MAX}).height, 2 * line);
  text->setNumberOfLines(1);
  // The size for this width was measured above and may have been kept, so it is discarded before
  // the next measurement.
  layoutBox(text).invalidateLayout();
  EXPECT_NEAR(preferredSize(text, {60, FLT_MAX}).height, line, 1);

  layoutBox(text).setFlexibleHeight(true);
  EXPECT_EQ(preferredSize(text, {200, 100}).height, 100);
}

TEST(ContentSize, OfTextsWithAttributes) {
  auto view = label("small");
  auto small = preferredSize(view, {300, 300});
  view->setAttributedText(
      make<NSAttributedString>("large", dictionaryOf({{NSFontAttributeName, UIFont::systemFontOfSize(40)}})));
  // The height differs from the first call, so a size kept for {300, 300} cannot answer this one.
  EXPECT_GT(preferredSize(view, {300, 301}).height, 2 * small.height);
  view->setText("small");
  EXPECT_EQ(preferredSize(view, {300, 300}), small);
}

TEST(ContentSize, OfImages) {
  // Images shrink to fit but keep their ratio and are not enlarged: 400 x 200 in 100 x 100 is
  // scaled by 1/4, 50 x 50 stays, and for 300 x 100 the height of 50 decides.
  struct {
    CGSize image, available, size;
  } cases[] = {
      {{400, 200}, {100, 100}, {100, 50}}, {{50, 50}, {100, 100}, {50, 50}}, {{300, 100}, {300, 50}, {150, 50}}};
  for (auto& [image, available, size] : cases) {
    auto view = make<UIImageView>(imageWithColorSize(UIColor::redColor(), image));
    EXPECT_EQ(preferredSize(view, available), size);
  }
  // At ratio 2 a width of 100 would need a height of 50, so the 40 decide and give a width of 80.
  EXPECT_EQ(QWSizeThatFitsRatio(100, 40, 2), (CGSize{80, 40}));
  EXPECT_EQ(QWSizeThatFitsRatio(99.7, 100, 1), (CGSize{99, 99}));
}

TEST(ContentSize, OfTextInputs) {
  auto field = make<UITextField>();
  EXPECT_EQ(preferredSize(field, {300, 44}).width, 300);
  EXPECT_GE(preferredSize(field, {300, 44}).height, field->font()->lineHeight());
  EXPECT_LT(preferredSize(field, {FLT_MAX, 44}).width, 300);  // in a row of unlimited width
  field->setText(story);                                      // longer than the field can show
  EXPECT_EQ(preferredSize(field, {100, 44}).width, 100);
  EXPECT_NEAR(preferredSize(field, {100, 44}).height, field->font()->lineHeight(), 1);

  auto view = make<UITextView>();
  view->setText("one");
  auto one = preferredSize(view, {300, FLT_MAX}).height;
  // The empty line after the final break has a height of its own.
  view->setText("one\n");
  EXPECT_NEAR(preferredSize(view, {300, FLT_MAX}).height, one + view->font()->lineHeight(), 1);
  view->setText(story);
  view->setFrame({{}, preferredSize(view, {120, 1000})});
  EXPECT_LE(view->contentSize().height, view->frame().size.height);  // nothing is cut off
}

TEST(ContentSize, DoesNotLetFittingTextsScroll) {
  auto view = make<UITextView>(CGRectMake(0, 0, 200, 100));
  view->setText("one\ntwo\nthree\nfour\nfive\nsix\nseven\neight\nnine\nten");
  // Ten lines exceed the height of 100, so y may move; nothing is wider than the view, so x
  // returns to 0.
  view->setContentOffset({5, 10});
  EXPECT_EQ(view->contentOffset(), (CGPoint{0, 10}));
  view->setText("one");
  view->setContentOffset({5, 10});
  EXPECT_EQ(view->contentOffset(), CGPoint());
}

// ---- changes that need a new layout

TEST(ContentChange, InvalidatesTheTreeIfTheSizeMayChange) {
  auto title = label("one", 1), fixed = label("one", 1);
  layoutBox(fixed).setFixedSize({100, 20});
  auto button = make<UIButton>();
  auto text = make<UITextView>();
  auto view = viewOf({200, 300}, column({title, fixed, button, text}));
  // Lays the view out first so that there are sizes to lose; an empty size of the root afterwards
  // shows that the change invalidated the tree.
  auto invalidates = [&](auto change) {
    view->layoutIfNeeded();
    change();
    return layoutBox(view).lastComputedSize() == CGSize();
  };
  EXPECT_TRUE(invalidates([&] { title->setText("two"); }));
  EXPECT_FALSE(invalidates([&] { title->setText("two"); }));
  // Both lengths are fixed, so the text cannot affect the size.
  EXPECT_FALSE(invalidates([&] { fixed->setText("two"); }));
  EXPECT_TRUE(invalidates([&] { title->setFont(UIFont::systemFontOfSize(30)); }));
  EXPECT_TRUE(invalidates([&] { button->setTitleForState("Play", UIControlStateNormal); }));
  EXPECT_TRUE(invalidates([&] {
    button->setImageForState(imageWithColorSize(UIColor::redColor(), {9, 9}), UIControlStateNormal);
  }));
}

TEST(ContentChange, EnlargesAViewWhileTextIsTyped) {
  Screen screen;
  auto text = make<UITextView>(), below = make<UITextView>();
  screen.window->addSubview(viewOf({200, 300}, column({text, below})));
  screen.window->layoutIfNeeded();
  auto topBefore = below->frame().origin.y;
  text->becomeFirstResponder();
  // Four breaks add four empty lines; asking for more than three line heights leaves room for
  // rounding.
  for (int i = 0; i < 4; ++i) screen.press(KeyInput::Key::Return, "\n");
  EXPECT_GT(below->frame().origin.y, topBefore + 3 * text->font()->lineHeight());
}

// ---- views that take the size of their boxes

TEST(FittingView, MeasuresItsContentInTheAvailableWidth) {
  auto text = words({60, 60, 60});
  layoutBox(as<UIView>(text)).setFlexibleWidth(false);
  auto view = make<UIView>(CGRectMake(10, 20, 200, 50));
  layoutBox(view).setPadding({10, 10, 10, 10});
  layoutBox(view).addLayoutBox(row({text}));
  // 200 minus the padding leaves 180, just enough for three words of 60 on one line, 20 high; with
  // the padding the view is 40 high.
  view->layoutIfNeeded();
  EXPECT_EQ(view->frame(), CGRectMake(10, 20, 200, 40));
  as<WordsLabel>(text)->words = {30};
  layoutBox(view).invalidateLayout();
  view->layoutIfNeeded();
  EXPECT_EQ(view->frame(), CGRectMake(10, 20, 50, 40));
  // Four words need 240 and wrap into two lines. The view must measure with its original width of
  // 200 again, not with the 50 it shrank to.
  as<WordsLabel>(text)->words = {60, 60, 60, 60};
  layoutBox(view).invalidateLayout();
  view->layoutIfNeeded();
  EXPECT_EQ(view->frame(), CGRectMake(10, 20, 200, 60));
}

// Views that fill the available space take only as much as they need where the space is unlimited.
TEST(FittingView, CanContainViewsThatFillTheirSpace) {
  auto list = make<UIScrollView>();
  list->setContentSize({50, 70});
  auto filling = column({block(30, 40)});
  // Makes the column fill the space it is offered instead of fitting its block.
  as<QWBoxLayout>(filling)->setSizeToFitLayoutBoxes(false);
  auto view = make<UIView>(CGRectMake(0, 0, 200, 50));
  layoutBox(view).addLayoutBox(column({list, filling, block(20, 20)}));
  view->layoutIfNeeded();
  EXPECT_EQ(view->frame().size, (CGSize{200, 130}));
  // 70 + 40 + 20 gives the height of 130; the blocks are centred, at (200 - 30) / 2 = 85 and (200
  // - 20) / 2 = 90.
  EXPECT_EQ(framesIn(view), "0 0 200 130, 0 0 200 70, 0 70 200 40, 85 70 30 40, 90 110 20 20");

  layoutBox(view).removeAllLayoutBoxes();
  layoutBox(view).addLayoutBox(filling);
  view->layoutIfNeeded();
  EXPECT_EQ(view->frame().size, (CGSize{200, 40}));
}

TEST(FittingView, KeepsMarginsBesideEmptySpaces) {
  auto view = make<UIView>(CGRectMake(0, 0, 200, 50));
  layoutBox(view).addLayoutBox(row({column({space(), margins({4, 0, 10, 0}, block(50, 20))})}));
  view->layoutIfNeeded();
  // The space shrinks to nothing, but the margins stay: 4 + 20 + 10 = 34.
  EXPECT_EQ(framesIn(view), "0 0 50 34, 0 0 50 34, 0 0 0 0, 0 4 50 20");
}

TEST(FittingView, IsNoViewWhoseSizeOthersSet) {
  auto controller = make<UIViewController>();
  EXPECT_FALSE(layoutBox(controller->view()).sizeToFitLayoutBoxes());
  EXPECT_FALSE(layoutBox(make<UIScrollView>()).sizeToFitLayoutBoxes());
  auto content = as<UIView>(Class::named("UITableViewCellContentView")->create());
  // The request has no effect, because the size of such a view is set from outside.
  layoutBox(content).setSizeToFitLayoutBoxes(true);
  EXPECT_FALSE(layoutBox(content).sizeToFitLayoutBoxes());
}

TEST(FittingView, KeepsTheSizeThatABarSets) {
  auto view = make<UIView>(CGRectMake(0, 0, 200, 44));
  layoutBox(view).addLayoutBox(row({block(50, 20)}));
  auto bar = make<UINavigationBar>(CGRectMake(0, 0, 320, 44));
  bar->addSubview(view);
  auto layOut = [&] {
    view->setNeedsLayout();
    view->layoutIfNeeded();
    return view->frame().size;
  };
  // The bar alone does not stop the view from fitting its block; a frame set while it is in the
  // bar does.
  EXPECT_EQ(layOut(), (CGSize{50, 20}));
  view->setFrame(CGRectMake(0, 0, 200, 44));  // the size that the bar sets
  EXPECT_EQ(layOut(), (CGSize{200, 44}));
}

TEST(FittingView, CanBeTheHeaderOfATable) {
  Log log;
  auto text = words({100, 100, 100});
  auto header = make<UIView>(CGRectMake(0, 0, 320, 10));
  layoutBox(header).addLayoutBox(column({text}));
  auto table = make<UITableView>(CGRectMake(0, 0, 320, 480), UITableViewStylePlain);
  table->setTableHeaderView(header);
  table->layoutIfNeeded();
  EXPECT_EQ(header->frame(), CGRectMake(0, 0, 320, 20));
  EXPECT_EQ(table->contentSize().height, 20);
  // Three words take 300 of 320; the fourth makes it 400 and starts a second line, so the header
  // grows from 20 to 40 and the table has to follow.
  as<WordsLabel>(text)->words.push_back(100);
  layoutBox(header).invalidateLayout();
  table->layoutIfNeeded();
  EXPECT_EQ(table->contentSize().height, 40);
  EXPECT_TRUE(log.lines.empty());
}

TEST(ScrollingBoxes, SetTheContentSize) {
  auto scroll = make<UIScrollView>(CGRectMake(0, 0, 400, 400));
  layoutBox(scroll).setPadding({10, 10, 10, 10});
  layoutBox(scroll).addLayoutBox(column({block(300, 100)}));
  scroll->layoutIfNeeded();
  EXPECT_EQ(scroll->contentSize(), (CGSize{330, 130}));
  layoutBox(scroll).setFlexibleContentWidth(false);
  scroll->setNeedsLayout();
  scroll->layoutIfNeeded();
  EXPECT_LE(scroll->contentSize().width, 400);  // a list must not scroll horizontally

  // From here on the layout leaves the content size to the caller, even though the view has boxes.
  layoutBox(scroll).setManuallyManagesContentSize(true);
  scroll->setContentSize({7, 7});
  scroll->setNeedsLayout();
  scroll->layoutIfNeeded();
  EXPECT_EQ(scroll->contentSize(), (CGSize{7, 7}));

  auto list = make<UIScrollView>();  // a view without boxes keeps its own content size
  list->setContentSize({50, 5000});
  viewOf({200, 300}, list)->layoutIfNeeded();
  EXPECT_EQ(list->contentSize(), (CGSize{50, 5000}));
  EXPECT_EQ(list->frame().size, (CGSize{200, 300}));
}
