#include "framework/Classes/UI/Public/Collection/QWCollectionContentCellController.h"

#include "framework/Classes/UI/Public/Collection/QWCollectionViewCell.h"

IMPLEMENT(QWCollectionContentCellController)

void QWCollectionContentCellController::init(const Ref<QWCollectionCellContentViewController>& content) {
  super::init();
  setContentViewController(content);
  if (content) content->setCollectionCellController(this);
}
CGSize QWCollectionContentCellController::preferredSizeConstraintToSize(CGSize size) {
  auto content = contentViewController();
  if (!content) return {};
  return preferredSizeOfContent(*this, *content, size, [] { return make<QWCollectionViewCell>(); });
}
