#include "framework/Classes/UI/Public/Table/QWTableViewCellController.h"

#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

IMPLEMENT(QWTableViewCellController)

void QWTableViewCellController::postInit() {
  super::postInit();
  setInvalidatedSize(true);
}
Ref<UIView> QWTableViewCellController::loadView() {
  auto cell = make<UITableViewCell>(UITableViewCellStyleDefault, identifier());
  initView(cell);
  return cell;
}

CGSize QWTableViewCellController::measuredSize() {
  setSizeHasBeenQueriedByTableView(true);
  if (invalidatedSize()) {
    auto block = sizeBlock();
    setSizeNotifyingContainerForUpdate(block ? block(this) : computeSize(), false);
    setInvalidatedSize(false);
  }
  setSizeHasBeenQueriedByTableView(false);
  return size();
}

bool QWTableViewCellController::isGrouped() const {
  auto table = tableView();
  return table && table->style() == UITableViewStyleGrouped;
}

uint64_t QWTableViewCellController::viewCornerStyleWithStyle(View, Style) {
  if (!isGrouped()) return QWStyleViewCornerTypeNone;
  return (isFirst() ? QWStyleViewCornerTypeTop : QWStyleViewCornerTypeNone) |
         (isLast() ? QWStyleViewCornerTypeBottom : QWStyleViewCornerTypeNone);
}
int64_t QWTableViewCellController::viewBorderStyleWithStyle(View, Style) {
  if (!isGrouped()) return QWStyleViewBorderLocationNone;
  return QWStyleViewBorderLocationLeft | QWStyleViewBorderLocationRight |
         (isFirst() ? QWStyleViewBorderLocationTop : QWStyleViewBorderLocationNone) |
         (isLast() ? QWStyleViewBorderLocationBottom : QWStyleViewBorderLocationNone);
}
int64_t QWTableViewCellController::viewSeparatorStyleWithStyle(View, Style) {
  return isLast() ? QWStyleViewSeparatorLocationNone : QWStyleViewSeparatorLocationBottom;
}
Ref<UIColor> QWTableViewCellController::separatorColorForViewWithStyle(View, Style style) {
  if (auto own = separatorColor(style)) return own;
  auto table = tableView();
  auto color = table ? table->separatorColor() : Ref<UIColor>();
  return color ? color : UIColor::clearColor();
}
bool QWTableViewCellController::objectShouldReplaceViewWithDescriptorWithStyle(
    const Object& owner, const QWClassPropertyDescriptor& property, Style style) {
  auto& name = *property.name();
  return is<UITableViewCell>(owner) && !isEmpty(style) &&
         (name.isEqualToString("backgroundView") || name.isEqualToString("selectedBackgroundView"));
}
