// A row that the viewer moves: where it came from, where it would go, and how the others make room.
#pragma once
#include "platform/UIKit/Lists/TableRows.h"

class UITableViewCell;

struct RowDrag {
  ListPlace from, to, proposed;
  CGFloat top, height;   // as it shows
  CGFloat fingerOffset;  // from there to the finger
  Weak<UITableViewCell> cell;

  // Headers count as the row before the first one of their section, footers as one after the last.
  CGFloat displacementOf(ListPlace place) const;
  // What lies under the middle of the row. In another section it may be the place behind the last row.
  ListPlace targetPlace(const TableRows& rows, const ListUpdate::Counts& counts) const;
};
