// Arranges blocks in lines, and the subviews of a view in a grid.
#pragma once
#include "platform/UIKit/Views/UIView.h"

class QWLayoutBlock : public NSObject {
  OBJECT(QWLayoutBlock, NSObject)
  void init() override {}
  void init(CGRect rect, const String& name = {});  // `rect` is enlarged to whole points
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

  // A block that doesn't fit into the current line starts a new one. A block that is wider than a line gets a line of
  // its own.
  static Blocks layoutBlocksAlignementLineWidthLineHeight(const Blocks& blocks, int64_t alignment, CGFloat width,
                                                          CGFloat height);
  // If `justified` is true, the blocks fill the whole width, in proportion to their own widths.
  static Blocks layoutLineOfBlocksLineIndexLineWidthLineHeightJustified(const Blocks& blocks, uint64_t line,
                                                                        CGFloat width, CGFloat height, bool justified);
};

// Arranges the subviews in a grid of equal cells, line by line. Subviews for which there is no cell are hidden.
void layoutSubviewsWithColumnsLines(UIView& view, uint64_t columns, uint64_t lines);
