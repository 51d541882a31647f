// Stores the vertical positions of a table's rows, headers and footers.
//
//   rows.reset({2, 40}, top, estimatedHeight);
//   for each section: rows.addHeader(22); rows.addRow(44)...; rows.addFooter(0);
//
// Positions are available even before all rows have been added. Each missing row counts with `estimatedHeight`.
#pragma once
#include <vector>

#include "platform/Graphics/CGGeometry.h"
#include "platform/UIKit/Lists/ListUpdate.h"

class TableRows {
 public:
  void reset(const ListUpdate::Counts& counts, CGFloat top, CGFloat estimatedHeight);
  void addHeader(CGFloat height);
  void addRow(CGFloat height);
  void addFooter(CGFloat height);
  void moveBy(CGFloat offset);

  struct Span {
    CGFloat top = 0, height = 0;
    CGFloat bottom() const { return top + height; }
  };
  Span row(ItemIndex index) const;
  Span header(int64_t section) const;
  Span footer(int64_t section) const;
  Span section(int64_t section) const;
  CGFloat bottom() const;

  std::vector<ItemIndex> rowsIn(CGFloat top, CGFloat bottom) const;  // without rows whose height is 0
  int64_t sectionCount() const { return int64_t(sections_.size()); }
  int64_t sectionAt(CGFloat y) const;  // the last section that starts at or above `y`

 private:
  struct Section {
    CGFloat top, header, footer;
    int64_t count;
    std::vector<CGFloat> bottoms;  // the bottom of each row, relative to the top of the first one
  };
  bool hasSection(int64_t section) const { return section >= 0 && section < sectionCount(); }
  CGFloat bottomOfFirstRows(const Section& section, int64_t count) const;

  std::vector<Section> sections_;
  size_t measuredSections_ = 0;
  CGFloat top_ = 0, estimatedHeight_ = 0;
};
