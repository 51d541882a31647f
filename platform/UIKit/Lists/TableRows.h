// Where the rows, headers and footers of a table lie, one below the other.
//
//   rows.begin({2, 40}, top, usualHeight);
//   for each section: rows.addHeader(22); rows.addRow(44)...; rows.addFooter(0);
//
// It answers meanwhile too: what isn't measured yet counts with the usual height.
#pragma once
#include <vector>

#include "platform/Graphics/CGGeometry.h"
#include "platform/UIKit/Lists/ListUpdate.h"

class TableRows {
 public:
  void reset(const ListUpdate::Counts& counts, CGFloat top, CGFloat usual);
  void addHeader(CGFloat height);
  void addRow(CGFloat height);
  void addFooter(CGFloat height);
  void moveBy(CGFloat by);

  struct Span {
    CGFloat top = 0, height = 0;
    CGFloat bottom() const { return top + height; }
  };
  Span row(ListPlace place) const;
  Span header(int64_t section) const;
  Span footer(int64_t section) const;
  Span section(int64_t section) const;
  CGFloat bottom() const;

  std::vector<ListPlace> rowsIn(CGFloat top, CGFloat bottom) const;  // those without height are never seen
  int64_t sectionCount() const { return int64_t(sections_.size()); }
  int64_t sectionAt(CGFloat y) const;  // the last one that begins at or above it

 private:
  struct Section {
    CGFloat top, header, footer;
    int64_t count;
    std::vector<CGFloat> bottoms;  // of the rows, from where the first one begins
  };
  bool hasSection(int64_t section) const { return section >= 0 && section < sectionCount(); }
  CGFloat bottomOfRows(const Section& section, int64_t count) const;

  std::vector<Section> sections_;
  size_t measuredSections_ = 0;
  CGFloat top_ = 0, estimatedHeight_ = 0;
};
