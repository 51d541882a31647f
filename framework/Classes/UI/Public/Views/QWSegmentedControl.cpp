/*
 * Runs a row of buttons that work as one selection control. A tap goes from a button's `execute`
 * to the control's `setSelectedSegment`, which records the index, sends the change event and runs
 * the button's block. Inserting and removing segments shifts the selected index along with the
 * vector, reassigns the positions and requests a layout. The layout measures the buttons by their
 * natural size and places them through `setFrameInRow`, which remembers that size, so that a
 * button narrowed in a bar can grow again later.
 */
#include "framework/Classes/UI/Public/Views/QWSegmentedControl.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "platform/UIKit/Bars/UINavigationBar.h"
#include "platform/UIKit/Bars/UIToolbar.h"

IMPLEMENT(QWSegmentedControlButton)
IMPLEMENT(QWSegmentedControl)

void QWSegmentedControlButton::init(CGRect frame) {
  UIButton::init(frame);
  addTargetActionForControlEvents(self(), "execute:", UIControlEventTouchUpInside);
}
void QWSegmentedControlButton::setFrame(CGRect frame) {
  // Has to be compared before the superclass call, which replaces the old size. A mere move
  // doesn't request a layout of the row.
  bool isResized = frame.size != this->frame().size;
  UIButton::setFrame(frame);
  auto control = segmentedControl();
  if (isResized && control) control->setNeedsLayout();  // a style may have changed the size
}
void QWSegmentedControlButton::setContentEdgeInsets(UIEdgeInsets insets) {
  UIButton::setContentEdgeInsets(insets);
  // Insets are part of the button's size, so it is measured again at once. Title and image should
  // therefore be set first.
  sizeToFit();
}
void QWSegmentedControlButton::setFrameInRow(CGRect frame) {
  // The order matters: `naturalSize()` compares the bounds with the old `sizeInRow_`. If a button
  // of width 120 is narrowed to 80, 120 is stored here, and the next layout finds bounds of 80,
  // equal to `sizeInRow_`, and still gets 120. If something else sets the width to 100, the bounds
  // no longer match and 100 becomes the natural width.
  naturalSize_ = naturalSize();
  sizeInRow_ = frame.size;
  setFrame(frame);
}
void QWSegmentedControlButton::execute(const Object&) {
  if (auto control = segmentedControl()) control->setSelectedSegment(this);
}
[[maybe_unused]] static const bool described = describe<QWSegmentedControlButton>(
    {{"position", LABELS(QWSegmentedControlButtonPosition, QWSegmentedControlButtonPositionFirst,
                         QWSegmentedControlButtonPositionMiddle, QWSegmentedControlButtonPositionLast,
                         QWSegmentedControlButtonPositionAlone)}});

QWSegmentedControl::QWSegmentedControl() { momentary_ = autoResizeToFitContent_ = true; }
void QWSegmentedControl::init(const Array& items) {
  super::init();
  for (auto& item : *items) {
    // Read anew for each item, because every insertion makes the vector longer. Items that are
    // neither strings nor images are skipped.
    auto end = int64_t(segments_.size());
    if (auto title = as<NSString>(item)) insertSegmentWithTitleAtIndexAnimated(title, end, false);
    if (auto image = as<UIImage>(item)) insertSegmentWithImageAtIndexAnimated(image, end, false);
  }
  // Lays out immediately, so that the control already has its fitting size when `init` returns.
  layoutSubviews();
}

// ---- selection

int64_t QWSegmentedControl::indexOf(const Segment& segment) const {
  auto found = std::find(segments_.begin(), segments_.end(), segment);
  return found == segments_.end() ? -1 : found - segments_.begin();
}
int64_t QWSegmentedControl::selectedSegmentIndex() const { return selectedSegmentIndex_; }
void QWSegmentedControl::setSelectedSegmentIndex(int64_t index) {
  // Has the same effect as a tap, including the event and the block. An index of -1 can't clear
  // the selection: it fails the assertion in `segmentAtIndex` and changes nothing.
  if (auto segment = segmentAtIndex(index)) setSelectedSegment(segment);
}
void QWSegmentedControl::setSelectedSegment(const Segment& segment) {
  auto index = indexOf(segment);
  if (index < 0) return assertionFailure("Trying to select a segment that is not in the segmentedControl");
  if (momentary()) {
    if (index == selectedSegmentIndex_) return;
    // Needs the old index, so it must run before the new one is written. The index is -1 if
    // nothing was selected.
    if (selectedSegmentIndex_ >= 0) segments_[size_t(selectedSegmentIndex_)]->setSelected(false);
    segment->setSelected(true);
  }
  // Written before the event is sent, so that the receivers and the block already read the new
  // index.
  write<Retain>(selectedSegmentIndex_, index, "selectedSegmentIndex");
  sendActionsForControlEvents(UIControlEventValueChanged);
  if (auto block = segment->block()) block();
}

// ---- segments

Array QWSegmentedControl::segments() const {
  return make<NSArray>(std::vector<Object>(segments_.begin(), segments_.end()));
}
QWSegmentedControl::Segment QWSegmentedControl::segmentAtIndex(int64_t index) const {
  if (index >= 0 && index < int64_t(segments_.size())) return segments_[size_t(index)];
  assertionFailure("Trying to access to a non valid segment");
  return {};
}

QWSegmentedControl::Segment QWSegmentedControl::insertSegmentWithTitleImageAtIndexAnimatedAction(Title title,
                                                                                                 Image image,
                                                                                                 int64_t index, bool,
                                                                                                 Block action) {
  auto segment = make<QWSegmentedControlButton>();
  segment->setTitleForState(title, UIControlStateNormal);
  segment->setImageForState(image, UIControlStateNormal);
  segment->setSegmentedControl(this);
  segment->setBlock(action);
  // Comes after the title and the image, because setting the insets also fits the button to its
  // content.
  segment->setContentEdgeInsets({3, 10, 3, 10});
  // An index out of range isn't an error here: 99 appends to a row of three, and -5 inserts at the
  // front.
  index = std::clamp<int64_t>(index, 0, int64_t(segments_.size()));
  insertSubviewAtIndex(segment, index);
  segments_.insert(segments_.begin() + index, segment);
  // Keeps the same segment selected: with segment 1 selected, an insertion at 0 or 1 makes the
  // index 2, and one at 2 leaves it. Without a selection, -1 is less than any clamped index and
  // stays. Writing the field directly avoids a change event.
  if (selectedSegmentIndex_ >= index)
    write<Retain>(selectedSegmentIndex_, selectedSegmentIndex_ + 1, "selectedSegmentIndex");
  updateSegmentPositions();
  return segment;
}
QWSegmentedControl::Segment QWSegmentedControl::insertSegmentWithTitleImageAtIndexAnimatedTargetAction(
    Title title, Image image, int64_t index, bool animated, Target target, Selector action) {
  // The control owns the segment and the segment owns this block, so a strong reference to the
  // control would be a cycle that keeps all of them alive. Once the target is gone, the tap sends
  // nothing.
  auto sendAction = [control = Weak<QWSegmentedControl>(this), target = Weak<NSObject>(target), action] {
    if (auto receiver = target.get()) ::send(*receiver, action, {control.get()});
  };
  return insertSegmentWithTitleImageAtIndexAnimatedAction(title, image, index, animated, sendAction);
}

void QWSegmentedControl::removeSegmentAtIndexAnimated(int64_t index, bool) {
  // This reference keeps the button alive after it is erased from the vector, until it has left
  // its superview.
  auto segment = segmentAtIndex(index);
  if (!segment) return;
  segments_.erase(segments_.begin() + index);
  segment->removeFromSuperview();
  // With segment 2 selected, removing 0 makes the index 1, removing 2 makes it -1, and removing 3
  // leaves it. No change event is sent.
  if (selectedSegmentIndex_ >= index)
    write<Retain>(selectedSegmentIndex_, selectedSegmentIndex_ == index ? -1 : selectedSegmentIndex_ - 1,
                  "selectedSegmentIndex");
  updateSegmentPositions();
}
void QWSegmentedControl::removeAllSegments() {
  while (!segments_.empty()) removeSegmentAtIndexAnimated(int64_t(segments_.size()) - 1, false);
}

void QWSegmentedControl::updateSegmentPositions() {
  for (auto& segment : segments_) {
    // A single segment is both first and last. All positions are assigned again because a change
    // at either end also affects the neighbour.
    bool isFirst = segment == segments_.front(), isLast = segment == segments_.back();
    segment->setPosition(isFirst && isLast ? QWSegmentedControlButtonPositionAlone
                         : isFirst         ? QWSegmentedControlButtonPositionFirst
                         : isLast          ? QWSegmentedControlButtonPositionLast
                                           : QWSegmentedControlButtonPositionMiddle);
  }
  setNeedsLayout();
}

// ---- properties of single segments

void QWSegmentedControl::updateSegment(int64_t index, FunctionRef<void(QWSegmentedControlButton&)> change) {
  auto segment = segmentAtIndex(index);
  if (!segment) return;
  change(*segment);
  // The new content needs a new natural size before the row is laid out.
  segment->sizeToFit();
  setNeedsLayout();
}

String QWSegmentedControl::titleForSegmentAtIndex(int64_t index) const {
  auto segment = segmentAtIndex(index);
  return segment ? segment->titleForState(UIControlStateNormal) : String();
}
void QWSegmentedControl::setTitleForSegmentAtIndex(const String& title, int64_t index) {
  updateSegment(index, [&](auto& segment) { segment.setTitleForState(title, UIControlStateNormal); });
}
Ref<UIImage> QWSegmentedControl::imageForSegmentAtIndex(int64_t index) const {
  auto segment = segmentAtIndex(index);
  return segment ? segment->imageForState(UIControlStateNormal) : Ref<UIImage>();
}
void QWSegmentedControl::setImageForSegmentAtIndex(const Ref<UIImage>& image, int64_t index) {
  updateSegment(index, [&](auto& segment) { segment.setImageForState(image, UIControlStateNormal); });
}
bool QWSegmentedControl::isEnabledForSegmentAtIndex(int64_t index) const {
  auto segment = segmentAtIndex(index);
  return segment && segment->enabled();
}
void QWSegmentedControl::setEnabledForSegmentAtIndex(bool enabled, int64_t index) {
  if (auto segment = segmentAtIndex(index)) segment->setEnabled(enabled);
}
CGFloat QWSegmentedControl::widthForSegmentAtIndex(int64_t index) const {
  auto segment = segmentAtIndex(index);
  // This is the current width, which in a bar can be smaller than the natural one.
  return segment ? segment->bounds().size.width : 0;
}
void QWSegmentedControl::setWidthForSegmentAtIndex(CGFloat width, int64_t index) {
  auto segment = segmentAtIndex(index);
  if (!segment) return;
  auto bounds = segment->bounds();
  bounds.size.width = width;
  // Bounds that differ from the size given by the row count as the natural size, so the layout
  // starts from this width. A later change of title, image or insets fits the button to its
  // content again.
  segment->setBounds(bounds);
  setNeedsLayout();
}
CGSize QWSegmentedControl::contentOffsetForSegmentAtIndex(int64_t index) const {
  auto segment = segmentAtIndex(index);
  auto insets = segment ? segment->contentEdgeInsets() : UIEdgeInsets();
  return {insets.left, insets.top};
}
void QWSegmentedControl::setContentOffsetForSegmentAtIndex(CGSize offset, int64_t index) {
  if (auto segment = segmentAtIndex(index))
    segment->setContentEdgeInsets({offset.height, offset.width, offset.height, offset.width});
}

// ---- layout

// Rounds a size up to whole points. Positions are rounded down separately, because rounding a complete frame outwards
// could make it one point larger.
static CGSize roundedUp(CGSize size) { return {std::ceil(size.width), std::ceil(size.height)}; }

CGSize QWSegmentedControl::sizeThatFits(CGSize) const {
  CGSize sum;
  for (auto& segment : segments_) {
    // Rounded per segment, as in the layout, so that the sum matches the row: widths of 40.2 and
    // 30.5 need 41 + 31 = 72 points, not 71.
    auto size = roundedUp(segment->naturalSize());
    sum = {sum.width + size.width, std::max(sum.height, size.height)};
  }
  return sum;
}
void QWSegmentedControl::sizeToFit() { setBounds({{}, sizeThatFits({})}); }

bool QWSegmentedControl::isInBar() const {
  for (auto ancestor = superview(); ancestor; ancestor = ancestor->superview())
    if (is<UINavigationBar>(ancestor) || is<UIToolbar>(ancestor)) return true;
  return false;
}
// Returns the maximum width of a segment, so that all segments fit into the width `available`. Segments that are
// narrower keep their width.
CGFloat QWSegmentedControl::maxSegmentWidth(CGFloat available) const {
  std::vector<CGFloat> widths;
  for (auto& segment : segments_) widths.push_back(roundedUp(segment->naturalSize()).width);
  // Going from narrow to wide lets the space that narrow segments leave over raise the share of
  // the wider ones. With 200 points for widths of 30, 90 and 120, the first share is 66, so 30
  // fits. The remaining 170 points give two shares of 85, which 90 exceeds, so 85 is returned and
  // the row takes 30 + 85 + 85 = 200.
  std::sort(widths.begin(), widths.end());
  auto remaining = widths.size();
  for (auto width : widths) {
    auto equalShare = std::max(0.0, std::floor(available / CGFloat(remaining--)));
    if (width > equalShare) return equalShare;
    available -= width;
  }
  return widths.empty() ? 0 : widths.back();
}

void QWSegmentedControl::layoutSubviews() {
  UIControl::layoutSubviews();
  bool isBarItem = isInBar();
  auto fittingSize = sizeThatFits({});
  bool hasNewSize = std::exchange(lastFittingSize_, fittingSize) != fittingSize;
  // Outside a bar, every layout fits the control again. In a bar, this happens only after the
  // segments' total size has changed, otherwise it would override the size set by the bar.
  if (autoResizeToFitContent() && (hasNewSize || !isBarItem)) sizeToFit();
  // Must be read after `sizeToFit`, which changes the bounds.
  auto available = bounds().size;
  // Outside a bar, the limit is the width of the whole row, which no single segment exceeds, so
  // nothing is narrowed.
  CGFloat maxWidth = isBarItem ? maxSegmentWidth(available.width) : fittingSize.width, sum = 0;
  for (auto& segment : segments_) sum += std::min(maxWidth, roundedUp(segment->naturalSize()).width);
  // Negative if the row is wider than the control; the row then sticks out on both sides.
  auto x = std::floor((available.width - sum) / 2);
  for (auto& segment : segments_) {
    auto size = roundedUp(segment->naturalSize());
    size.width = std::min(size.width, maxWidth);
    segment->setFrameInRow({{x, std::floor((available.height - size.height) / 2)}, size});
    x += size.width;
  }
}
