#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWViewControllerCellController.h"

#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "framework/Classes/UI/Public/Controllers/Containers/UIViewController+QWContainerViewController.h"

IMPLEMENT(QWViewControllerCellController)

void QWViewControllerCellController::dealloc() {
  setViewController(nullptr);
  super::dealloc();
}

// ---- the view controller

Ref<UIViewController> QWViewControllerCellController::viewController() const { return viewController_; }
void QWViewControllerCellController::setViewController(Ref<UIViewController> controller) {
  if (controller == viewController_) return;
  setViewControllerAppeared(false);
  if (viewController_) setContainerViewController(*viewController_, nullptr);
  change("viewController", [&] { viewController_ = controller; });
  if (controller) setContainerViewController(*controller, containerController());
}
void QWViewControllerCellController::setContainerController(Ref<QWCollectionViewController> list) {
  super::setContainerController(list);
  if (viewController_) setContainerViewController(*viewController_, list);
}
String QWViewControllerCellController::identifier() {
  if (!viewController_) return super::identifier();
  auto controllerName =
      viewController_->isa().property("name") ? as<NSString>(viewController_->valueForKey("name")) : nullptr;
  return format("%@-%@-%@", super::identifier(), viewController_->isa().name(),
                controllerName ? controllerName : String(""));
}

// ---- the cell. A reused cell may still contain the view of another row's view controller.

static constexpr Attached<Weak<UIView>> hostedView{"hostedView"};

void QWViewControllerCellController::setupCell(Cell cell) {
  super::setupCell(cell);
  if (!viewController_) return;
  auto hosted = viewController_->view(), content = cell->contentView();
  if (auto previousView = hostedView(*content);
      previousView && previousView != hosted && previousView->superview() == content)
    previousView->removeFromSuperview();
  hostedView.set(*content, hosted);
  auto insets = contentInsets();
  auto bounds = content->bounds();
  hosted->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  hosted->setFrame(CGRectIntegral(
      {{bounds.origin.x + insets.left, bounds.origin.y + insets.top},
       {bounds.size.width - insets.left - insets.right, bounds.size.height - insets.top - insets.bottom}}));
  setViewControllerAppeared(true);
  content->addSubview(hosted);
  content->setClipsToBounds(true);
  cell->setClipsToBounds(true);
  setupViewControllerView(hosted);
}
void QWViewControllerCellController::setView(Ref<UIView> view) {
  super::setView(view);
  if (!view) setViewControllerAppeared(false);  // the row has lost its cell
}
void QWViewControllerCellController::cellDidAppear(Cell cell) {
  super::cellDidAppear(cell);
  setViewControllerAppeared(true);
}
void QWViewControllerCellController::cellDidDisappear() {
  super::cellDidDisappear();
  setViewControllerAppeared(false);
}
void QWViewControllerCellController::setViewControllerAppeared(bool appears) {
  if (!viewController_ || controllerHasBeenInitialized() == appears) return;
  setControllerHasBeenInitialized(appears);
  viewController_->beginAppearanceTransitionAnimated(appears, false);
  viewController_->endAppearanceTransition();
}
