#include "platform/UIKit/Controls/PickerWheel.h"

#include <algorithm>
#include <cmath>

#include "platform/UIKit/Controls/UIPickerView.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"

IMPLEMENT(PickerWheel)

void PickerWheel::init(UIPickerView& picker, int64_t component, int64_t rows) {
  super::init();
  picker_ = &picker;
  component_ = component;
  rows_ = std::max<int64_t>(rows, 0);
  row_ = notifiedRow_ = rows_ ? 0 : -1;
  setShowsVerticalScrollIndicator(false);
  setDelegate(this);
  addGestureRecognizer(make<UITapGestureRecognizer>(Object(this), "tap:"));
}

int64_t PickerWheel::rowAtOffset(CGFloat offset) const {
  auto row = int64_t(std::round((offset + contentInset().top) / rowHeight));
  return std::clamp<int64_t>(row, rows_ ? 0 : -1, rows_ - 1);
}
void PickerWheel::selectRow(int64_t row, bool animated) {
  row_ = notifiedRow_ = row;
  setContentOffsetAnimated({0, offsetOfRow(row)}, animated);
}

// ---- scrolling by the user

void PickerWheel::scrollViewWillEndDraggingWithVelocityTargetContentOffset(ScrollView, CGPoint, CGPoint& target) {
  row_ = rowAtOffset(target.y);
  target.y = offsetOfRow(row_);
}
void PickerWheel::scrollViewDidEndDraggingWillDecelerate(ScrollView, bool glides) {
  if (!glides) notifySelection();
}
void PickerWheel::tap(const Ref<UIGestureRecognizer>& recognizer) {
  row_ = rowAtOffset(recognizer->locationInView(this).y - rowHeight / 2 - contentInset().top);
  setContentOffsetAnimated({0, offsetOfRow(row_)}, true);
  notifySelection();
}
void PickerWheel::notifySelection() {
  if (std::exchange(notifiedRow_, row_) == row_) return;
  auto picker = picker_.get();
  if (auto listener = picker ? picker->delegate() : nullptr)
    listener->pickerViewDidSelectRowInComponent(picker, row_, component_);
}

// ---- rows

void PickerWheel::layoutSubviews() {
  UIScrollView::layoutSubviews();
  auto size = bounds().size;
  CGFloat inset = (size.height - rowHeight) / 2;
  if (contentInset().top != inset || contentSize().width != size.width) {
    setContentInset({inset, 0, inset, 0});
    setContentSize({size.width, CGFloat(rows_) * rowHeight});
    if (row_ >= 0) setContentOffset({0, offsetOfRow(row_)});
  }
  auto first = int64_t(std::floor(contentOffset().y / rowHeight));
  auto shown = size_t(std::max(0.0, size.height) / rowHeight) + 2;  // the height can be negative during a layout
  while (labels_.size() < shown) {
    auto label = make<UILabel>();
    label->setTextAlignment(NSTextAlignmentCenter);
    label->setFont(UIFont::systemFontOfSize(21));
    label->setTag(-1);
    addSubview(label);
    labels_.push_back(label);
  }
  for (int64_t row = first; row < first + int64_t(shown); ++row) {
    auto& label = *labels_[size_t(row % int64_t(shown) + int64_t(shown)) % shown];
    label.setHidden(row < 0 || row >= rows_);
    if (!label.hidden()) updateRowLabel(label, row);
  }
}
// Updates the label of a row. Rows become flatter and paler with their distance from the middle, so that the column
// looks like a wheel.
void PickerWheel::updateRowLabel(UILabel& label, int64_t row) {
  constexpr CGFloat margin = 8, curvature = 1.2;
  if (label.tag() != row) {
    auto picker = picker_.get();
    auto source = picker ? picker->delegate() : nullptr;
    label.setText(source ? source->pickerViewTitleForRowForComponent(picker, row, component_) : nullptr);
    label.setTag(row);
  }
  if (auto picker = picker_.get()) label.setTextColor(picker->textColor());
  auto size = bounds().size;
  CGFloat middle = (CGFloat(row) + 0.5) * rowHeight;
  CGFloat distance = std::min(1.0, std::abs(middle - contentOffset().y - size.height / 2) / (size.height / 2));
  label.setTransform({});
  label.setFrame({{margin, middle - rowHeight / 2}, {size.width - 2 * margin, rowHeight}});
  label.setTransform(CGAffineTransformMakeScale(1, std::cos(distance * curvature)));
  label.setAlpha(distance * size.height / 2 < rowHeight / 2 ? 1 : 0.6 * (1 - distance) + 0.1);
}
