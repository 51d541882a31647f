#include "platform/UIKit/Lists/RowDrag.h"

#include <algorithm>

CGFloat RowDrag::displacementOf(ItemIndex index) const {
  bool isOneSection = from.section == to.section;
  if (from < index && (index < to || (index == to && isOneSection))) return -height;
  return to <= index && index < from ? height : 0;
}

ItemIndex RowDrag::targetIndex(const TableRows& rows, const ListUpdate::Counts& counts) const {
  CGFloat middle = top + height / 2;
  auto rowsUnderMiddle = rows.rowsIn(middle, middle + 0.1);
  if (!rowsUnderMiddle.empty()) {
    auto index = rowsUnderMiddle.front();
    auto row = rows.row(index);
    if (index.section != from.section && middle > row.top + row.height / 2) ++index.item;
    return index;
  }
  auto section = rows.sectionAt(middle);
  bool isAbove = middle < rows.header(section).bottom();
  if (isAbove && section > 0 && section <= from.section) return {section - 1, counts[size_t(section) - 1]};
  int64_t last = counts[size_t(section)] - (section == from.section);
  return {section, isAbove ? 0 : last};
}
