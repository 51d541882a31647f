// The controls at the edges of a table cell: accessories, and those for deleting, inserting and moving its row.
#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIFont.h"
#include "platform/Runtime/WorkInProgress.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Device/SystemWords.h"
#include "platform/UIKit/Gestures/UILongPressGestureRecognizer.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

// ---- states

bool UITableViewCell::editing() const { return editing_; }
// Setting the property takes the same path as an animated change, with the animation off.
void UITableViewCell::setEditing(bool editing) { setEditingAnimated(editing, false); }
// Passes false for `confirming`, so each change of the editing mode also hides the Delete button.
void UITableViewCell::setEditingAnimated(bool editing, bool animated) { changeEditingState(editing, false, animated); }
// Keeps the current editing mode and changes only the confirmation, so an edited row keeps its
// control while its Delete button comes and goes.
void UITableViewCell::setConfirmingDeletion(bool confirming, bool animated) {
  changeEditingState(editing_, confirming, animated);
}
void UITableViewCell::willTransitionToState(uint64_t) {}

static constexpr double transitionDuration = 0.3;
namespace {
// Marks a cell whose animated change is being laid out. `layoutSubviews` looks for this record to
// decide whether the content has to cross-fade.
struct Transition {
  const UITableViewCell* cell;
};
}  // namespace

// All changes of the editing mode and of the confirmation end up here, which keeps `state_`,
// `confirming_` and `slideOffset_` consistent. An edited row with a delete control that also shows
// its button has state 1 | 2 = 3, while a swiped row outside of editing has state 2.
void UITableViewCell::changeEditingState(bool editing, bool confirming, bool animated) {
  bool hasControl = editing && editingStyle_ != UITableViewCellEditingStyleNone;
  uint64_t newState =
      (hasControl ? UITableViewCellStateShowingEditControlMask : UITableViewCellStateDefaultMask) |
      (confirming ? UITableViewCellStateShowingDeleteConfirmationMask : UITableViewCellStateDefaultMask);
  bool changesState = newState != state_;
  // Called before any field changes, so an override still reads the old values from `state()` and
  // `editing()`.
  if (changesState) willTransitionToState(newState);
  auto changes = [&] {
    if (editing != editing_) change("editing", [&] { editing_ = editing; });
    state_ = newState;
    confirming_ = confirming;
    // Without an edit control, the content moves aside by 75 to make room for the button. With
    // one, the content stays at its place and `contentRect` makes it narrower instead.
    slideOffset_ = confirming && !hasControl ? deletionWidth : 0;
    setNeedsLayout();
    // The layout must run inside this block. If it were left for later, the new frames would be
    // set outside of the animation.
    layoutIfNeeded();
  };
  // Added before the animation starts, so that the button has a frame beyond the right edge from
  // which it can slide in.
  if (confirming && !deleteButton_) addDeleteButton();
  if (animated && window()) {
    // Finishes layout that is still pending, so that only the changes of this transition are
    // animated.
    layoutIfNeeded();
    WorkInProgress<Transition> transition{{this}};
    // Controls that are no longer needed stay until the animation is over, because they slide out
    // during it. The captured reference keeps the cell alive until then.
    UIView::animateWithDurationAnimationsCompletion(
        transitionDuration, changes, [this, cell = Ref<UITableViewCell>(this)](bool) { removeUnusedControls(); });
  } else {
    changes();
    removeUnusedControls();
  }
  // Follows directly after the changes. If they are animated, the animation is still running at
  // this point.
  if (changesState) didTransitionToState(newState);
}
// Changes neither `state_` nor `confirming_`; the caller settles these with
// `setConfirmingDeletion` when the swipe ends. Negative offsets become 0, so the content can't be
// pulled to the right of its normal place. There is no upper limit, and `layoutSubviews` widens
// the button to fill the gap.
void UITableViewCell::setSlideOffset(CGFloat offset) {
  if (!deleteButton_) addDeleteButton();
  slideOffset_ = std::max(0.0, offset);
  setNeedsLayout();
}

void UITableViewCell::addDeleteButton() {
  auto button = UIButton::buttonWithType(UIButtonTypeCustom);
  button->setFrame(CGRectMake(bounds().size.width, 0, deletionWidth, bounds().size.height));
  button->setBackgroundColor(UIColor::colorWithRedGreenBlueAlpha(1, 0.23, 0.19, 1));
  button->setTitleForState(systemWord("Delete"), UIControlStateNormal);
  button->titleLabel()->setFont(UIFont::systemFontOfSize(17));
  // The insets leave 75 - 6 - 6 = 63 points for the title, so a longer word gets a smaller font.
  button->titleLabel()->setAdjustsFontSizeToFitWidth(true);
  button->setContentEdgeInsets({0, 6, 0, 6});
  button->addTargetActionForControlEvents(this, "confirmDeletion", UIControlEventTouchUpInside);
  addSubview(deleteButton_ = button);
}

namespace {
// Drags the row whose grip is touched. It only looks for the table when the drag begins, because a cell that is created
// while rows are edited gets its grip before it is added to the table.
class GripRecognizer : public UILongPressGestureRecognizer {
  OBJECT(GripRecognizer, UILongPressGestureRecognizer)
  void init() override {
    // With no minimum duration, the drag begins as soon as the grip is touched.
    setMinimumPressDuration(0);
    addTargetAction(self(), "dragRow");
  }
  void dragRow() {
    // The grip's superview is the cell, and the cell's superview is the table. The table is
    // remembered, so later events of this drag reach it even if the cell has left it by then.
    if (state() == UIGestureRecognizerStateBegan) table_ = as<UITableView>(view()->superview()->superview());
    if (auto table = table_.get()) table->dragRow(this);
  }
  OPERATION("dragRow", dragRow)

 private:
  Weak<UITableView> table_;
};
IMPLEMENT(GripRecognizer)
}  // namespace
// The grip gets a recognizer instead of an action, since it has to follow the finger. Call this
// only while `grip_` is null, because an existing grip would get a second recognizer.
void UITableViewCell::addReorderControl() {
  addOrRemoveMark(grip_, true, CellMark::Kind::Grip, nullptr);
  grip_->addGestureRecognizer(make<GripRecognizer>());
}
// Decides by the current fields and not by those at the start of an animation. If the row has
// changed back in the meantime, the controls it needs again are kept.
void UITableViewCell::removeUnusedControls() {
  auto remove = [](auto& view) {
    if (view) view->removeFromSuperview();
    view = nullptr;
  };
  // The offset counts too, because during a swipe the button is visible before the deletion is
  // being confirmed.
  if (!confirming_ && !slideOffset_) remove(deleteButton_);
  if (!(state_ & UITableViewCellStateShowingEditControlMask)) remove(editControl_);
  if (!showsGrip()) remove(grip_);
}

// ---- taps on controls

void UITableViewCell::tapEditControl() {
  // Taps have no effect unless the cell is directly inside a table.
  auto table = as<UITableView>(superview());
  if (!table) return;
  if (editingStyle_ == UITableViewCellEditingStyleInsert)
    return table->commitEditing(this, UITableViewCellEditingStyleInsert);
  // A second tap on the control hides the button again. The request goes through the table, which
  // hides the button of another row at the same time.
  table->setCellConfirmingDeletion(confirming_ ? nullptr : this);
}
void UITableViewCell::confirmDeletion() {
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
// The new view is not added here but in `layOutAccessory`, once it is known whether the row is
// edited. The old view is only removed if it is still in this cell, as it may have been added
// elsewhere.
void UITableViewCell::replaceAccessoryView(const char* key, Ref<UIView>& slot, const Ref<UIView>& view) {
  auto previous = slot;
  change(key, [&] { slot = view; });
  if (previous && previous != view && previous->superview() == this) previous->removeFromSuperview();
  setNeedsLayout();
}

// A custom accessory view keeps a margin to the edge. It overlaps the content by that margin, where no text is.
void UITableViewCell::layOutAccessory() {
  constexpr CGFloat margin = 10;
  auto shown = editing_ ? editingAccessoryView_ : accessoryView_,
       unused = editing_ ? accessoryView_ : editingAccessoryView_;
  // The same view may be set for both modes, in which case it must stay.
  if (unused && unused != shown && unused->superview() == this) unused->removeFromSuperview();
  // A custom view turns the type into none, which also removes a mark that was shown before.
  auto type = shown ? UITableViewCellAccessoryNone : editing_ ? editingAccessoryType_ : accessoryType_;
  // The first entry only fills the place of the type without an accessory, for which no mark is
  // made.
  static constexpr CellMark::Kind kinds[] = {{}, CellMark::Kind::Arrow, CellMark::Kind::Details, CellMark::Kind::Check};
  addOrRemoveMark(accessory_, type != UITableViewCellAccessoryNone, kinds[type & 3], "tapDetails");
  // `layoutSubviews` has added the grip before this, so it can be measured here.
  rightInset_ = showsGrip() ? grip_->width() : 0;
  CGFloat width = shown ? shown->frame().size.width : accessory_ ? accessory_->width() : 0;
  auto size = bounds().size;
  // From the right edge come the slide offset, the grip and then the accessory. In a row of width
  // 320 with a grip of 40 and an accessory of 30, x is 250, and the insets add up to 70.
  CGFloat x = size.width - slideOffset_ - rightInset_ - width;
  if (accessory_) accessory_->setFrame(CGRectMake(x, 0, width, size.height));
  if (shown) {
    if (shown->superview() != this) addSubview(shown);
    CGFloat height = shown->frame().size.height;
    shown->setFrame(CGRectMake(x - margin, std::round((size.height - height) / 2), width, height));
  }
  rightInset_ += width;
}
// Keeps a mark that already has the right kind, so that it can move from its present position. A
// mark of another kind is replaced, for example when the editing style changes from deleting to
// inserting.
void UITableViewCell::addOrRemoveMark(Ref<CellMark>& slot, bool isShown, CellMark::Kind kind, const char* action) {
  if (slot && (!isShown || slot->kind() != kind)) {
    slot->removeFromSuperview();
    slot = nullptr;
  }
  if (!isShown || slot) return;
  bool isOnLeft = kind == CellMark::Kind::Delete || kind == CellMark::Kind::Insert;
  UIView::performWithoutAnimation([&] {  // the symbol starts beyond the edge, from where it slides in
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
  // The Delete button covers the grip and the accessory, so the content only shrinks by the rest of the button's width.
  CGFloat buttonOverlap = confirming_ && !slideOffset_ ? std::max(0.0, deletionWidth - rightInset_) : 0;
  // The separator is one pixel high, which is 0.5 points at a scale of 2.
  CGFloat separatorHeight = tableSettings_.separatorColor ? 1 / contentScaleFactor() : 0;
  // With a width of 320, insets of 40 and 30 and the button shown next to the edit control, the
  // button takes another 75 - 30 = 45. The content is then 205 wide and ends at 245, where the
  // button begins. A slid row keeps its width and only moves, so its text doesn't wrap anew.
  return CGRectMake(leftInset_ - slideOffset_, 0, std::max(0.0, size.width - leftInset_ - rightInset_ - buttonOverlap),
                    std::max(0.0, size.height - separatorHeight));
}
// If the width of the content changes, its text may wrap differently, which can't be animated. So the content fades
// into its new layout while it moves.
static void crossFadeToFrame(const Ref<UIView>& content, CGRect frame) {
  auto layer = content->layer();
  auto oldFrame = layer->frame();
  // Content that only moves needs no cross-fade.
  if (frame.size.width == oldFrame.size.width) return;
  UIView::transitionWithViewDurationOptionsAnimationsCompletion(
      content, transitionDuration, UIViewAnimationOptionTransitionCrossDissolve,
      [&] {
        // Gives the content its final size at once and then puts the layer back, so that the move
        // below starts at the old frame.
        UIView::performWithoutAnimation([&] {
          content->setFrame(frame);
          content->layoutIfNeeded();
          layer->setFrame(oldFrame);
        });
        layer->setFrame(frame);
      },
      nullptr);
}
// The order matters: the marks must exist before they are measured, and both insets must be known
// before `contentRect` is used.
void UITableViewCell::layoutSubviews() {
  auto size = bounds().size;
  bool hasControl = state_ & UITableViewCellStateShowingEditControlMask;
  if (hasControl) {
    bool isInsertion = editingStyle_ == UITableViewCellEditingStyleInsert;
    addOrRemoveMark(editControl_, true, isInsertion ? CellMark::Kind::Insert : CellMark::Kind::Delete,
                    "tapEditControl");
  }
  if (showsGrip() && !grip_) addReorderControl();
  auto positionMark = [&](CellMark& mark, CGFloat x) { mark.setFrame(CGRectMake(x, 0, mark.width(), size.height)); };
  leftInset_ = hasControl ? editControl_->width() : 0;
  // A control that is going away moves beyond its edge, where it waits for `removeUnusedControls`.
  // The same holds for the grip.
  if (editControl_) positionMark(*editControl_, hasControl ? 0 : -editControl_->width());
  if (grip_) positionMark(*grip_, size.width - (showsGrip() ? grip_->width() : 0));
  layOutAccessory();
  bool isInTransition = WorkInProgress<Transition>::find([&](auto& transition) { return transition.cell == this; });
  // Comes before the layout of the base class, as it needs the old frame of the content.
  if (isInTransition) crossFadeToFrame(contentView(), contentRect());
  ListCell::layoutSubviews();
  isInTransition ? UIView::performWithoutAnimation([&] { layOutTexts(); }) : layOutTexts();
  layOutSeparator();
  if (deleteButton_) {
    // The button is never narrower than 75, so it slides in instead of being squeezed. At an
    // offset of 30 in a row of width 320, it starts at 290 and reaches 45 beyond the edge. At an
    // offset of 100, it is 100 wide.
    CGFloat buttonWidth = slideOffset_ ? slideOffset_ : confirming_ ? deletionWidth : 0;
    deleteButton_->setFrame(CGRectMake(size.width - buttonWidth, 0, std::max(deletionWidth, buttonWidth), size.height));
    bringSubviewToFront(deleteButton_);
  }
}

void UITableViewCell::setTableSettings(const TableSettings& settings) {
  // Setting equal values again causes no new layout.
  bool isSame = settings.separatorColor == tableSettings_.separatorColor &&
                settings.separatorIndent == tableSettings_.separatorIndent &&
                settings.movable == tableSettings_.movable;
  tableSettings_ = settings;
  if (!isSame) setNeedsLayout();
}
void UITableViewCell::layOutSeparator() {
  // The layer is only created once there is a color. Later it is hidden rather than removed when
  // the color is null.
  if (!tableSettings_.separatorColor && !separator_) return;
  if (!separator_) {
    separator_ = make<CALayer>();
    separator_->setZPosition(1);  // in front of the content
    layer()->addSublayer(separator_);
  }
  separator_->setHidden(!tableSettings_.separatorColor);
  if (!tableSettings_.separatorColor) return;
  CGFloat height = 1 / contentScaleFactor();
  // A layer without a view animates changes of its properties by default. The transaction limits
  // the disabling of these animations to the separator.
  CATransaction::begin();
  if (!layer()->animationForKey("bounds"))
    CATransaction::setDisableActions(true);  // the separator is animated only while the row changes its size
  separator_->setBackgroundColor(tableSettings_.separatorColor->CGColor());
  separator_->setFrame(CGRectMake(tableSettings_.separatorIndent, bounds().size.height - height,
                                  std::max(0.0, bounds().size.width - tableSettings_.separatorIndent), height));
  CATransaction::commit();
}
