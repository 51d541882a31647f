/*
 * Calculates frames on whole points for blocks that stand side by side in lines. One method breaks
 * a list of blocks into lines and passes each line on to a second one, which positions it and
 * returns new blocks, leaving the given ones unchanged. The subview grid uses that second method
 * too, with a line of identical blocks stretched to the full width.
 */
#include "framework/Classes/UI/Private/QWKeyPadLayout.h"

#include <cmath>

#include "platform/Runtime/Values/Values.h"

IMPLEMENT(QWLayoutBlock)
IMPLEMENT(QWKeyPadLayout)

void QWLayoutBlock::init(CGRect rect, const String& name) {
  rect_ = CGRectIntegral(rect);
  name_ = name;
}
CGRect QWLayoutBlock::rect() const { return rect_; }
String QWLayoutBlock::description() const {
  return format("<QWLayoutBlock [%@]%@>", box(rect_), name() ? format(" %@", name()) : String(""));
}

using Blocks = QWKeyPadLayout::Blocks;

static CGFloat widthOf(const Blocks& blocks) {
  CGFloat sum = 0;
  for (auto& block : blocks) sum += block->rect().size.width;
  return sum;
}

Blocks QWKeyPadLayout::layoutBlocksAlignementLineWidthLineHeight(const Blocks& blocks, int64_t alignment, CGFloat width,
                                                                 CGFloat height) {
  std::vector<Blocks> lines(1);
  for (auto& block : blocks) {
    auto blockWidth = block->rect().size.width;
    // At a width of 100, blocks of 60 and 30 share a line, as they take up 90. A following block
    // of 40 would make 130 and starts the next line.
    if (widthOf(lines.back()) + blockWidth > width) lines.emplace_back();
    lines.back().push_back(block);
    if (blockWidth > width) lines.emplace_back();
  }
  Blocks result;
  for (size_t i = 0; i < lines.size(); ++i)
    for (auto& block :
         layoutLineOfBlocksLineIndexLineWidthLineHeightJustified(lines[i], i, width, height, alignment == Justified))
      result.push_back(block);
  return result;
}

Blocks QWKeyPadLayout::layoutLineOfBlocksLineIndexLineWidthLineHeightJustified(const Blocks& blocks, uint64_t line,
                                                                               CGFloat width, CGFloat height,
                                                                               bool justified) {
  // Blocks of 30 and 50 in a width of 160 are stretched by 160 / 80 = 2, to 60 and 100. For an
  // empty line, the quotient isn't used.
  auto stretch = justified ? width / widthOf(blocks) : 1;
  // Both edges come from the line number, so the bottom of a line is exactly the top of the next.
  // At a height of 33.4, the edges are 0, 33, 67 and 100.
  auto top = std::round(CGFloat(line) * height), bottom = std::round(CGFloat(line + 1) * height);
  CGFloat x = 0;
  Blocks result;
  for (auto& block : blocks) {
    // Rounds the edges instead of the widths, so there are no gaps between the blocks.
    auto left = std::round(x);
    // x itself stays unrounded, so rounding errors don't add up along the line.
    x += block->rect().size.width * stretch;
    result.push_back(make<QWLayoutBlock>(CGRectMake(left, top, std::round(x) - left, bottom - top), block->name()));
  }
  return result;
}

void layoutSubviewsWithColumnsLines(UIView& view, uint64_t columns, uint64_t lines) {
  auto size = view.bounds().size;
  if (size.width <= 0 || size.height <= 0) return;
  // All entries are the same block, which works because the layout only reads it. Its width is
  // rounded up, for 320 points and 3 columns to 107. Justifying shrinks the total of 321 back to
  // 320.
  Blocks cells, line(columns, make<QWLayoutBlock>(CGRect{{}, {size.width / CGFloat(columns), 0}}, "GridBlock"));
  for (uint64_t i = 0; i < lines; ++i)
    for (auto& block : QWKeyPadLayout::layoutLineOfBlocksLineIndexLineWidthLineHeightJustified(
             line, i, size.width, size.height / CGFloat(lines), true))
      cells.push_back(block);
  auto subviews = view.subviews();
  for (size_t i = 0; i < subviews->count(); ++i) {
    auto subview = as<UIView>(subviews[i]);
    if (i < cells.size())
      subview->setFrame(cells[i]->rect());
    else
      subview->setHidden(true);
  }
}
