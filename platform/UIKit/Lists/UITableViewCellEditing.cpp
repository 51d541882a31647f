// The edges of a table cell: accessories, and the controls that show while its row is edited.
#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIFont.h"
#include "platform/Runtime/UnderWay.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Device/SystemWords.h"
#include "platform/UIKit/Gestures/UILongPressGestureRecognizer.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

// ---- states

bool UITableViewCell::editing() const { return editing_; }
void UITableViewCell::setEditing(bool editing) { setEditingAnimated(editing, false); }
void UITableViewCell::setEditingAnimated(bool editing, bool animated) { changeState(editing, false, animated); }
void UITableViewCell::setConfirmingDeletion(bool confirming, bool animated) {
  changeState(editing_, confirming, animated);
}
void UITableViewCell::willTransitionToState(uint64_t) {}

static constexpr double transition = 0.3;
namespace {
struct Transition {
  const UITableViewCell* cell;
};
}  // namespace

void UITableViewCell::changeState(bool editing, bool confirming, bool animated) {
  bool hasControl = editing && editingStyle_ != UITableViewCellEditingStyleNone;
  uint64_t to = (hasControl ? UITableViewCellStateShowingEditControlMask : UITableViewCellStateDefaultMask) |
                (confirming ? UITableViewCellStateShowingDeleteConfirmationMask : UITableViewCellStateDefaultMask);
  bool transits = to != state_;
  if (transits) willTransitionToState(to);
  auto changes = [&] {
    if (editing != editing_) change("editing", [&] { editing_ = editing; });
    state_ = to;
    confirming_ = confirming;
    slideOffset_ = confirming && !hasControl ? deletionWidth : 0;
    setNeedsLayout();
    layoutIfNeeded();
  };
  if (confirming && !deleteButton_) addDeleteButton();
  if (animated && window()) {
    layoutIfNeeded();
    UnderWay<Transition> now{{this}};
    UIView::animateWithDurationAnimationsCompletion(
        transition, changes, [this, cell = Ref<UITableViewCell>(this)](bool) { removeUnusedControls(); });
  } else {
    changes();
    removeUnusedControls();
  }
  if (transits) didTransitionToState(to);
}
void UITableViewCell::setSlideOffset(CGFloat way) {
  if (!deleteButton_) addDeleteButton();
  slideOffset_ = std::max(0.0, way);
  setNeedsLayout();
}

void UITableViewCell::addDeleteButton() {
  auto button = UIButton::buttonWithType(UIButtonTypeCustom);
  button->setFrame(CGRectMake(bounds().size.width, 0, deletionWidth, bounds().size.height));
  button->setBackgroundColor(UIColor::colorWithRedGreenBlueAlpha(1, 0.23, 0.19, 1));
  button->setTitleForState(systemWord("Delete"), UIControlStateNormal);
  button->titleLabel()->setFont(UIFont::systemFontOfSize(17));
  button->titleLabel()->setAdjustsFontSizeToFitWidth(true);
  button->setContentEdgeInsets({0, 6, 0, 6});
  button->addTargetActionForControlEvents(this, "confirm", UIControlEventTouchUpInside);
  addSubview(deleteButton_ = button);
}
void UITableViewCell::addReorderControl() {
  updateMark(grip_, true, CellMark::Kind::Grip, nullptr);
  auto press = make<UILongPressGestureRecognizer>(Object(superview()), "dragRow:");
  press->setMinimumPressDuration(0);
  grip_->addGestureRecognizer(press);
}
void UITableViewCell::removeUnusedControls() {
  auto drop = [](auto& view) {
    if (view) view->removeFromSuperview();
    view = nullptr;
  };
  if (!confirming_ && !slideOffset_) drop(deleteButton_);
  if (!(state_ & UITableViewCellStateShowingEditControlMask)) drop(editControl_);
  if (!showsGrip()) drop(grip_);
}

// ---- what the viewer does

void UITableViewCell::tapEditControl() {
  auto table = as<UITableView>(superview());
  if (!table) return;
  if (editingStyle_ == UITableViewCellEditingStyleInsert)
    return table->commitEditing(this, UITableViewCellEditingStyleInsert);
  table->setCellConfirmingDeletion(confirming_ ? nullptr : this);
}
void UITableViewCell::confirm() {
  if (auto table = as<UITableView>(superview())) table->commitEditing(this, UITableViewCellEditingStyleDelete);
}
void UITableViewCell::tapDetails() {
  if (auto table = as<UITableView>(superview())) table->handleAccessoryTap(this);
}

// ---- accessories

Ref<UIView> UITableViewCell::accessoryView() const { return accessoryView_; }
Ref<UIView> UITableViewCell::editingAccessoryView() const { return editingAccessoryView_; }
void UITableViewCell::setAccessoryView(Ref<UIView> view) {
  replaceAccessoryView("accessoryView", accessoryView_, view);
}
void UITableViewCell::setEditingAccessoryView(Ref<UIView> view) {
  replaceAccessoryView("editingAccessoryView", editingAccessoryView_, view);
}
void UITableViewCell::replaceAccessoryView(const char* key, Ref<UIView>& slot, const Ref<UIView>& view) {
  auto former = slot;
  change(key, [&] { slot = view; });
  if (former && former != view && former->superview() == this) former->removeFromSuperview();
  setNeedsLayout();
}

// The accessory keeps to the edge; what it covers of the content there is margin.
void UITableViewCell::layOutAccessory() {
  constexpr CGFloat margin = 10;
  auto shown = editing_ ? editingAccessoryView_ : accessoryView_,
       other = editing_ ? accessoryView_ : editingAccessoryView_;
  if (other && other != shown && other->superview() == this) other->removeFromSuperview();
  auto type = shown ? UITableViewCellAccessoryNone : editing_ ? editingAccessoryType_ : accessoryType_;
  static constexpr CellMark::Kind kinds[] = {{}, CellMark::Kind::Arrow, CellMark::Kind::Details, CellMark::Kind::Check};
  updateMark(accessory_, type != UITableViewCellAccessoryNone, kinds[type & 3], "tapDetails");
  rightInset_ = showsGrip() ? grip_->width() : 0;
  CGFloat width = shown ? shown->frame().size.width : accessory_ ? accessory_->width() : 0;
  auto size = bounds().size;
  CGFloat x = size.width - slideOffset_ - rightInset_ - width;
  if (accessory_) accessory_->setFrame(CGRectMake(x, 0, width, size.height));
  if (shown) {
    if (shown->superview() != this) addSubview(shown);
    CGFloat height = shown->frame().size.height;
    shown->setFrame(CGRectMake(x - margin, std::round((size.height - height) / 2), width, height));
  }
  rightInset_ += width;
}
void UITableViewCell::updateMark(Ref<CellMark>& slot, bool wanted, CellMark::Kind kind, const char* action) {
  if (slot && (!wanted || slot->kind() != kind)) {
    slot->removeFromSuperview();
    slot = nullptr;
  }
  if (!wanted || slot) return;
  bool isOnLeft = kind == CellMark::Kind::Delete || kind == CellMark::Kind::Insert;
  UIView::performWithoutAnimation([&] {  // it slides in from its edge
    slot = make<CellMark>(kind);
    auto size = bounds().size;
    slot->setFrame(CGRectMake(isOnLeft ? -slot->width() : size.width, 0, slot->width(), size.height));
  });
  if (action) slot->addTargetActionForControlEvents(this, action, UIControlEventTouchUpInside);
  addSubview(slot);
}

// ---- layout

CGRect UITableViewCell::contentRect() const {
  auto size = bounds().size;
  CGFloat deletion =
      confirming_ && !slideOffset_ ? std::max(0.0, deletionWidth - rightInset_) : 0;  // over grip and accessory
  CGFloat line = tableSettings_.separator ? 1 / contentScaleFactor() : 0;
  return CGRectMake(leftInset_ - slideOffset_, 0, std::max(0.0, size.width - leftInset_ - rightInset_ - deletion),
                    std::max(0.0, size.height - line));
}
// Lines that break elsewhere can't glide there: content that gets another width fades into what it will be, on its way.
static void fadeInto(const Ref<UIView>& content, CGRect place) {
  auto layer = content->layer();
  auto former = layer->frame();
  if (place.size.width == former.size.width) return;
  UIView::transitionWithViewDurationOptionsAnimationsCompletion(
      content, transition, UIViewAnimationOptionTransitionCrossDissolve,
      [&] {
        UIView::performWithoutAnimation([&] {
          content->setFrame(place);
          content->layoutIfNeeded();
          layer->setFrame(former);
        });
        layer->setFrame(place);
      },
      nullptr);
}
void UITableViewCell::layoutSubviews() {
  auto size = bounds().size;
  bool hasControl = state_ & UITableViewCellStateShowingEditControlMask;
  if (hasControl) {
    bool inserts = editingStyle_ == UITableViewCellEditingStyleInsert;
    updateMark(editControl_, true, inserts ? CellMark::Kind::Insert : CellMark::Kind::Delete, "tapEditControl");
  }
  if (showsGrip() && !grip_) addReorderControl();
  auto place = [&](CellMark& mark, CGFloat x) { mark.setFrame(CGRectMake(x, 0, mark.width(), size.height)); };
  leftInset_ = hasControl ? editControl_->width() : 0;
  if (editControl_) place(*editControl_, hasControl ? 0 : -editControl_->width());
  if (grip_) place(*grip_, size.width - (showsGrip() ? grip_->width() : 0));
  layOutAccessory();
  bool transits = UnderWay<Transition>::find([&](auto& t) { return t.cell == this; });
  if (transits) fadeInto(contentView(), contentRect());
  ListCell::layoutSubviews();
  transits ? UIView::performWithoutAnimation([&] { layOutTexts(); }) : layOutTexts();
  layOutSeparator();
  if (deleteButton_) {
    CGFloat shown = slideOffset_ ? slideOffset_ : confirming_ ? deletionWidth : 0;
    deleteButton_->setFrame(CGRectMake(size.width - shown, 0, std::max(deletionWidth, shown), size.height));
    bringSubviewToFront(deleteButton_);
  }
}

void UITableViewCell::setTableSettings(const TableSettings& setting) {
  bool same = setting.separator == tableSettings_.separator && setting.indent == tableSettings_.indent &&
              setting.movable == tableSettings_.movable;
  tableSettings_ = setting;
  if (!same) setNeedsLayout();
}
void UITableViewCell::layOutSeparator() {
  if (!tableSettings_.separator && !separator_) return;
  if (!separator_) {
    separator_ = make<CALayer>();
    separator_->setZPosition(1);  // over the content
    layer()->addSublayer(separator_);
  }
  separator_->setHidden(!tableSettings_.separator);
  if (!tableSettings_.separator) return;
  CGFloat line = 1 / contentScaleFactor();
  CATransaction::begin();
  if (!layer()->animationForKey("bounds"))
    CATransaction::setDisableActions(true);  // it moves with the row's edge alone
  separator_->setBackgroundColor(tableSettings_.separator->CGColor());
  separator_->setFrame(CGRectMake(tableSettings_.indent, bounds().size.height - line,
                                  std::max(0.0, bounds().size.width - tableSettings_.indent), line));
  CATransaction::commit();
}
