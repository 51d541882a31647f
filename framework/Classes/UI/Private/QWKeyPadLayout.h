// Arranges blocks in lines, and subviews in a grid.
#pragma once
#include "platform/UIKit/Views/UIView.h"

class QWLayoutBlock : public NSObject {
  OBJECT(QWLayoutBlock, NSObject)
  void init() override {}
  void init(CGRect rect, const String& name = {});  // grown to whole points
  PROPERTY(String, name, setName)
  READONLY(CGRect, rect)
  String description() const override;

 private:
  CGRect rect_;
};

class QWKeyPadLayout : public NSObject {
  OBJECT(QWKeyPadLayout, NSObject)
  using Blocks = std::vector<Ref<QWLayoutBlock>>;
  enum Alignment : int64_t { Left, Justified };

  // A line ends before the block that it has no room for. One that is wider than any line has a line of its own.
  static Blocks layoutBlocksAlignementLineWidthLineHeight(const Blocks& blocks, int64_t alignment, CGFloat width,
                                                          CGFloat height);
  // Justified: the blocks share the whole width in proportion to their own.
  static Blocks layoutLineOfBlocksLineIndexLineWidthLineHeightJustified(const Blocks& blocks, uint64_t line,
                                                                        CGFloat width, CGFloat height, bool justified);
};

// Gives the subviews equal parts of the view, line by line, and hides those for which there is none.
void layoutSubviewsWithColumnsLines(UIView& view, uint64_t columns, uint64_t lines);
