#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Lists/ListCell.h"

IMPLEMENT(QWCollectionCellController)

// ---- creation and destruction

void QWCollectionCellController::init() {
  NSObject::init();
  postInit();
}
void QWCollectionCellController::postInit() {
  flags_ = QWItemViewFlagAll;
  size_ = {320, 44};
}
void QWCollectionCellController::dealloc() {
  runCallback(deallocCallback());
  if (auto currentView = view()) leaveView(currentView);
  clearBindingsContext(this);
  super::dealloc();
}

// `callback` is passed by value, because running it may replace the member that holds it.
void QWCollectionCellController::runCallback(Ref<QWCallback> callback) {
  if (callback) callback->execute(this);
}

// ---- position

IndexPath QWCollectionCellController::indexPath() const {
  if (position_ == Position()) return {};
  if (!indexPath_ || Position{indexPath_->row(), indexPath_->section()} != position_)
    indexPath_ = NSIndexPath::indexPathForRowInSection(position_.row, position_.section);
  return indexPath_;
}
void QWCollectionCellController::setIndexPath(IndexPath path) {
  write<0>(position_, path ? Position{path->row(), path->section()} : Position(), "indexPath");
}
void QWCollectionCellController::setRowAndSection(int64_t row, int64_t section) {
  Position to{row, section};
  // An item with a view is updated even if its position is unchanged, because its appearance may depend on its
  // neighbours.
  if (!view_ && to == position_) return;
  if (!view_) return write<0>(position_, to, "indexPath");
  KeepAlive alive(this);  // subclasses update their view in `setIndexPath`, which may release this controller
  setIndexPath(NSIndexPath::indexPathForRowInSection(row, section));
}

// ---- the view

Ref<UIView> QWCollectionCellController::view() const { return view_; }
void QWCollectionCellController::setView(Ref<UIView> view) {
  if (auto previousView = this->view(); previousView && previousView != view) leaveView(previousView);
  write<0>(view_, view, "view");
}
// Removes the bindings of a cell, because they belong to the item that it has shown, and the cell may show another item
// next. Other views keep their bindings, which may have been created by other code.
void QWCollectionCellController::leaveView(const Ref<UIView>& view) {
  runCallback(leaveCallback());
  if (is<ListCell>(view)) clearBindingsContext(view);
}

String QWCollectionCellController::identifier() {
  runCallback(createCallback());
  return format("%@-<%p>-[%@]", isa().name(), controllerStyle().root(), name() ? name() : String(""));
}
Ref<UIView> QWCollectionCellController::loadView() {
  assertionFailure("To implement in subclass");
  return {};
}
void QWCollectionCellController::initView(const Ref<UIView>& view) {
  setView(view);  // the callback reads the new view from this controller
  runCallback(viewInitCallback());
  applyStyleToView(view);
}
void QWCollectionCellController::setupView(const Ref<UIView>&) {
  if (!isControllerStyleApplied_) applyControllerStyle();
  isControllerStyleApplied_ = true;
  runCallback(setupCallback());
}

void QWCollectionCellController::viewDidAppear(const Ref<UIView>&) {
  if (isViewAppeared()) return;
  runCallback(viewDidAppearCallback());
  setIsViewAppeared(true);
}
void QWCollectionCellController::viewDidDisappear() {
  if (!isViewAppeared()) return;
  runCallback(viewDidDisappearCallback());
  setIsViewAppeared(false);
}

// The controller whose item a view shows. It is stored in the view, because a controller can't detect that its view has
// been reused for another item.
static constexpr Attached<Weak<QWCollectionCellController>> controllerOfView{"cellController"};

Ref<QWCollectionCellController> cellControllerOf(const UIView& view) {
  auto controller = controllerOfView(view);
  return controller && controller->view().root() == &view ? controller : nullptr;
}
void bindView(const Ref<UIView>& view, const Ref<QWCollectionCellController>& controller) {
  auto previousController = cellControllerOf(*view);
  if (previousController && previousController != controller) previousController->setView(nullptr);
  controllerOfView.set(*view, controller);
}

// ---- user actions

void QWCollectionCellController::didSelect() { runCallback(selectionCallback()); }
void QWCollectionCellController::didSelectAccessoryView() { runCallback(accessorySelectionCallback()); }
void QWCollectionCellController::didBecomeFirstResponder() { runCallback(becomeFirstResponderCallback()); }
void QWCollectionCellController::didResignFirstResponder() { runCallback(resignFirstResponderCallback()); }

// ---- size

CGSize QWCollectionCellController::size() const { return size_; }
void QWCollectionCellController::setSize(CGSize size) { setSizeNotifyingContainerForUpdate(size, true); }
void QWCollectionCellController::setSizeNotifyingContainerForUpdate(CGSize size, bool notifies) {
  if (size == size_) return;
  change("size", [&] {
    size_ = size;
    auto list = notifies ? containerController() : nullptr;
    if (list) list->updateSizeForControllerAtIndexPath(indexPath());
  });
}
void QWCollectionCellController::invalidateSize() {
  if (auto list = containerController()) list->updateSizeForControllerAtIndexPath(indexPath());
}

[[maybe_unused]] static const bool described = describe<QWCollectionCellController>(
    {{"flags", BIT_LABELS(QWItemViewFlags, QWItemViewFlagNone, QWItemViewFlagSelectable, QWItemViewFlagEditable,
                          QWItemViewFlagRemovable, QWItemViewFlagMovable, QWItemViewFlagAll, QWTableViewCellFlagNone,
                          QWTableViewCellFlagSelectable, QWTableViewCellFlagEditable, QWTableViewCellFlagRemovable,
                          QWTableViewCellFlagMovable, QWTableViewCellFlagAll)}});
