// Positions in a QWGridView as index paths: the column is the section.
#pragma once
#include "platform/Runtime/Values/NSIndexPath.h"

inline IndexPath indexPathForRowColumn(uint64_t row, uint64_t column) {
  return NSIndexPath::indexPathForRowInSection(int64_t(row), int64_t(column));
}
inline int64_t column(const IndexPath& path) { return path->section(); }
