#include "framework/Classes/UI/Public/Table/QWTableView.h"

#include "framework/Classes/UI/Public/Table/QWTableViewController.h"

IMPLEMENT(QWTableView)

void QWTableView::init(CGRect frame) {  // the initialiser with a style also calls this one
  super::init(frame);
  postInit();
}

void QWTableView::beginUpdates() {
  if (numberOfUpdates_++ == 0) super::beginUpdates();
}
void QWTableView::endUpdates() {
  if (--numberOfUpdates_ == 0) super::endUpdates();
}

void QWTableView::layoutSubviews() {
  auto list = as<QWTableViewController>(Object(delegate()));
  auto layOut = [&] {
    struct Layouting {
      explicit Layouting(QWTableView& table) : table(table) { table.isLayouting_ = true; }
      ~Layouting() { table.isLayouting_ = false; }
      QWTableView& table;
    } layouting(*this);
    super::layoutSubviews();
  };
  list ? list->runLayout(layOut) : layOut();
  if (!std::exchange(sizeChangedWhileReloading_, false)) return;  // reset before the update, which may set it again
  performWithoutAnimation([&] {
    if (list) return list->updateSizes();
    beginUpdates();
    endUpdates();
  });
}

void QWTableView::setFrame(CGRect frame) {
  changeFrameAndInvalidateSizes([&] { super::setFrame(frame); });
}
void QWTableView::setBounds(CGRect bounds) {
  changeFrameAndInvalidateSizes([&] { super::setBounds(bounds); });
}
void QWTableView::changeFrameAndInvalidateSizes(FunctionRef<void()> change) {
  auto previousWidth = bounds().size.width;
  change();
  if (bounds().size.width == previousWidth) return;
  if (auto list = as<QWTableViewController>(Object(delegate()))) list->invalidateSizes();
}
