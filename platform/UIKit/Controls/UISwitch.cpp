#include "platform/UIKit/Controls/UISwitch.h"

#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/UIColor.h"

IMPLEMENT(UISwitch)

static Ref<UIView> addPart(const Ref<UIView>& in) {
  auto view = make<UIView>();
  view->setUserInteractionEnabled(false);
  in->addSubview(view);
  return view;
}
void UISwitch::init(CGRect frame) {
  UIControl::init(CGRect{frame.origin, sizeThatFits({})});
  setOpaque(false);
  track_ = addPart(this);
  thumb_ = addPart(track_);
  thumb_->setBackgroundColor(UIColor::whiteColor());
}

bool UISwitch::on() const { return on_; }
void UISwitch::setOn(bool on) { write<0>(on_, on, "on"); }
void UISwitch::setOnAnimated(bool on, bool animated) {
  if (!animated) return setOn(on);
  layoutIfNeeded();
  UIView::animateWithDurationAnimations(0.2, [&] {
    setOn(on);
    layoutIfNeeded();
  });
}

void UISwitch::layoutSubviews() {
  UIControl::layoutSubviews();
  auto size = sizeThatFits({});
  size = {std::min(size.width, bounds().size.width), std::min(size.height, bounds().size.height)};
  track_->setFrame({{0, (bounds().size.height - size.height) / 2}, size});
  track_->layer()->setCornerRadius(size.height / 2);
  track_->setBackgroundColor(!on_ ? UIColor::colorWithWhiteAlpha(0.82, 1) : onTintColor_ ? onTintColor_ : tintColor());
  track_->setAlpha(enabled() ? 1 : 0.5);

  constexpr CGFloat gap = 2;
  CGFloat height = size.height - 2 * gap, width = highlighted() ? height * 1.15 : height;
  thumb_->setFrame({{on_ ? size.width - gap - width : gap, gap}, {width, height}});
  thumb_->layer()->setCornerRadius(height / 2);
}

// ---- touches

bool UISwitch::beginTrackingWithTouchWithEvent(const Ref<UITouch>&, const Ref<UIEvent>&) {
  wasOn_ = on_;
  wasDragged_ = false;
  return true;
}
bool UISwitch::continueTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>&) {
  constexpr CGFloat slack = 8;
  CGFloat beyond = touch->locationInView(this).x - sizeThatFits({}).width / 2;
  if (on_ ? beyond < -slack : beyond > slack) {
    wasDragged_ = true;
    setOnAnimated(!on_, true);
  }
  return true;
}
void UISwitch::endTrackingWithTouchWithEvent(const Ref<UITouch>&, const Ref<UIEvent>&) {
  if (!wasDragged_) setOnAnimated(!on_, true);
  if (on_ != wasOn_) sendActionsForControlEvents(UIControlEventValueChanged);
}
void UISwitch::cancelTrackingWithEvent(const Ref<UIEvent>&) { setOnAnimated(wasOn_, true); }
