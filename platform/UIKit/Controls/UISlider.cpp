#include "platform/UIKit/Controls/UISlider.h"

#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"

IMPLEMENT(UISlider)

UISlider::UISlider() { continuous_ = true; }
void UISlider::init(CGRect frame) {
  UIControl::init(frame);
  setOpaque(false);
  addSubview(partsContainer_ = make<UIView>());
  partsContainer_->setOpaque(false);
  partsContainer_->setUserInteractionEnabled(false);
  for (auto part : {&maximumTrack_, &minimumTrack_, &thumb_}) partsContainer_->addSubview(*part = make<UIImageView>());
}

// ---- value

float UISlider::value() const { return value_; }
void UISlider::setValue(float value) {
  write<0>(value_, std::max(minimumValue_, std::min(value, maximumValue_)), "value");
}
float UISlider::minimumValue() const { return minimumValue_; }
void UISlider::setMinimumValue(float value) {
  write<0>(minimumValue_, value, "minimumValue");
  if (maximumValue_ < value) setMaximumValue(value);
  setValue(value_);
}
float UISlider::maximumValue() const { return maximumValue_; }
void UISlider::setMaximumValue(float value) {
  write<0>(maximumValue_, value, "maximumValue");
  if (minimumValue_ > value) setMinimumValue(value);
  setValue(value_);
}
void UISlider::setValueAnimated(float value, bool animated) {
  if (!animated) return setValue(value);
  layoutIfNeeded();
  UIView::animateWithDurationAnimations(0.2, [&] {
    setValue(value);
    layoutIfNeeded();
  });
}

// ---- appearance

Ref<UIImage> UISlider::imageFor(Ref<UIImage> StateImages::*part, UIControlState state) const {
  for (uint64_t s : {uint64_t(state), uint64_t(UIControlStateNormal)})
    if (auto found = images_.find(s); found != images_.end() && found->second.*part) return found->second.*part;
  return {};
}
void UISlider::setThumbImageForState(const Ref<UIImage>& image, UIControlState state) {
  images_[state].thumb = image;
  updateAppearance();
}
void UISlider::setMinimumTrackImageForState(const Ref<UIImage>& image, UIControlState state) {
  images_[state].minimumTrack = image;
  updateAppearance();
}
void UISlider::setMaximumTrackImageForState(const Ref<UIImage>& image, UIControlState state) {
  images_[state].maximumTrack = image;
  updateAppearance();
}

CGSize UISlider::thumbSize() const {
  auto image = thumbImageForState(state());
  return image ? image->size() : CGSizeMake(22, 22);
}
CGSize UISlider::sizeThatFits(CGSize size) const { return {size.width, std::max(31.0, thumbSize().height)}; }

// Sets the image and the frame of a part. Without an image, the part is a bar with round ends.
static void updatePart(UIImageView& part, const Ref<UIImage>& image, CGRect frame, const Ref<UIColor>& color) {
  part.setFrame(frame);
  part.setImage(image);
  part.setBackgroundColor(image ? nullptr : color);
  part.layer()->setCornerRadius(image ? 0 : frame.size.height / 2);
}
void UISlider::layoutSubviews() {
  UIControl::layoutSubviews();
  auto thumb = thumbSize(), size = bounds().size;
  float range = maximumValue_ - minimumValue_;
  CGFloat left = range > 0 ? thumbTravel() * (value_ - minimumValue_) / range : 0, middle = left + thumb.width / 2;

  auto track = [&](const Ref<UIImage>& image, CGFloat from, CGFloat to) {
    CGFloat height = image ? image->size().height : 4;
    return CGRectMake(from, (size.height - height) / 2, std::max(0.0, to - from), height);
  };
  auto before = minimumTrackImageForState(state()), after = maximumTrackImageForState(state());
  updatePart(*minimumTrack_, before, track(before, 0, middle), tintColor());
  updatePart(*maximumTrack_, after, track(after, after ? middle : 0, size.width),
             UIColor::colorWithWhiteAlpha(0.78, 1));
  updatePart(*thumb_, thumbImageForState(state()), {{left, (size.height - thumb.height) / 2}, thumb}, tintColor());
  partsContainer_->setFrame({{}, size});
  partsContainer_->setAlpha(enabled() ? 1 : 0.5);
}

// ---- touches

bool UISlider::beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>&) {
  constexpr CGFloat slack = 15;
  layoutIfNeeded();
  auto at = touch->locationInView(this);
  touchOffset_ = at.x - thumb_->frame().origin.x;
  return CGRectContainsPoint(CGRectInset(thumb_->frame(), -slack, -slack), at);
}
bool UISlider::continueTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>&) {
  if (thumbTravel() <= 0) return true;
  auto part = float((touch->locationInView(this).x - touchOffset_) / thumbTravel());
  float before = value_;
  setValue(minimumValue_ + part * (maximumValue_ - minimumValue_));
  if (continuous_ && value_ != before) sendActionsForControlEvents(UIControlEventValueChanged);
  return true;
}
void UISlider::endTrackingWithTouchWithEvent(const Ref<UITouch>&, const Ref<UIEvent>&) {
  if (!continuous_) sendActionsForControlEvents(UIControlEventValueChanged);
}
