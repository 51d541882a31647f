// What the application's tables know of every row.
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

inline constexpr Attached<Object> rowKey{"key"};  // under which a managed table keeps the row's value
inline constexpr Attached<Object> controllerQVDStyle{"controllerQVDStyle"};  // that an object table has for its class

CGFloat rowHeight(const QWTableViewCellController& row);
void setRowHeight(QWTableViewCellController& row, CGFloat height);
inline CGFloat heightForRow(const QWTableViewCellController& row) { return rowHeight(row); }

bool isEditable(const QWTableViewCellController& row);
bool isRemovable(const QWTableViewCellController& row);
bool isMovable(const QWTableViewCellController& row);

// What object tables ask; the dictionary is read with QVDNSDictionary+TableViewAttributes.h. Classes of rows answer for
// an object before there is a row for it: what the viewer may do with it (nothing, unless they say so), and its size.
inline constexpr Open<uint64_t(Class&, const Object&, const Dictionary&)> flagsForObjectWithParams{
    "flagsForObject:withParams:"};
inline constexpr Open<CGSize(Class&, const Object&, const Dictionary&)> rowSizeForObjectWithParams{
    "rowSizeForObject:withParams:"};
// The row arranges its cell for the shape of the table.
inline constexpr Open<void(QWTableViewCellController&, const Ref<QWUITableViewCell>&, const Dictionary&, bool)>
    rotateCellWithParamsAnimated{"rotateCell:withParams:animated:"};
