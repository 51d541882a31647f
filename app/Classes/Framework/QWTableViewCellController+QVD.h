// Properties and operations that the application's tables add to every row.
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

inline constexpr Attached<Object> rowKey{"key"};  // the key of the row's value in a managed table
inline constexpr Attached<Object> controllerQVDStyle{"controllerQVDStyle"};  // the style that an object table sets

CGFloat rowHeight(const QWTableViewCellController& row);
void setRowHeight(QWTableViewCellController& row, CGFloat height);
inline CGFloat heightForRow(const QWTableViewCellController& row) { return rowHeight(row); }

bool isEditable(const QWTableViewCellController& row);
bool isRemovable(const QWTableViewCellController& row);
bool isMovable(const QWTableViewCellController& row);

// Object tables call these on a row's class, because the object may not have a row yet. The first returns what the
// viewer may do with the row (nothing by default), and the second returns its size.
// QVDNSDictionary+TableViewAttributes.h reads the dictionary.
inline constexpr Open<uint64_t(Class&, const Object&, const Dictionary&)> flagsForObjectWithParams{
    "flagsForObject:withParams:"};
inline constexpr Open<CGSize(Class&, const Object&, const Dictionary&)> rowSizeForObjectWithParams{
    "rowSizeForObject:withParams:"};
// Arranges the row's cell for the orientation of the table.
inline constexpr Open<void(QWTableViewCellController&, const Ref<QWUITableViewCell>&, const Dictionary&, bool)>
    rotateCellWithParamsAnimated{"rotateCell:withParams:animated:"};
