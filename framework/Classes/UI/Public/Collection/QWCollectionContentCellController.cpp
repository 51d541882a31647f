#include "framework/Classes/UI/Public/Collection/QWCollectionContentCellController.h"

#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewCell.h"

IMPLEMENT(QWCollectionContentCellController)

void QWCollectionContentCellController::init(const Ref<QWCollectionCellContentViewController>& content) {
  init();
  setContentViewController(content);
  if (content) content->setCollectionCellController(this);
}
void QWCollectionContentCellController::dealloc() {
  endContent();
  if (auto content = contentViewController()) setContainerViewController(*content, nullptr);
  super::dealloc();
}

// The content finds its style and its navigation through the list.
void QWCollectionContentCellController::setContainerController(Ref<QWCollectionViewController> list) {
  super::setContainerController(list);
  if (auto content = contentViewController()) setContainerViewController(*content, list);
}
String QWCollectionContentCellController::identifier() {
  auto content = contentViewController();
  return format("%@_%@", super::identifier(), content ? content->reuseIdentifier() : "");
}

// ---- the content in its cell

void QWCollectionContentCellController::initView(const Ref<UIView>& cell) {
  super::initView(cell);
  auto content = contentViewController();
  if (!content) return;
  content->showIn(cell);
  content->viewDidLoad();
}
void QWCollectionContentCellController::setupView(const Ref<UIView>& cell) {
  endContent();
  auto content = contentViewController();
  if (content) {
    content->showIn(cell);
    content->viewWillAppear(false);
  }
  super::setupView(cell);
  if (content) content->viewDidAppear(false);
  setIsContentViewDidAppear(true);
}
void QWCollectionContentCellController::viewDidAppear(const Ref<UIView>& cell) {
  super::viewDidAppear(cell);
  if (contentViewController() && !isContentViewDidAppear()) setupView(cell);
}
void QWCollectionContentCellController::viewDidDisappear() {
  super::viewDidDisappear();
  endContent();
}
void QWCollectionContentCellController::endContent() {
  auto content = contentViewController();
  if (!content || !isContentViewDidAppear()) return;
  setIsContentViewDidAppear(false);
  content->viewWillDisappear(false);
  content->viewDidDisappear(false);
  content->leaveCell();
}
void QWCollectionContentCellController::setView(Ref<UIView> cell) {
  super::setView(cell);
  if (!cell) viewDidDisappear();
}

// ---- style and size

void QWCollectionContentCellController::applyStyle() {
  super::applyStyle();
  if (!view() || !contentViewController()) return;
  auto content = contentOfCell(view());
  layoutBox(content).setSizeToFitLayoutBoxes(false);
  appliedStyle.set(*content, nullptr);  // for the content to style itself
}
CGSize QWCollectionContentCellController::preferredSizeConstraintToSize(CGSize size) {
  auto content = contentViewController();
  if (!content) return {};
  return preferredSizeOfContent(*this, *content, size, [] { return make<QWCollectionViewCell>(); });
}
