#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewContentCellController.h"

IMPLEMENT(QWTableViewContentCellController)

void QWTableViewContentCellController::init(const Ref<QWCollectionCellContentViewController>& content) {
  super::init();
  setCellStyle(QWTableViewCellStyleCustomLayout);
  setContentViewController(content);
  if (content) content->setCollectionCellController(this);
}
CGSize QWTableViewContentCellController::preferredSizeConstraintToSize(CGSize size) {
  auto content = contentViewController();
  if (!content) return {};
  return preferredSizeOfContent(*this, *content, size,
                                [&] { return make<QWUITableViewCell>(UITableViewCellStyleSubtitle, identifier()); });
}
