#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "framework/Classes/Styles/NSMutableDictionary+QWStyleParsing.h"
#include "framework/Classes/UI/Private/NSMutableDictionary+QWTableViewCellControllerStyle.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/Layout/TextStyle.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Graphics/UIColor.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Text/TextControl.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(QWTableViewCellController)

// ---- initialisation

void QWTableViewCellController::postInit() {
  super::postInit();
  flags_ = QWItemViewFlagSelectable | QWItemViewFlagEditable;
  selectionStyle_ = UITableViewCellSelectionStyleBlue;
  componentsRatio_ = isTablet() ? 2.0 / 3 : 1.0 / 3;
  horizontalSpace_ = 10;
  verticalSpace_ = 5;
  contentInsets_ = {10, 10, 10, 10};
}
void QWTableViewCellController::dealloc() {
  if (cacheLayoutBindingContextId_) removeAllBindingsForContext(cacheLayoutBindingContextId_);
  super::dealloc();
}
String QWTableViewCellController::cacheLayoutBindingContextId() {
  if (!cacheLayoutBindingContextId_) cacheLayoutBindingContextId_ = format("<%p>_SpecialStyleLayout", this);
  return cacheLayoutBindingContextId_;
}

// ---- table and cell

Ref<QWUITableViewCell> QWTableViewCellController::tableViewCell() const {
  auto currentView = view();
  auto cell = as<QWUITableViewCell>(currentView);
  if (currentView && !cell) assertionFailure("Invalid view type");
  return cell;
}
static Ref<QWUITableViewCell> checkedCell(const Ref<UIView>& view) {
  auto cell = as<QWUITableViewCell>(view);
  if (!cell) assertionFailure("Invalid view type");
  return cell;
}
Ref<QWTableViewController> QWTableViewCellController::parentTableViewController() const {
  return as<QWTableViewController>(containerController());
}
Ref<UITableView> QWTableViewCellController::parentTableView() const {
  auto table = parentTableViewController();
  return table ? table->tableView() : nullptr;
}

static Ref<TextControl> focusedTextControl(const Ref<UIView>& cell) {
  auto focus = cell && cell->window() ? as<UIView>(cell->window()->firstResponder()) : nullptr;
  return focus && focus->isDescendantOfView(cell) ? as<TextControl>(focus) : nullptr;
}
void QWTableViewCellController::scrollToRow() {
  auto table = parentTableView();
  if (!table) return assertionFailure("invalid parent controller class");
  auto visibleArea = UIEdgeInsetsInsetRect(table->bounds(), table->contentInset());
  bool fits = table->rectForRowAtIndexPath(indexPath()).size.height <= visibleArea.size.height;
  if (auto focusedControl = fits ? nullptr : focusedTextControl(view()))
    return focusedControl->showCaret();  // the caret may be far from the middle of such a high row
  table->scrollToRowAtIndexPathAtScrollPositionAnimated(indexPath(), UITableViewScrollPositionMiddle, true);
}
void QWTableViewCellController::scrollToRowAfterDelay(double seconds) {
  performSelectorWithObjectAfterDelay(this, "scrollToRow", nullptr, seconds);
}

// ---- content

String QWTableViewCellController::text() const { return text_; }
String QWTableViewCellController::detailText() const { return detailText_; }
Ref<UIImage> QWTableViewCellController::image() const { return image_; }
UITableViewCellAccessoryType QWTableViewCellController::accessoryType() const { return accessoryType_; }
Ref<UIView> QWTableViewCellController::accessoryView() const { return accessoryView_; }
UITableViewCellAccessoryType QWTableViewCellController::editingAccessoryType() const { return editingAccessoryType_; }
Ref<UIView> QWTableViewCellController::editingAccessoryView() const { return editingAccessoryView_; }
UITableViewCellSelectionStyle QWTableViewCellController::selectionStyle() const { return selectionStyle_; }

template <class T>
bool QWTableViewCellController::storeIfChanged(T& member, const T& value, const char* key) {
  if (member == value) return false;
  change(key, [&] { member = value; });
  return true;
}

static void setTextIfChanged(const Ref<UILabel>& label, const String& text) {
  if (label && label->text() != text) label->setText(text);
}
static void setImageIfChanged(const Ref<UIImageView>& view, const Ref<UIImage>& image) {
  if (view->image() != image) view->setImage(image);
}
void QWTableViewCellController::setText(String text) {
  if (!storeIfChanged(text_, text, "text")) return;
  if (auto cell = tableViewCell()) setTextIfChanged(cell->textLabel(), text);
  updateLayoutAndSize();
}
void QWTableViewCellController::setDetailText(String text) {
  if (!storeIfChanged(detailText_, text, "detailText")) return;
  if (auto cell = tableViewCell()) setTextIfChanged(cell->detailTextLabel(), text);
  updateLayoutAndSize();
}
void QWTableViewCellController::setImage(Ref<UIImage> image) {
  if (!storeIfChanged(image_, image, "image")) return;
  if (auto cell = tableViewCell()) setImageIfChanged(cell->imageView(), image);
  updateLayoutAndSize();
}
void QWTableViewCellController::updateLayout(const Object&) {
  if (auto cell = tableViewCell()) cell->setNeedsLayout();
}
void QWTableViewCellController::updateLayoutAndSize() {
  updateLayout(nullptr);
  invalidateSize();
}

// An accessory view of the row replaces the one from the style sheet. The cell stores the latter and shows it again
// afterwards.
static constexpr Attached<Weak<UIView>> rowAccessory{"accessoryOfRow"};
static constexpr Attached<Ref<UIView>> styleSheetAccessory{"accessoryOfSheet"};
static constexpr Attached<Weak<QWUITableViewCell>> cellOfAccessory{"cellOfAccessory"};

static void showAccessory(const Ref<QWUITableViewCell>& cell, const Ref<UIView>& view,
                          UITableViewCellAccessoryType type) {
  auto previousView = rowAccessory(*cell);
  if (view != previousView) {
    if (view) {
      auto previousCell = cellOfAccessory(*view).get();  // the row's previous cell may still show the view
      if (previousCell && rowAccessory(*previousCell) == view)
        showAccessory(previousCell, nullptr, UITableViewCellAccessoryNone);
      cellOfAccessory.set(*view, cell);
    }
    if (!previousView) styleSheetAccessory.set(*cell, cell->accessoryView());
    rowAccessory.set(*cell, view);
    cell->setAccessoryView(view ? view : styleSheetAccessory(*cell));
  }
  if (!view) cell->setAccessoryType(type);
}
static void showEditingAccessory(const Ref<QWUITableViewCell>& cell, const Ref<UIView>& view,
                                 UITableViewCellAccessoryType type) {
  if (cell->editingAccessoryView() != view) cell->setEditingAccessoryView(view);
  if (!view) cell->setEditingAccessoryType(type);
}
void QWTableViewCellController::updateAccessory() {
  auto cell = tableViewCell();
  if (cell) showAccessory(cell, accessoryViewInCell(), accessoryType_);
  if (!cell || !cell->editing()) invalidateSize();
}
void QWTableViewCellController::updateEditingAccessory() {
  auto cell = tableViewCell();
  if (!cell) return;
  showEditingAccessory(cell, editingAccessoryView_, editingAccessoryType_);
  if (cell->editing()) invalidateSize();
}
void QWTableViewCellController::setAccessoryType(UITableViewCellAccessoryType type) {
  if (storeIfChanged(accessoryType_, type, "accessoryType")) updateAccessory();
}
void QWTableViewCellController::setAccessoryView(Ref<UIView> view) {
  if (storeIfChanged(accessoryView_, view, "accessoryView")) updateAccessory();
}
void QWTableViewCellController::setEditingAccessoryType(UITableViewCellAccessoryType type) {
  if (storeIfChanged(editingAccessoryType_, type, "editingAccessoryType")) updateEditingAccessory();
}
void QWTableViewCellController::setEditingAccessoryView(Ref<UIView> view) {
  if (storeIfChanged(editingAccessoryView_, view, "editingAccessoryView")) updateEditingAccessory();
}

UITableViewCellSelectionStyle QWTableViewCellController::effectiveSelectionStyle() const {
  return flags() & QWItemViewFlagSelectable ? selectionStyle_ : UITableViewCellSelectionStyleNone;
}
void QWTableViewCellController::updateSelectionStyle() {
  auto cell = tableViewCell();
  if (!cell) return;
  cell->setSelectionStyle(effectiveSelectionStyle());
  applyStyle();
}
void QWTableViewCellController::setSelectionStyle(UITableViewCellSelectionStyle style) {
  if (storeIfChanged(selectionStyle_, style, "selectionStyle")) updateSelectionStyle();
}
void QWTableViewCellController::setFlags(uint64_t flags) {
  if (flags == flags_) return;
  super::setFlags(flags);
  updateSelectionStyle();
}

void QWTableViewCellController::setName(String name) {
  if (name != this->name()) super::setName(name);
}
void QWTableViewCellController::setValue(Object value) {
  auto previousValue = this->value();
  if (previousValue == value || (previousValue && previousValue->isEqual(value))) return;
  super::setValue(value);
  onValueChanged();
  if (auto cell = tableViewCell(); cell && cell->superview()) invalidateSize();
}
void QWTableViewCellController::setIndexPath(IndexPath path) {
  super::setIndexPath(path);
  if (auto cell = view(); cell && cell->superview()) reapplyStyleForBackgroundViews();
}

// ---- cell style and insets

static bool hasEntry(const MutableDictionary& style, Key key) { return style && style->objectForKey(key); }

QWTableViewCellStyle QWTableViewCellController::cellStyle() const {
  auto style = const_cast<QWTableViewCellController*>(this)->controllerStyle();
  return hasEntry(style, "cellStyle") ? ::cellStyle(style) : cellStyle_;
}
void QWTableViewCellController::setCellStyle(QWTableViewCellStyle style) {
  if (storeIfChanged(cellStyle_, style, "cellStyle")) invalidateSize();
}
UIEdgeInsets QWTableViewCellController::contentInsets() const {
  auto style = const_cast<QWTableViewCellController*>(this)->controllerStyle();
  return hasEntry(style, "contentInsets") ? edgeInsetsForKey(style, "contentInsets") : contentInsets_;
}
void QWTableViewCellController::setContentInsets(UIEdgeInsets insets) {
  change("contentInsets", [&] { contentInsets_ = insets; });
}

// ---- creating the cell

String QWTableViewCellController::identifier() {
  if (identifier_ && !QWResourceManager::isResourceManagerConnected()) return identifier_;
  auto style = controllerStyle();
  if (createCallback()) {
    runCallback(createCallback());
    if (hasEntry(style, "cellStyle")) setCellStyle(::cellStyle(style));
  }
  identifier_ =
      format("%@-<%p>-[%@]-<%ld>", isa().name(), style.root(), name() ? name() : String(""), int64_t(cellStyle()));
  return identifier_;
}

Ref<QWUITableViewCell> QWTableViewCellController::cellWithStyle(QWTableViewCellStyle style) {
  if (auto rowStyle = controllerStyle(); hasEntry(rowStyle, "cellStyle")) style = ::cellStyle(rowStyle);
  setCellStyle(style);
  auto platformStyle = style == QWTableViewCellStyleIPadForm || style == QWTableViewCellStyleIPhoneForm
                           ? UITableViewCellStyleValue1
                       : style >= QWTableViewCellStyleSubtitle2 ? UITableViewCellStyleSubtitle
                                                                : UITableViewCellStyle(style);
  return make<QWUITableViewCell>(platformStyle, identifier(), this);
}
Ref<QWUITableViewCell> QWTableViewCellController::loadCell() { return cellWithStyle(cellStyle_); }
Ref<UIView> QWTableViewCellController::loadView() {
  auto cell = loadCell();
  setView(cell);
  initView(cell);
  layoutCell(cell);
  return cell;
}
void QWTableViewCellController::setView(Ref<UIView> view) {
  super::setView(view);
  if (auto cell = as<QWUITableViewCell>(view)) cell->setDelegate(this);
}
void QWTableViewCellController::leaveView(const Ref<UIView>& view) {
  auto cell = as<QWUITableViewCell>(view);
  if (cell && cell->editingMask() == UITableViewCellStateShowingDeleteConfirmationMask)
    if (auto table = parentTableViewController())
      table->tableViewCellControllerHidesDeletionAtIndexPath(this, indexPath());
  super::leaveView(view);
}

void QWTableViewCellController::initView(const Ref<UIView>& view) {
  if (cacheLayoutBindingContextId_) removeAllBindingsForContext(cacheLayoutBindingContextId_);
  auto cell = checkedCell(view);
  if (!cell) return;
  initTableViewCell(cell);
  super::initView(view);
}

static void setTextStyle(const Ref<UILabel>& label, const Dictionary& style) {
  label->setFont(fontIn(style));
  label->setTextAlignment(NSTextAlignment(numberIn(style, QWDynamicLayoutTextAlignment)));
  label->setNumberOfLines(numberIn(style, QWDynamicLayoutNumberOfLines));
}
void QWTableViewCellController::initTableViewCell(Cell cell) {
  auto style = cellStyle();
  auto standardStyles = standardTextStyles(style);
  if (standardStyles && !cell->detailTextLabel()) cell->setDetailTextLabel(make<UILabel>(CGRectMake(0, 0, 100, 44)));
  auto text = cell->textLabel(), detail = cell->detailTextLabel();
  for (auto& label : {text, detail})
    if (label) label->setBackgroundColor(UIColor::clearColor());
  if (!standardStyles) return;

  setTextStyle(text, standardStyles->text);
  setTextStyle(detail, standardStyles->detail);
  bool isSubtitle = style == QWTableViewCellStyleSubtitle2;
  text->setAutoresizingMask(isSubtitle ? UIViewAutoresizingFlexibleBottomMargin : UIViewAutoresizingNone);
  detail->setAutoresizingMask(isSubtitle ? UIViewAutoresizingFlexibleTopMargin : UIViewAutoresizingNone);
  if (isSubtitle) return;
  auto black = UIColor::blackColor(), blue = UIColor::colorWithRedGreenBlueAlpha(0.22, 0.33, 0.53, 1);
  bool isTabletForm = style == QWTableViewCellStyleIPadForm;
  text->setTextColor(isTabletForm ? blue : black);
  detail->setTextColor(isTabletForm ? black : blue);
}

// ---- showing the row in a cell

static const Ref<QWCallback>& standardLayout() {
  static const auto& callback = *new Ref<QWCallback>(QWCallback::callbackWithBlock([](const Object& row) {
    UIView::performWithoutAnimation([&] { as<QWTableViewCellController>(row)->performLayout(); });
    return Object();
  }));
  return callback;
}
void QWTableViewCellController::setupView(const Ref<UIView>& view) {
  isInSetup_ = true;
  reapplyStyleForBackgroundViews();
  if (!layoutCallback()) setLayoutCallback(standardLayout());
  if (auto cell = checkedCell(view)) {
    cell->setIndentationLevel(indentationLevel());
    cell->setSelectionStyle(effectiveSelectionStyle());
    setTextIfChanged(cell->textLabel(), text_);
    setTextIfChanged(cell->detailTextLabel(), detailText_);
    setImageIfChanged(cell->imageView(), image_);
    showAccessory(cell, accessoryViewInCell(), accessoryType_);
    showEditingAccessory(cell, editingAccessoryView_, editingAccessoryType_);
    cell->setNeedsLayout();
    setupCell(cell);
  }
  super::setupView(view);
  isInSetup_ = false;
  if (sizeMayHaveChanged_) invalidateSize();
}
void QWTableViewCellController::rotateViewAnimated(const Ref<UIView>& view, bool animated) {
  setInvalidatedSize(true);
  super::rotateViewAnimated(view, animated);
  if (auto cell = as<QWUITableViewCell>(view)) rotateCellAnimated(cell, animated);
}
void QWTableViewCellController::layoutCell(Cell) { runCallback(layoutCallback()); }

void QWTableViewCellController::viewDidAppear(const Ref<UIView>& view) {
  auto cell = checkedCell(view);
  if (cell && !isViewAppeared()) cellDidAppear(cell);
  super::viewDidAppear(view);
}
void QWTableViewCellController::viewDidDisappear() {
  if (!isViewAppeared()) return;
  cellDidDisappear();
  super::viewDidDisappear();
}

// ---- selection

void QWTableViewCellController::didSelect() {
  auto table = parentTableViewController();
  if (table && !table->stickySelectionEnabled()) {
    if (!parentCellController())
      table->tableView()->deselectRowAtIndexPathAnimated(indexPath(), true);
    else if (auto cell = tableViewCell()) {
      cell->setHighlightedAnimated(false, false);
      cell->setSelectedAnimated(false, false);
    }
  }
  didSelectRow();
  super::didSelect();
}
