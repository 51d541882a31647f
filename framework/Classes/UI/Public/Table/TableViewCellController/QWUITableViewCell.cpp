#include "framework/Classes/UI/Public/Table/TableViewCellController/QWUITableViewCell.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Views/UIImageView.h"

IMPLEMENT(QWUITableViewCell)

static constexpr int64_t disclosureTag = 8888991, checkMarkTag = 8888992;

// ---- initialisation

Ref<QWUITableViewCell> QWUITableViewCell::sharedInstance() { return ::sharedInstance<QWUITableViewCell>(); }
Object QWUITableViewCell::newSharedInstance(Class& receiver) {
  auto cell = as<QWUITableViewCell>(receiver.allocate());
  cell->init(UITableViewCellStyleSubtitle, format("shared%@", receiver.name()));
  return cell;
}
void QWUITableViewCell::init(UITableViewCellStyle style, const String& reuseIdentifier) {
  super::init(style, reuseIdentifier);
  setShowsReorderControl(true);
}
void QWUITableViewCell::init(UITableViewCellStyle style, const String& reuseIdentifier,
                             const Ref<QWTableViewCellController>& delegate) {
  init(style, reuseIdentifier);
  setDelegate(delegate);
}
void QWUITableViewCell::dealloc() {
  if (syncControllerViewBindingContextId_) removeAllBindingsForContext(syncControllerViewBindingContextId_);
  clearBindingsContext(this);
  super::dealloc();
}
String QWUITableViewCell::syncControllerViewBindingContextId() {
  if (!syncControllerViewBindingContextId_)
    syncControllerViewBindingContextId_ = format("syncControllerViewBindingContextId<%p>", this);
  return syncControllerViewBindingContextId_;
}

// ---- accessories

Ref<UIImage> QWUITableViewCell::disclosureIndicatorImage() const { return disclosureImages_.normal; }
Ref<UIImage> QWUITableViewCell::highlightedDisclosureIndicatorImage() const { return disclosureImages_.highlighted; }
Ref<UIImage> QWUITableViewCell::checkMarkImage() const { return checkMarkImages_.normal; }
Ref<UIImage> QWUITableViewCell::highlightedCheckMarkImage() const { return checkMarkImages_.highlighted; }
Ref<UIButton> QWUITableViewCell::disclosureButton() const { return disclosureButton_; }

void QWUITableViewCell::setDisclosureIndicatorImage(Ref<UIImage> image) {
  change("disclosureIndicatorImage", [&] { disclosureImages_.normal = image; });
  if (accessoryType() == UITableViewCellAccessoryDisclosureIndicator)
    showAccessoryImages(disclosureImages_, disclosureTag);
}
void QWUITableViewCell::setCheckMarkImage(Ref<UIImage> image) {
  change("checkMarkImage", [&] { checkMarkImages_.normal = image; });
  if (accessoryType() == UITableViewCellAccessoryCheckmark) showAccessoryImages(checkMarkImages_, checkMarkTag);
}
void QWUITableViewCell::setHighlightedDisclosureIndicatorImage(Ref<UIImage> image) {
  change("highlightedDisclosureIndicatorImage", [&] { disclosureImages_.highlighted = image; });
  if (auto mark = accessoryImageViewWithTag(disclosureTag)) mark->setHighlightedImage(image);
}
void QWUITableViewCell::setHighlightedCheckMarkImage(Ref<UIImage> image) {
  change("highlightedCheckMarkImage", [&] { checkMarkImages_.highlighted = image; });
  if (auto mark = accessoryImageViewWithTag(checkMarkTag)) mark->setHighlightedImage(image);
}
void QWUITableViewCell::setDisclosureButton(Ref<UIButton> button) {
  change("disclosureButton", [&] { disclosureButton_ = button; });
  if (accessoryType() == UITableViewCellAccessoryDetailDisclosureButton) setAccessoryView(button);
}

Ref<UIImageView> QWUITableViewCell::accessoryImageViewWithTag(int64_t tag) const {
  auto mark = as<UIImageView>(accessoryView());
  return mark && mark->tag() == tag ? mark : nullptr;
}
void QWUITableViewCell::showAccessoryImages(const AccessoryImages& images, int64_t tag) {
  auto mark = accessoryImageViewWithTag(tag);
  if (!images.normal) return mark ? setAccessoryView(nullptr) : void();
  if (!mark) {
    mark = make<UIImageView>();
    mark->setTag(tag);
  }
  mark->setImage(images.normal);
  mark->setHighlightedImage(images.highlighted);
  mark->sizeToFit();
  setAccessoryView(mark);
}
void QWUITableViewCell::setAccessoryType(UITableViewCellAccessoryType type) {
  bool isCustomAccessory = accessoryImageViewWithTag(disclosureTag) || accessoryImageViewWithTag(checkMarkTag) ||
                           (disclosureButton_ && accessoryView() == disclosureButton_);
  if (type != accessoryType() && isCustomAccessory) setAccessoryView(nullptr);
  if (type == UITableViewCellAccessoryDisclosureIndicator && disclosureImages_.normal)
    showAccessoryImages(disclosureImages_, disclosureTag);
  else if (type == UITableViewCellAccessoryCheckmark && checkMarkImages_.normal)
    showAccessoryImages(checkMarkImages_, checkMarkTag);
  else if (type == UITableViewCellAccessoryDetailDisclosureButton && disclosureButton_)
    setAccessoryView(disclosureButton_);
  super::setAccessoryType(type);
}

// ---- editing state and highlight

uint64_t QWUITableViewCell::editingMask() const { return editingMask_; }
void QWUITableViewCell::setEditingMask(uint64_t mask) {
  constexpr auto editControlAndDeletion =
      UITableViewCellStateShowingEditControlMask | UITableViewCellStateShowingDeleteConfirmationMask;
  auto previousMask = editingMask_;
  if (mask == previousMask) return;
  change("editingMask", [&] { editingMask_ = mask; });
  auto row = delegate();
  if (row && (mask == editControlAndDeletion || previousMask == editControlAndDeletion))
    row->invalidateSize();  // the Delete button takes space from the texts
}
void QWUITableViewCell::willTransitionToState(uint64_t state) {
  super::willTransitionToState(state);
  auto row = delegate();
  if (auto table = row ? row->parentTableViewController() : nullptr) {
    if (state == UITableViewCellStateShowingDeleteConfirmationMask)
      table->tableViewCellControllerDisplaysDeletionAtIndexPath(row, row->indexPath());
    else if (editingMask_ == UITableViewCellStateShowingDeleteConfirmationMask && !state)
      table->tableViewCellControllerHidesDeletionAtIndexPath(row, row->indexPath());
  }
  setEditingMask(state);
}

// Brings a highlighted cell to the front, because its highlight may overlap the neighbouring cells.
void QWUITableViewCell::setHighlightedAnimated(bool highlighted, bool animated) {
  super::setHighlightedAnimated(highlighted, animated);
  auto table = as<UITableView>(superview());
  if (!highlighted || selectionStyle() == UITableViewCellSelectionStyleNone || !table) return;
  auto subviews = table->subviews();
  for (auto i = subviews->count(); i--;)
    if (auto frontCell = as<UITableViewCell>(subviews[i])) return table->insertSubviewAboveSubview(this, frontCell);
}

// ---- size and layout

CGSize QWUITableViewCell::preferedSizeConstraintToSize(CGSize constraint) {
  auto row = delegate();
  if (row && row->measuresOwnContent()) return row->preferredSizeConstraintToSize(constraint);
  auto box = existingLayoutBox(*contentView());
  if (!box || !box->layoutBoxes() || !box->layoutBoxes()->count()) return {FLT_MAX, FLT_MAX};
  box->invalidateLayout();
  return box->preferredSizeConstraintToSize(constraint);
}
double QWUITableViewCell::preferedHeightConstraintToWidth(double width) {
  return preferedSizeConstraintToSize({width, FLT_MAX}).height;
}
double QWUITableViewCell::preferedWidthConstraintToHeight(double height) {
  return preferedSizeConstraintToSize({FLT_MAX, height}).width;
}

void QWUITableViewCell::layoutSubviews() {
  super::layoutSubviews();
  auto row = delegate();
  if (row && row->layoutCallback()) row->layoutCell(this);
}

namespace {
// Invalidates the row's size when the layout of its cell's content is invalidated.
class CellContentBox : public ViewLayoutBox {
 public:
  explicit CellContentBox(UIView& view) : ViewLayoutBox(view) {
    setInvalidatedLayoutBlock([](const Object& content) {
      auto cell = as<QWUITableViewCell>(as<UIView>(content)->superview());
      auto row = cell ? cell->delegate() : nullptr;
      if (row) row->invalidateSize();
    });
  }
};
}  // namespace
[[maybe_unused]] static const bool extended =
    UITableViewCellContentView::theClass().extend({newLayoutBox.implementedBy<newLayoutBoxOf<CellContentBox>>()});
