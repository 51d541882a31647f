#include "platform/UIKit/Lists/TableRows.h"

#include <algorithm>

// Clears the existing vectors instead of creating new ones, which avoids allocations.
void TableRows::reset(const ListUpdate::Counts& counts, CGFloat top, CGFloat estimatedHeight) {
  top_ = top;
  estimatedHeight_ = estimatedHeight;
  measuredSections_ = 0;
  sections_.resize(counts.size());
  for (size_t s = 0; s < counts.size(); ++s) {
    auto& section = sections_[s];
    section.top = top;
    section.header = section.footer = 0;
    section.count = counts[s];
    section.bottoms.clear();
    section.bottoms.reserve(size_t(counts[s]));
    top += CGFloat(counts[s]) * estimatedHeight;
  }
}
void TableRows::addHeader(CGFloat height) {
  auto& section = sections_[measuredSections_];
  if (measuredSections_) section.top = this->section(int64_t(measuredSections_) - 1).bottom();
  section.header = height;
}
void TableRows::addRow(CGFloat height) {
  auto& bottoms = sections_[measuredSections_].bottoms;
  bottoms.push_back((bottoms.empty() ? 0 : bottoms.back()) + height);
}
void TableRows::addFooter(CGFloat height) { sections_[measuredSections_++].footer = height; }
void TableRows::moveBy(CGFloat offset) {
  top_ += offset;
  for (auto& section : sections_) section.top += offset;
}

CGFloat TableRows::bottomOfFirstRows(const Section& section, int64_t count) const {
  auto measured = std::min(count, int64_t(section.bottoms.size()));
  return section.top + section.header + (measured ? section.bottoms[size_t(measured) - 1] : 0) +
         CGFloat(count - measured) * estimatedHeight_;
}
TableRows::Span TableRows::row(ItemIndex index) const {
  if (!index || !hasSection(index.section) || index.item >= sections_[size_t(index.section)].count) return {};
  auto& section = sections_[size_t(index.section)];
  CGFloat top = bottomOfFirstRows(section, index.item);
  return {top, bottomOfFirstRows(section, index.item + 1) - top};
}
TableRows::Span TableRows::header(int64_t section) const {
  if (!hasSection(section)) return {};
  return {sections_[size_t(section)].top, sections_[size_t(section)].header};
}
TableRows::Span TableRows::footer(int64_t section) const {
  if (!hasSection(section)) return {};
  auto& s = sections_[size_t(section)];
  return {bottomOfFirstRows(s, s.count), s.footer};
}
TableRows::Span TableRows::section(int64_t section) const {
  auto head = header(section);
  return {head.top, footer(section).bottom() - head.top};
}
CGFloat TableRows::bottom() const { return sections_.empty() ? top_ : section(sectionCount() - 1).bottom(); }

int64_t TableRows::sectionAt(CGFloat y) const {
  auto above = std::upper_bound(sections_.begin(), sections_.end(), y, [](CGFloat y, auto& s) { return y < s.top; });
  return std::max<int64_t>(0, above - sections_.begin() - 1);
}
std::vector<ItemIndex> TableRows::rowsIn(CGFloat top, CGFloat bottom) const {
  constexpr CGFloat tolerance = 1e-6;  // excludes rows that only touch the area, in spite of rounding errors
  top += tolerance;
  bottom -= tolerance;
  std::vector<ItemIndex> rows;
  for (auto s = sectionAt(top); s < sectionCount() && sections_[size_t(s)].top < bottom; ++s) {
    auto& section = sections_[size_t(s)];
    auto& bottoms = section.bottoms;
    CGFloat firstRowTop = section.top + section.header;
    auto row = std::upper_bound(bottoms.begin(), bottoms.end(), top - firstRowTop) - bottoms.begin();
    CGFloat rowTop = row ? bottoms[size_t(row) - 1] : 0;
    for (; row < int64_t(bottoms.size()) && firstRowTop + rowTop < bottom; rowTop = bottoms[size_t(row++)])
      if (bottoms[size_t(row)] > rowTop) rows.push_back({s, row});
  }
  return rows;
}
