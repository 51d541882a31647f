/*
 * Lets the user choose one value or a range by dragging one or two buttons. A drag is converted
 * from points to a value, limited, rounded to the increment and stored by `setStartValue` or
 * `setEndValue`, which also refresh the label texts. `layoutSubviews` goes the other way, from
 * values to frames. Both directions use `shownValues` and `maximumSelectorOffset`, which keeps a
 * button under the finger. Selector 0 is the start and selector 1 the end throughout.
 */
#include "framework/Classes/UI/Public/Views/QWRangeSelectorView.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/UI/Public/Gestures/UIGestureRecognizer+BlockBasedInterface.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"

IMPLEMENT(QWRangeSelectorView)

QWRangeSelectorView::QWRangeSelectorView() {
  increment_ = maximumValue_ = 1;
  displayType_ = QWRangeSelectorDisplayTypeRange;
  startSelectionEnabled_ = endSelectionEnabled_ = true;
  // A negative width or height stands for the height of the whole view, see `selectorSize`.
  selectorButtonSize_ = {-1, -1};
  labelMargins_ = 10;
}
void QWRangeSelectorView::init(CGRect frame) {
  UIView::init(frame);
  // The formats are filled with doubles: one for a single label, and the start followed by the end
  // for the joined one.
  textFormat_ = "%f";
  joinedTextFormat_ = "%f - %f";
  // The order of creation is the stacking order: images at the back, then the buttons, then the
  // labels.
  for (auto image : {&backgroundImageView_, &selectedRangeImageView_}) addSubview(*image = make<UIImageView>());
  startSelectorButton_ = addSelectorButton(0, "startTouched:");
  endSelectorButton_ = addSelectorButton(1, "endTouched:");
  for (auto label : {&startSelectorLabel_, &endSelectorLabel_, &joinedStartAndEndSelectorLabel_}) {
    *label = make<UILabel>();
    (*label)->setTextAlignment(NSTextAlignmentCenter);
    addSubview(*label);
  }
}
Ref<UIButton> QWRangeSelectorView::addSelectorButton(int64_t selector, Selector touched) {
  auto button = UIButton::buttonWithType(UIButtonTypeCustom);
  // Must be the first recognizer of the button, because `touchCancelled` takes entry 0 to be the
  // selector's own.
  button->addGestureRecognizer(panGestureRecognizerForSelector(selector));
  button->addTargetActionForControlEvents(self(), touched, UIControlEventTouchDown);
  // Covers a touch that never becomes a drag. Once the pan recognizer takes over, the button gets
  // a cancel event instead.
  button->addTargetActionForControlEvents(self(), "touchEnded:", UIControlEventTouchUpInside);
  button->addTargetActionForControlEvents(self(), "touchCancelled:", UIControlEventTouchCancel);
  addSubview(button);
  return button;
}

Ref<UILabel> QWRangeSelectorView::startSelectorLabel() const { return startSelectorLabel_; }
Ref<UILabel> QWRangeSelectorView::endSelectorLabel() const { return endSelectorLabel_; }
Ref<UILabel> QWRangeSelectorView::joinedStartAndEndSelectorLabel() const { return joinedStartAndEndSelectorLabel_; }
Ref<UIButton> QWRangeSelectorView::startSelectorButton() const { return startSelectorButton_; }
Ref<UIButton> QWRangeSelectorView::endSelectorButton() const { return endSelectorButton_; }
Ref<UIImageView> QWRangeSelectorView::backgroundImageView() const { return backgroundImageView_; }
Ref<UIImageView> QWRangeSelectorView::selectedRangeImageView() const { return selectedRangeImageView_; }

// ---- values

double QWRangeSelectorView::startValue() const { return startValue_; }
// Stores the value as it is, without limits. Only `shownValues` corrects it for display. The label
// comes second because the joined text is made from the stored values.
void QWRangeSelectorView::setStartValue(double value) {
  write<Retain>(startValue_, value, "startValue");
  updateLabel(startSelectorLabel_, value);
}
double QWRangeSelectorView::endValue() const { return endValue_; }
void QWRangeSelectorView::setEndValue(double value) {
  write<Retain>(endValue_, value, "endValue");
  updateLabel(endSelectorLabel_, value);
}
void QWRangeSelectorView::updateLabel(const Ref<UILabel>& label, double value) {
  // A null format leaves the text of its label alone, so that it can be set from outside.
  if (textFormat()) label->setText(format(textFormat()->utf8(), value));
  if (joinedTextFormat())
    joinedStartAndEndSelectorLabel_->setText(format(joinedTextFormat()->utf8(), startValue_, endValue_));
}

// The values to draw and to drag from, while the stored ones stay unchanged. An end before the
// start counts as the maximum: with limits of 0 and 100, a stored start of -5 and end of -1 become
// 0 and 100.
QWRangeSelectorView::Values QWRangeSelectorView::shownValues() const {
  auto start = std::max(startValue_, minimumValue());
  return {start, endValue_ >= start ? endValue_ : maximumValue()};
}

// ---- dragging

void QWRangeSelectorView::willStartEditing(int64_t selector) {
  if (auto block = willStartEditingBlock()) block(selector);
}
void QWRangeSelectorView::callDidEndEditingBlock() {
  if (auto block = didEndEditingBlock()) block();
}
// Called when a gesture recognizer has taken over the button's touch. If that is the selector's own recognizer, the
// user is still dragging. If it is another one, such as that of a surrounding list, editing ends.
void QWRangeSelectorView::touchCancelled(const Ref<UIButton>& selector) {
  auto gestures = selector->gestureRecognizers();
  if (as<UIGestureRecognizer>(gestures[0])->state() != UIGestureRecognizerStateBegan) callDidEndEditingBlock();
}

Ref<UIPanGestureRecognizer> QWRangeSelectorView::panGestureRecognizerForSelector(int64_t selector) {
  // Captures a plain `this`, since a strong reference would form a cycle of view, button,
  // recognizer and block.
  return gestureRecognizerWithBlock<UIPanGestureRecognizer>([this, selector](auto& gesture) {
    auto state = gesture->state();
    // The translation is measured from the beginning of the drag, so it must be added to the
    // values from that moment. Added to the current values, it would count earlier movement again.
    if (state == UIGestureRecognizerStateBegan) valuesBeforeDrag_ = shownValues();
    if (state == UIGestureRecognizerStateChanged)
      didTranslateSelectorOffsetOldStartValueOldEndValue(selector,
                                                         as<UIPanGestureRecognizer>(gesture)->translationInView(this).x,
                                                         valuesBeforeDrag_.start, valuesBeforeDrag_.end);
    // A cancelled drag also ends editing. `touchCancelled` has left this to the recognizer.
    if (state == UIGestureRecognizerStateEnded || state == UIGestureRecognizerStateCancelled) callDidEndEditingBlock();
  });
}

// Rounds towards 0 to a multiple of the increment. The tolerance makes up for the inexact division, which would turn 3
// steps into 2.
double QWRangeSelectorView::snapToIncrement(double value) const {
  constexpr double tolerance = 1e-9;
  // Without a positive increment the value moves continuously, and the division below is avoided.
  if (increment() <= 0) return value;
  auto steps = value / increment();
  // For 0.3 and an increment of 0.1 the division gives slightly less than 3, which would be cut to
  // 2. The tolerance takes the sign of the value, so -0.3 gives -3 steps in the same way.
  // Multiples are counted from 0, not from the minimum.
  return std::trunc(steps + std::copysign(tolerance, steps)) * increment() + 0.0;  // turns -0 into 0
}
void QWRangeSelectorView::didTranslateSelectorOffsetOldStartValueOldEndValue(int64_t selector, CGFloat offset,
                                                                             double oldStart, double oldEnd) {
  // The buttons have no room to move, for example before the view has a size. The division below
  // needs a positive offset.
  if (maximumSelectorOffset() <= 0) return;
  // With 220 points of room and values from 0 to 100, a drag of 55 points changes the value by 25.
  auto moved = offset / maximumSelectorOffset() * (maximumValue() - minimumValue());
  auto start = oldStart, end = oldEnd;
  // Multiples of the increment may lie beyond the maximum or before the start value. Without these limits, the selector
  // would move away from the finger there.
  auto limit = [last = maximumValue()](double value, double first) { return std::max(first, std::min(value, last)); };
  // Rounding towards 0 raises negative values and can pass a negative maximum: with a maximum of
  // -5 and an increment of 10, -5 becomes 0. The outer minimum brings it back to -5.
  if (selector == 0) start = std::min(snapToIncrement(limit(oldStart + moved, minimumValue())), maximumValue());
  // Rounding can also fall below the start. With a start of 25 and an increment of 10, an end
  // dragged to 28 is rounded to 20 and then raised to 25.
  if (selector == 1) end = limit(snapToIncrement(limit(oldEnd + moved, oldStart)), oldStart);
  // Both values are compared, although one selector moves, because the drag began with the shown
  // values. If the stored start was 20 and the end 10, the end is now stored as the maximum.
  if (start != startValue_) setStartValue(start);
  if (end != endValue_) setEndValue(end);
}

// ---- layout

CGSize QWRangeSelectorView::selectorSize() const {
  auto height = bounds().size.height;
  auto size = selectorButtonSize();
  // Each dimension is replaced on its own. In a view 40 points high, {-1, -1} gives 40 x 40 and
  // {60, -1} gives 60 x 40.
  return {size.width < 0 ? height : size.width, size.height < 0 ? height : size.height};
}
// The distance that a button can travel. In a range the end button sits one button width further
// right, so two equal values put the buttons side by side. With a width of 300 and buttons of 40,
// this gives 220 points, or 260 for a single button.
CGFloat QWRangeSelectorView::maximumSelectorOffset() const {
  return bounds().size.width - selectorSize().width * (isRange() ? 2 : 1);
}

void QWRangeSelectorView::layoutSubviews() {
  UIView::layoutSubviews();
  // Must come first, because the labels and the selected range are placed by the frames of the
  // buttons.
  layOutSelectors();
  layOutLabels();
  backgroundImageView_->setFrame(UIEdgeInsetsInsetRect(bounds(), backgroundImageViewEdgeInsets()));
  layOutSelectedRangeImage();
}

void QWRangeSelectorView::layOutSelectors() {
  auto values = shownValues();
  auto range = maximumValue() - minimumValue();
  // If minimum and maximum are equal, the buttons go to the two ends instead of being placed by a
  // division by 0.
  auto start = range != 0 ? (values.start - minimumValue()) / range : 0;
  auto end = range != 0 ? (values.end - minimumValue()) / range : 1;
  auto size = selectorSize();
  auto y = (bounds().size.height - size.height) / 2;
  // With values from 0 to 100, buttons of 40 and 220 points of room, 25 puts the start at x = 55
  // and 75 puts the end at 40 + 165 = 205.
  startSelectorButton_->setFrame({{start * maximumSelectorOffset(), y}, size});
  endSelectorButton_->setFrame({{size.width + end * maximumSelectorOffset(), y}, size});
  startSelectorButton_->setHidden(!startSelectionEnabled());
  endSelectorButton_->setHidden(!endSelectionEnabled() || !isRange());
}

void QWRangeSelectorView::layOutSelectedRangeImage() {
  auto insets = selectedRangeImageViewEdgeInsets();
  auto from = x(*startSelectorButton_), half = width(*startSelectorButton_) / 2;
  auto height = bounds().size.height - insets.top - insets.bottom;
  // A single value is marked from half a button width, where the button's centre is at the
  // minimum, to the current centre. With a button of 40 at x = 55 and no insets, that is from 20
  // to 75.
  if (displayType_ == QWRangeSelectorDisplayTypeSingle) {
    auto left = insets.left + half;
    selectedRangeImageView_->setFrame({{left, insets.top}, {from + half - left - insets.right, height}});
  } else if (displayType_ == QWRangeSelectorDisplayTypeRange) {
    // The buttons are equally wide, so the distance between their left edges is also that between
    // their centres. With buttons of 40 at 55 and 205, the image runs from 75 to 225.
    auto length = x(*endSelectorButton_) - from - insets.left - insets.right;
    selectedRangeImageView_->setFrame({{insets.left + from + half, insets.top}, {length, height}});
  }
}

// Positions a label to the right of `rightButton` or to the left of `leftButton`.
static void positionLabel(const Ref<UILabel>& label, const UIButton& leftButton, const UIButton& rightButton,
                          bool isOnRight, bool isHighlighted) {
  auto height = label->superview()->bounds().size.height;
  auto size = label->bounds().size;
  auto left = isOnRight ? x(rightButton) + width(rightButton) : x(leftButton) - size.width;
  label->setFrame({{left, (height - size.height) / 2}, size});
  label->setHighlighted(isHighlighted);
}
static bool overlap(const UIView& one, const UIView& other) { return CGRectIntersectsRect(one.frame(), other.frame()); }

void QWRangeSelectorView::layOutLabels() {
  for (auto& label : {startSelectorLabel_, endSelectorLabel_, joinedStartAndEndSelectorLabel_}) {
    // Measures the text afresh in each layout, so the margins added next don't pile up. With
    // margins of 10, a text 50 points wide gets a label of 70.
    label->sizeToFit();
    setWidth(*label, width(*label) + 2 * labelMargins());
  }
  auto &start = *startSelectorButton_, &end = *endSelectorButton_;
  // The space from the left edge of the end button must hold both the button and the label. In a
  // width of 300 with the button of 40 at 205, 95 points are left, enough for a label of 50.
  auto hasRoomOnRight = [&](const UIView& label) { return bounds().size.width - x(end) > width(label) + width(end); };
  // A label goes to the outer side of its button if it fits there, and is then highlighted.
  // Otherwise it goes to the inner side, over the selected range.
  bool isStartOnLeft = x(start) > width(*startSelectorLabel_);
  positionLabel(startSelectorLabel_, start, start, !isStartOnLeft, isStartOnLeft);
  bool isEndOnRight = hasRoomOnRight(*endSelectorLabel_);
  positionLabel(endSelectorLabel_, end, end, isEndOnRight, isEndOnRight);
  auto& joined = joinedStartAndEndSelectorLabel_;
  positionLabel(joined, start, end, hasRoomOnRight(*joined), true);

  // Joins the labels if one would cover the other or the opposite button. Hidden labels are still
  // measured and placed above, so they separate again as soon as there is room.
  bool join = isRange() && (overlap(*startSelectorLabel_, end) || overlap(*endSelectorLabel_, start) ||
                            overlap(*startSelectorLabel_, *endSelectorLabel_));
  joined->setHidden(!join);
  startSelectorLabel_->setHidden(join);
  // For a single value, the end label stays hidden even when nothing overlaps.
  endSelectorLabel_->setHidden(join || !isRange());
}
