/*
 * Taps the keys of a keypad and checks the typed value, the delegate's part in it and the frames
 * of the keys at several sizes. Keys are found by their tags among the subviews and tapped at
 * their centers. Two further tests cover line breaking in the key layout and the logging of
 * missing images.
 */
#include "framework/Classes/UI/Private/FrameworkImage.h"
#include "framework/Classes/UI/Private/QWKeyPadLayout.h"
#include "framework/Classes/UI/Private/QWKeypadView.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

// Refuses one key and records the others, so a refused key must appear neither in the value nor in
// the record.
class NoNines : public NSObject, public QWKeypadViewDelegate {
  OBJECT(NoNines, NSObject)
  bool keypadViewShouldSelectKey(const Ref<QWKeypadView>&, int64_t key) override { return key != 9; }
  void keypadViewDidSelectKey(const Ref<QWKeypadView>&, int64_t key) override {
    selectedKeys += std::to_string(key) + " ";
  }
  std::string selectedKeys;
};
IMPLEMENT(NoNines)

class Keypads : public testing::Test, protected Screen {
 protected:
  Keypads() {
    keypad->setDelegate(delegate);
    window->addSubview(keypad);
    clock.step();
  }
  // The result is null for an unknown tag, and callers use it unchecked, so they must pass tags of
  // existing keys.
  Ref<UIView> key(int64_t tag) {
    auto keys = keypad->subviews();
    for (auto& key : *keys)
      if (as<UIView>(key)->tag() == tag) return as<UIView>(key);
    return {};
  }
  void press(std::initializer_list<int64_t> tags) {
    // The center is in the keypad's coordinates. It serves as a touch position because the keypad
    // lies at the window's origin.
    for (auto tag : tags) finger.tap(key(tag)->center());
  }
  Ref<NoNines> delegate = make<NoNines>();
  Ref<QWKeypadView> keypad = make<QWKeypadView>(CGRectMake(0, 0, 320, 230));
};

TEST_F(Keypads, TypeDigits) {
  press({1, 2, 9, 0, QWKeypadKeyBlank, 3, QWKeypadKeyBackspace});
  EXPECT_EQ(keypad->value()->utf8(), "120");
  press({QWKeypadKeyBackspace, QWKeypadKeyBackspace, QWKeypadKeyBackspace, QWKeypadKeyBackspace});
  EXPECT_EQ(keypad->value()->utf8(), "");
  // The 9 was refused and the blank key isn't reported. All five backspaces are, even the last
  // one, which found the value already empty.
  EXPECT_EQ(delegate->selectedKeys, "1 2 0 3 1001 1001 1001 1001 1001 ");
}

TEST_F(Keypads, CoverTheViewWithoutGapsInAnySize) {
  for (CGSize size : {CGSize{320, 230}, CGSize{300, 400}, CGSize{767, 341}}) {
    keypad->setFrame({{}, size});
    keypad->layoutIfNeeded();
    CGFloat area = 0;
    auto keys = keypad->subviews();
    for (auto& each : *keys) {
      auto frame = as<UIView>(each)->frame();
      EXPECT_EQ(frame, CGRectIntegral(frame));
      area += frame.size.width * frame.size.height;
    }
    // Frames are whole numbers, so where a size doesn't divide evenly some keys must be larger for
    // the areas to add up exactly.
    EXPECT_EQ(area, size.width * size.height);
    EXPECT_EQ(CGRectGetMaxX(key(QWKeypadKeyBackspace)->frame()), size.width);
    EXPECT_EQ(CGRectGetMaxY(key(0)->frame()), size.height);
  }
  auto before = key(5)->frame();
  // An empty frame must leave the keys where they were.
  keypad->setFrame({});
  keypad->layoutIfNeeded();
  EXPECT_EQ(key(5)->frame(), before);
}

TEST(KeyPadLayout, BreaksLines) {
  auto lines = [](std::initializer_list<CGFloat> widths, int64_t alignment) {
    QWKeyPadLayout::Blocks blocks;
    for (auto width : widths) blocks.push_back(make<QWLayoutBlock>(CGRectMake(0, 0, width, 10)));
    std::string all;
    for (auto& block : QWKeyPadLayout::layoutBlocksAlignementLineWidthLineHeight(blocks, alignment, 100, 20)) {
      auto at = block->rect();
      all += format("%.0f,%.0f:%.0f ", at.origin.x, at.origin.y, at.size.width)->utf8();
    }
    return all;
  };
  EXPECT_EQ(lines({40, 40, 40}, QWKeyPadLayout::Left), "0,0:40 40,0:40 0,20:40 ");
  // Two blocks take 80 of 100, and a third would need 120, so it moves down by the line height of
  // 20. Justifying shares the spare 20 equally and stretches a lone block to 100.
  EXPECT_EQ(lines({40, 40, 40}, QWKeyPadLayout::Justified), "0,0:50 50,0:50 0,20:100 ");
  // A block wider than the line still breaks before it is placed, so the first line stays empty
  // and the block starts at 20.
  EXPECT_EQ(lines({150, 40}, QWKeyPadLayout::Left), "0,20:150 0,40:40 ");
}

TEST(FrameworkImages, AreReportedOnceWhenTheyAreMissing) {
  Log log;
  // The second lookup runs only because the first returns null; together they may log one line.
  EXPECT_FALSE(frameworkImage("no-such-icon") || frameworkImage("no-such-icon"));
  ASSERT_EQ(log.lines.size(), 1u);
  EXPECT_TRUE(log.has("no-such-icon"));
}

}  // namespace
