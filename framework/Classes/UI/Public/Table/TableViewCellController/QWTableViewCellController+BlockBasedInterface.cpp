// Wraps blocks as callbacks, so a row can be customised without a subclass.
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

template <class Block>
static Ref<QWCallback> callbackFor(const Block& block) {
  if (!block) return {};
  return QWCallback::callbackWithBlock([block](const Object& object) {
    auto row = as<QWTableViewCellController>(object);
    if constexpr (std::is_same_v<Block, QWTableViewCellBlock>)
      block(row, row->tableViewCell());
    else
      block(row);
    return Object();
  });
}
void QWTableViewCellController::setInitBlock(const QWTableViewCellBlock& block) {
  setViewInitCallback(callbackFor(block));
}
void QWTableViewCellController::setSetupBlock(const QWTableViewCellBlock& block) {
  setSetupCallback(callbackFor(block));
}
void QWTableViewCellController::setLayoutBlock(const QWTableViewCellBlock& block) {
  setLayoutCallback(callbackFor(block));
}
void QWTableViewCellController::setViewDidAppearBlock(const QWTableViewCellBlock& block) {
  setViewDidAppearCallback(callbackFor(block));
}
void QWTableViewCellController::setViewDidDisappearBlock(const QWTableViewCellBlock& block) {
  setViewDidDisappearCallback(callbackFor(block));
}
void QWTableViewCellController::setLeaveBlock(const QWTableViewCellBlock& block) {
  setLeaveCallback(callbackFor(block));
}
void QWTableViewCellController::setSelectionBlock(const QWTableViewCellControllerBlock& block) {
  setSelectionCallback(callbackFor(block));
}
void QWTableViewCellController::setAccessorySelectionBlock(const QWTableViewCellControllerBlock& block) {
  setAccessorySelectionCallback(callbackFor(block));
}
void QWTableViewCellController::setBecomeFirstResponderBlock(const QWTableViewCellControllerBlock& block) {
  setBecomeFirstResponderCallback(callbackFor(block));
}
void QWTableViewCellController::setResignFirstResponderBlock(const QWTableViewCellControllerBlock& block) {
  setResignFirstResponderCallback(callbackFor(block));
}
void QWTableViewCellController::setRemoveBlock(const QWTableViewCellControllerBlock& block) {
  setRemoveCallback(callbackFor(block));
}
void QWTableViewCellController::setDeallocBlock(const QWTableViewCellControllerBlock& block) {
  setDeallocCallback(callbackFor(block));
}
