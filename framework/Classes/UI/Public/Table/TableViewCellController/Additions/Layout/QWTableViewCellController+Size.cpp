// Calculates the size of a row.
#include <cfloat>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWViewCellCache.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Device/UIDevice.h"

// ---- widths

static bool hasFullWidthRows() {  // since version 7, rows of grouped tables are as wide as the table
  static const bool is = QWOSVersion()->doubleValue() >= 7;
  return is;
}
CGFloat QWTableViewCellController::computeTableViewCellViewSizeUsingTableView(const Ref<UITableView>& table) {
  CGFloat width = table->frame().size.width;
  if (hasFullWidthRows() || table->style() != UITableViewStyleGrouped) return width;
  if (!isTablet()) return width - 18;
  auto narrower = [&](CGFloat from, CGFloat margin) { return width - (margin - 2 * (int64_t(from - width) / 13)); };
  if (width > 716) return width - 90;
  if (width > 638) return narrower(716, 88);
  if (width > 624) return width - 76;
  if (width > 545) return narrower(624, 74);
  return width > 400 ? width - 62 : width - 20;
}
CGFloat QWTableViewCellController::computeTableViewCellMarginUsingTableView(const Ref<UITableView>& table) {
  if (hasFullWidthRows()) return 0;
  return (table->frame().size.width - computeTableViewCellViewSizeUsingTableView(table)) / 2;
}

CGFloat QWTableViewCellController::tableViewCellWidth() const {
  if (auto table = parentTableView()) return computeTableViewCellViewSizeUsingTableView(table);
  auto parentView = parentControllerView();
  return parentView ? parentView->frame().size.width : size().width;
}
CGFloat QWTableViewCellController::accessoryWidth() const {
  constexpr auto editableFlags = QWItemViewFlagEditable | QWItemViewFlagRemovable | QWItemViewFlagMovable;
  auto list = containerController();
  bool isEdited = list && list->editing() && flags() & editableFlags;
  if (auto view = isEdited ? editingAccessoryView() : accessoryViewInCell()) return view->frame().size.width;
  if (auto width = isEdited ? 0 : accessoryWidthFromStyleSheet()) return width;
  static constexpr CGFloat widths[] = {0, 30, 43, 30};
  return widths[(isEdited ? editingAccessoryType() : accessoryType()) & 3];
}
CGFloat QWTableViewCellController::editingWidth() const {
  constexpr auto editControlAndDeletion =
      UITableViewCellStateShowingEditControlMask | UITableViewCellStateShowingDeleteConfirmationMask;
  constexpr CGFloat editControlWidth = 32, reorderControlWidth = 44;
  auto list = containerController();
  if (!list || !list->editing()) return 0;
  auto width = flags() & QWItemViewFlagMovable ? reorderControlWidth : 0;
  if (!(flags() & QWItemViewFlagRemovable)) return width;
  auto cell = tableViewCell();
  bool showsDeleteButton = cell && cell->editingMask() == editControlAndDeletion;
  return width + editControlWidth + (showsDeleteButton ? UITableViewCell::deletionWidth : 0);
}
CGFloat QWTableViewCellController::contentViewWidth() const {
  auto parent = parentCellController();
  auto width = parent ? parent->computeContentViewSizeForSubCellController() : tableViewCellWidth();
  return width - accessoryWidth() - editingWidth();
}
CGFloat QWTableViewCellController::computeContentViewSizeForSubCellController() const {
  return tableViewCellWidth() - accessoryWidth() - editingWidth();
}

// ---- computing the size

CGSize QWTableViewCellController::computeSizeUsingTextDetailTextImage(const String& text, const String& detailText,
                                                                      const Ref<UIImage>& image) {
  auto style = cellStyle();
  if (style < QWTableViewCellStyleIPadForm || style > QWTableViewCellStyleSubtitle2) return size();
  auto frames = labelFrames({text, textStyle(), detailText, detailTextStyle(), image});
  auto insets = contentInsets();
  auto height = std::max(CGRectGetMaxY(frames.text), CGRectGetMaxY(frames.detail)) + insets.bottom;
  if (style == QWTableViewCellStyleSubtitle2 && image)
    height = std::max(height, image->size().height + insets.top + insets.bottom);
  return {tableViewCellWidth(), height};
}

CGSize QWTableViewCellController::computeSize() {
  invalidatedSize_ = false;
  if (cellStyle() == QWTableViewCellStyleCustomLayout) return computeCustomLayoutSize();
  return computeSizeUsingTextDetailTextImage(text(), detailText(), image());
}

// While an instance exists, changes of the row's content don't start another measurement.
struct QWTableViewCellController::MeasuringScope {
  explicit MeasuringScope(QWTableViewCellController& row)
      : row(row), wasMeasuring(std::exchange(row.isMeasuring_, true)) {}
  ~MeasuringScope() {
    row.isMeasuring_ = wasMeasuring;
    row.sizeMayHaveChanged_ = false;
  }
  QWTableViewCellController& row;
  bool wasMeasuring;
};

// Measures the content in the row's cell. A row without a cell uses a template cell, which all rows with the same
// identifier share.
CGSize QWTableViewCellController::computeContentSize(CGSize constraint) {
  if (measuresOwnContent()) return preferredSizeConstraintToSize(constraint);
  if (auto cell = tableViewCell()) return cell->preferedSizeConstraintToSize(constraint);
  auto size = setUpTemplateCell()->preferedSizeConstraintToSize(constraint);
  setView(nullptr);
  return size;
}
CGSize QWTableViewCellController::computeCustomLayoutSize() {
  MeasuringScope measuring(*this);
  auto zeroIfUnlimited = [](CGFloat length) { return length >= FLT_MAX ? 0 : length; };
  auto table = parentTableViewController();
  if (table && !table->orientation()) {
    auto height = computeContentSize({contentViewWidth(), FLT_MAX}).height;
    bool hasSeparator = table->tableView()->separatorStyle() != UITableViewCellSeparatorStyleNone;
    return {tableViewCellWidth(), height >= FLT_MAX ? 0 : height + hasSeparator};
  }
  auto parentView = parentControllerView();
  auto height = table ? contentViewWidth() : parentView ? parentView->frame().size.height : 0;
  return {zeroIfUnlimited(computeContentSize({FLT_MAX, height}).width), table ? tableViewCellWidth() : height};
}
Ref<QWUITableViewCell> QWTableViewCellController::setUpTemplateCell() {
  auto cache = QWViewCellCache::sharedInstance();
  auto cachedCell = as<QWUITableViewCell>(cache->reusableViewWithIdentifier(identifier()));
  auto cell = cachedCell ? cachedCell : make<QWUITableViewCell>(UITableViewCellStyleSubtitle, identifier());
  setView(cell);
  if (!cachedCell) {
    cell->setFrame(CGRectMake(0, 0, tableViewCellWidth(), 100));
    initView(cell);
    cache->setReusableViewForIdentifier(cell, identifier());
  }
  setupView(cell);
  return cell;
}

// ---- changes of the size

static bool calculatesSize(QWTableViewCellStyle style) { return style >= QWTableViewCellStyleIPadForm; }

void QWTableViewCellController::invalidateSize() {
  sizeMayHaveChanged_ = true;
  if (isInSetup_ || isMeasuring_ || !calculatesSize(cellStyle())) return;
  sizeMayHaveChanged_ = false;
  if (sizeFromBlockOrContent() == size()) return;
  setInvalidatedSize(true);
  super::invalidateSize();
}
CGSize QWTableViewCellController::sizeFromBlockOrContent() { return sizeBlock() ? sizeBlock()(this) : computeSize(); }

CGSize QWTableViewCellController::measuredSize() {
  if (!invalidatedSize_) return size();
  MeasuringScope measuring(*this);
  setSizeNotifyingContainerForUpdate(sizeFromBlockOrContent(), false);
  invalidatedSize_ = false;
  return size();
}
