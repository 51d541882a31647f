// The position of a cell in a QWCollectionViewGridLayout, as an index path with three indexes: page, row and cell.
#pragma once
#include "platform/Runtime/Values/NSIndexPath.h"

inline IndexPath indexPathForGridPageRowCell(uint64_t page, uint64_t row, uint64_t cell) {
  return make<NSIndexPath>(std::vector{int64_t(page), int64_t(row), int64_t(cell)});
}
inline uint64_t gridPage(const IndexPath& path) { return uint64_t(path->indexAtPosition(0)); }
inline uint64_t gridRow(const IndexPath& path) { return uint64_t(path->indexAtPosition(1)); }
inline uint64_t gridCell(const IndexPath& path) { return uint64_t(path->indexAtPosition(2)); }
