#include "platform/UIKit/Controls/UISegmentedControl.h"

#include <algorithm>
#include <cmath>

#include "platform/Graphics/RoundRect.h"
#include "platform/Graphics/TextLayout.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(UISegmentedControl)

void UISegmentedControl::init(CGRect frame) {
  UIControl::init(frame);
  setOpaque(false);
}
void UISegmentedControl::init(const Array& titles) {
  init(CGRect());
  for (auto& t : *titles) titles_.push_back(as<NSString>(t));
  sizeToFit();
}

// ---- segments

uint64_t UISegmentedControl::numberOfSegments() const { return titles_.size(); }
void UISegmentedControl::insertSegmentWithTitleAtIndexAnimated(const String& title, uint64_t index, bool) {
  index = std::min<uint64_t>(index, titles_.size());
  titles_.insert(titles_.begin() + long(index), title);
  if (selectedSegmentIndex_ >= int64_t(index)) setSelectedSegmentIndex(selectedSegmentIndex_ + 1);
  updateAppearance();
}
void UISegmentedControl::removeSegmentAtIndexAnimated(uint64_t index, bool) {
  if (index >= titles_.size()) return assertionFailure("there is no such segment");
  titles_.erase(titles_.begin() + long(index));
  if (selectedSegmentIndex_ == int64_t(index))
    setSelectedSegmentIndex(UISegmentedControlNoSegment);
  else if (selectedSegmentIndex_ > int64_t(index))
    setSelectedSegmentIndex(selectedSegmentIndex_ - 1);
  updateAppearance();
}
void UISegmentedControl::removeAllSegments() {
  titles_.clear();
  setSelectedSegmentIndex(UISegmentedControlNoSegment);
}
String UISegmentedControl::titleForSegmentAtIndex(uint64_t index) const {
  return index < titles_.size() ? titles_[index] : String();
}
void UISegmentedControl::setTitleForSegmentAtIndex(const String& title, uint64_t index) {
  if (index >= titles_.size()) return assertionFailure("there is no such segment");
  titles_[index] = title;
  updateAppearance();
}

// ---- appearance

static TextLayout layOutTitle(const String& title, CGFloat width) {
  return {
      title, {UIFont::systemFontOfSize(13), NSLineBreakByTruncatingTail, NSTextAlignmentCenter, 1}, {width, HUGE_VAL}};
}

CGSize UISegmentedControl::sizeThatFits(CGSize) const {
  CGFloat widest = 0;
  for (auto& t : titles_) widest = std::max(widest, layOutTitle(t, HUGE_VAL).size().width);
  return {std::ceil(widest + 24) * CGFloat(titles_.size()), 29};
}
void UISegmentedControl::layoutSubviews() {
  UIControl::layoutSubviews();
  setNeedsDisplay();  // the segments' widths depend on the size
}

static Ref<UIColor> readableColorOn(const CGColorRef& background) {
  auto parts = CGColorGetComponents(background);
  bool isGray = CGColorGetNumberOfComponents(background) < 4;
  auto light = isGray ? parts[0] : 0.3 * parts[0] + 0.6 * parts[1] + 0.1 * parts[2];
  return light > 0.6 ? UIColor::blackColor() : UIColor::whiteColor();
}
void UISegmentedControl::drawRect(CGRect rect) {
  if (titles_.empty()) return;
  auto context = UIGraphicsGetCurrentContext();
  auto tint = tintColor()->CGColor();
  CGContextSetAlpha(context, enabled() ? 1 : 0.5);
  CGContextSetFillColorWithColor(context, tint);
  CGContextSetStrokeColorWithColor(context, tint);
  CGFloat width = widthOfSegment(), height = rect.size.height;

  auto frame = CGRectInset(rect, 0.5, 0.5);
  CGContextSaveGState(context);
  addRoundRect(context, frame, 4);
  CGContextClip(context);
  for (size_t i = 0; i < titles_.size(); ++i) {
    CGFloat left = std::round(width * CGFloat(i)), right = std::round(width * CGFloat(i + 1));
    CGRect segment{{left, 0}, {right - left, height}};
    bool chosen = int64_t(i) == selectedSegmentIndex_;
    if (chosen) CGContextFillRect(context, segment);
    if (i) CGContextFillRect(context, {segment.origin, {1, height}});
    auto title = layOutTitle(titles_[i], width - 8);
    title.draw(context, {segment.origin.x + 4, (height - title.size().height) / 2},
               chosen ? readableColorOn(tint)->CGColor() : tint);
  }
  CGContextRestoreGState(context);
  addRoundRect(context, frame, 4);
  CGContextStrokePath(context);
}

void UISegmentedControl::endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>&) {
  auto at = touch->locationInView(this);
  if (titles_.empty() || !CGRectContainsPoint(bounds(), at)) return;
  auto chosen = int64_t(at.x / widthOfSegment());
  if (chosen == selectedSegmentIndex_) return;
  setSelectedSegmentIndex(chosen);
  sendActionsForControlEvents(UIControlEventValueChanged);
}
