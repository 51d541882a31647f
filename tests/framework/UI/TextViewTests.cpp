/*
 * Types into a text view and sets its text from code, then checks its height, scrolling and
 * placeholder. One row object acts as both of its delegates and records the latest text and the
 * reported heights. The view has no extra lines, so its height follows from the text and the
 * limits set in each test.
 */
#include <cmath>

#include "framework/Classes/UI/Public/Views/QWTextView.h"
#include "tests/Finger.h"

namespace {

class Row : public NSObject, public QWTextViewDelegate {
  OBJECT(Row, NSObject)
  void textViewValueChanged(const String& text) override { value = text->utf8(); }
  void textViewFrameChanged(CGRect frame) override { heights.push_back(frame.size.height); }
  std::string value;
  std::vector<CGFloat> heights;
};
IMPLEMENT(Row)

class GrowingTexts : public testing::Test, protected Screen {
 protected:
  GrowingTexts() {
    view->setPlaceholder("Your opinion");
    view->setNumberOfExtraLines(0);
    view->setDelegate(Ref<UIScrollViewDelegate>(row));
    view->setFrameChangeDelegate(row);
    window->addSubview(view);
    clock.step();
  }
  CGFloat height() { return view->frame().size.height; }
  void typeLines(int count) {
    // Each Return adds an empty line, and the step afterwards lets the change of height finish.
    for (int i = 0; i < count; ++i) press(KeyInput::Key::Return);
    clock.step(0.5);
  }

  Ref<Row> row = make<Row>();
  Ref<QWTextView> view = make<QWTextView>(CGRectMake(10, 10, 200, 50));
};

TEST_F(GrowingTexts, GrowWithTypedText) {
  auto line = view->font()->lineHeight();
  view->setMaxStretchableHeight(100);
  finger.tap({50, 20});
  type("a");
  auto one = height();
  // A line height of 19.1, for example, gives about 20 + 13 = 33.
  EXPECT_NEAR(one, std::ceil(line) + 13, 1);
  EXPECT_TRUE(view->placeholderLabel()->hidden());
  typeLines(1);
  EXPECT_NEAR(height(), one + line, 1) << "an empty new line already takes space";
  EXPECT_EQ(row->value, "a\n");
  // One report came for the first letter and one for the new line.
  EXPECT_EQ(row->heights.size(), 2u);
  EXPECT_FALSE(view->scrollEnabled());
  typeLines(10);
  EXPECT_EQ(height(), 100);
  EXPECT_TRUE(view->scrollEnabled());
  EXPECT_GT(view->bounds().origin.y, 0) << "the end of the text is visible";
  // The content offset reads as zero even though the text has scrolled, so the bounds are what
  // tells the scroll position.
  EXPECT_EQ(view->contentOffset(), CGPoint());

  view->setTextAnimated("", false);
  // An empty text is as high as a single line.
  EXPECT_EQ(height(), one);
  EXPECT_FALSE(view->placeholderLabel()->hidden() || view->scrollEnabled());
  view->setMinHeight(60);
  view->setText("b");
  EXPECT_EQ(height(), 60);
}

TEST_F(GrowingTexts, KeepTheirHeightByDefault) {
  // No stretchable height is set here, so four lines leave the frame as it is.
  view->setText("one\ntwo\nthree\nfour");
  EXPECT_EQ(height(), 50);
  EXPECT_TRUE(row->heights.empty());
}

TEST_F(GrowingTexts, PlaceThePlaceholderAtTheStartOfTheText) {
  auto label = view->placeholderLabel();
  EXPECT_EQ(label->frame().origin, (CGPoint{8, 8}));
  view->setFont(UIFont::systemFontOfSize(30));
  view->setPlaceholderOffset({10, 4});
  view->setFrame(CGRectMake(0, 0, 300, 50));
  clock.step();
  // The width is 300 less the horizontal offset of 10 on both sides.
  EXPECT_EQ(label->frame(), CGRectMake(10, 4, 280, view->font()->lineHeight()));
  EXPECT_TRUE(equal(label->font(), view->font()));
}

}  // namespace
