#include "framework/Classes/UI/Public/Collection/QWCollectionCellContentViewController.h"

#include <algorithm>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWViewCellCache.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/UIKit/Lists/ListCell.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(QWCollectionCellContentViewController)

Ref<UIView> contentOfCell(const Ref<UIView>& cell) {
  auto known = as<ListCell>(cell);
  return known ? known->contentView() : cell;
}

// ---- creation and destruction

void QWCollectionCellContentViewController::init(const String& nibName, const Ref<NSBundle>& bundle) {
  super::init(nibName, bundle);
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "styleManagerDidUpdate:", QWStyleManagerDidReloadNotification, nullptr);
}
void QWCollectionCellContentViewController::dealloc() {
  clearBindingsContext(this);
  super::dealloc();
}

// ---- the item

Ref<QWCollectionCellController> QWCollectionCellContentViewController::collectionCellController() const {
  return collectionCellController_;
}
void QWCollectionCellContentViewController::setCollectionCellController(Ref<QWCollectionCellController> controller) {
  change("collectionCellController", [&] { collectionCellController_ = controller; });
  setContainerViewController(*this, controller ? controller->containerController() : nullptr);
}
Object QWCollectionCellContentViewController::value() const {
  auto item = collectionCellController();
  return item ? item->value() : nullptr;
}
IndexPath QWCollectionCellContentViewController::indexPath() const {
  auto item = collectionCellController();
  return item ? item->indexPath() : nullptr;
}
Ref<QWCollectionViewController> QWCollectionCellContentViewController::collectionViewController() const {
  auto item = collectionCellController();
  return item ? item->containerController() : nullptr;
}
Ref<UIView> QWCollectionCellContentViewController::contentViewCell() const {
  auto item = collectionCellController();
  return item ? item->view() : nullptr;
}
Ref<UIView> QWCollectionCellContentViewController::contentView() const {
  auto list = collectionViewController();
  return list ? list->contentView() : nullptr;
}

// ---- the view

Ref<UIView> QWCollectionCellContentViewController::view() const {
  return reusableView_ ? reusableView_ : super::view();
}
bool QWCollectionCellContentViewController::isViewLoaded() const { return reusableView_ || super::isViewLoaded(); }
void QWCollectionCellContentViewController::prepareForReuseUsingContentViewContentViewCell(const Ref<UIView>& content,
                                                                                           const Ref<UIView>&) {
  setReusableView(content);
}
void QWCollectionCellContentViewController::attachToCell(const Ref<UIView>& cell) {
  prepareForReuseUsingContentViewContentViewCell(contentOfCell(cell), cell);
}

// ---- style

String QWCollectionCellContentViewController::reuseIdentifier() {
  return format("%@-<%p>", isa().name(), controllerStyle(this).root());
}
static bool isStyled(const Object& object) {
  auto style = appliedStyle(*object);
  return style && !isEmpty(style);
}
void QWCollectionCellContentViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (!isStyled(this)) {
    auto contentStyle = controllerStyle(this);
    applyStyleByIntrospectionToObjectAppliedStackDelegate(isa(), contentStyle, this, make<NSMutableSet>(), nullptr);
    appliedStyle.set(*this, contentStyle);
  }
  if (!isStyled(view())) applyStyleToSubViews();
  observeLayoutChanges();
}
void QWCollectionCellContentViewController::applyStyleToSubViews() {
  auto contentStyle = controllerStyle(this);
  // The view is styled before the cell. Styling a cell also styles the views inside it, except for those that already
  // have a style.
  findAndApplyStyleFromStylesheetPropertyName(view(), contentStyle, "view");
  if (auto cell = contentViewCell(); cell && !isStyled(cell)) {
    appliedStyle.set(*cell, nullptr);
    findAndApplyStyleFromStylesheetPropertyName(cell, contentStyle, "contentViewCell");
  }
}
// Makes the list measure the item again when its content changes size.
void QWCollectionCellContentViewController::observeLayoutChanges() {
  layoutBox(view()).setInvalidatedLayoutBlock([weak = Weak<QWCollectionCellContentViewController>(this)](auto&) {
    auto self = weak.get();
    auto list = self ? self->collectionViewController() : nullptr;
    if (!list || self->isComputingSize() || !self->view()->window()) return;
    self->collectionCellController()->setInvalidatedSize(true);  // otherwise the list gets the cached size
    list->updateSizeForControllerAtIndexPath(self->indexPath());
  });
}

void QWCollectionCellContentViewController::styleManagerDidUpdate(const Object& notification) {
  if (as<NSNotification>(notification)->object() == styleManager(this)) resourceManagerReloadUI(*this);
}
static void reloadAndMeasure(UIViewController& controller) {
  resourceManagerReloadUI.callSuper<QWCollectionCellContentViewController>(controller);
  DispatchQueue::mainQueue()->async([content = Ref<QWCollectionCellContentViewController>::known(&controller)] {
    if (auto item = content->collectionCellController()) item->invalidateSize();
  });
}

// ---- size

CGSize QWCollectionCellContentViewController::preferredSizeConstraintToSize(CGSize size) {
  if (!isViewLoaded()) return {};
  auto wasComputingSize = isComputingSize();
  setIsComputingSize(true);
  auto& box = layoutBox(view());
  auto currentSize = view()->bounds().size;
  auto preferredSize = box.layoutBoxes() && box.layoutBoxes()->count()
                           ? box.preferredSizeConstraintToSize(size)
                           : CGSize{std::min(size.width, currentSize.width), std::min(size.height, currentSize.height)};
  setIsComputingSize(wasComputingSize);
  return preferredSize;
}

CGSize preferredSizeOfContent(QWCollectionCellController& item, QWCollectionCellContentViewController& content,
                              CGSize size, FunctionRef<Ref<UIView>()> newCell) {
  content.setIsComputingSize(true);
  CGSize preferredSize;
  if (auto cell = item.view()) {
    item.setupView(cell);
    preferredSize = content.preferredSizeConstraintToSize(size);
  } else {
    auto cache = QWViewCellCache::sharedInstance();
    auto identifier = item.identifier();
    auto measuringCell = cache->reusableViewWithIdentifier(identifier);
    if (!measuringCell) {
      measuringCell = newCell();
      item.setView(measuringCell);
      item.initView(measuringCell);
      cache->setReusableViewForIdentifier(measuringCell, identifier);
    }
    measuringCell->setFrame({{}, size});
    measuringCell->layoutIfNeeded();
    item.setView(measuringCell);
    item.setupView(measuringCell);
    preferredSize = content.preferredSizeConstraintToSize(size);
    item.viewDidDisappear();
    item.setView(nullptr);
  }
  content.setIsComputingSize(false);
  return preferredSize;
}

[[maybe_unused]] static const bool extended =
    QWCollectionCellContentViewController::theClass().extend({operation<reloadAndMeasure>("resourceManagerReloadUI")});
