// A table row that the user is dragging to another position.
#pragma once
#include "platform/UIKit/Lists/TableRows.h"

class UITableViewCell;

struct RowDrag {
  ItemIndex from, to, proposed;
  CGFloat top, height;   // of the dragged row, as it is drawn
  CGFloat fingerOffset;  // the distance from the row's top to the finger
  Weak<UITableViewCell> cell;

  // Returns how far another row moves to make room for the dragged one. A section's header counts as the row before its
  // first one, and its footer as the row after its last one.
  CGFloat displacementOf(ItemIndex index) const;
  // Returns the index that the table proposes for the dragged row: that of the row that its center covers. In another
  // section, it is inserted after that row if the center covers the lower half.
  ItemIndex targetIndex(const TableRows& rows, const ListUpdate::Counts& counts) const;
};
