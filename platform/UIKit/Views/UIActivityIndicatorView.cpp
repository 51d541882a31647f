#include "platform/UIKit/Views/UIActivityIndicatorView.h"

#include <cmath>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/CoreAnimation/CAPropertyAnimation.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Values/Values.h"

namespace {
constexpr int spokes = 12;

class Wheel : public UIView {
  OBJECT(Wheel, UIView)
  void drawRect(CGRect rect) override {
    auto context = UIGraphicsGetCurrentContext();
    CGFloat radius = rect.size.width / 2;
    CGContextTranslateCTM(context, radius, radius);
    CGContextSetLineWidth(context, radius * 0.2);
    CGContextSetLineCap(context, kCGLineCapRound);
    for (int i = 0; i < spokes; ++i) {
      color->colorWithAlphaComponent(0.25 + 0.75 * i / (spokes - 1))->setStroke();
      CGContextRotateCTM(context, 2 * M_PI / spokes);
      CGContextBeginPath(context);
      CGContextMoveToPoint(context, 0, -radius * 0.5);
      CGContextAddLineToPoint(context, 0, -radius * 0.88);
      CGContextStrokePath(context);
    }
  }
  Ref<UIColor> color = UIColor::whiteColor();
};
IMPLEMENT(Wheel)
}  // namespace

IMPLEMENT(UIActivityIndicatorView)

UIActivityIndicatorView::UIActivityIndicatorView() {
  activityIndicatorViewStyle_ = UIActivityIndicatorViewStyleWhite;
  hidesWhenStopped_ = true;
}
void UIActivityIndicatorView::init(CGRect frame) {
  if (CGRectIsEmpty(frame)) frame.size = sizeThatFits({});
  UIView::init(frame);
  setOpaque(false);
  setUserInteractionEnabled(false);
  wheel_ = make<Wheel>();
  wheel_->setOpaque(false);
  addSubview(wheel_);
  updateAppearance();
}
void UIActivityIndicatorView::init(UIActivityIndicatorViewStyle style) {
  activityIndicatorViewStyle_ = style;
  init(CGRect());
}

CGSize UIActivityIndicatorView::sizeThatFits(CGSize) const {
  CGFloat side = activityIndicatorViewStyle_ == UIActivityIndicatorViewStyleWhiteLarge ? 37 : 20;
  return {side, side};
}
void UIActivityIndicatorView::updateAppearance() {
  if (!wheel_) return;
  bool isGray = activityIndicatorViewStyle_ == UIActivityIndicatorViewStyleGray;
  as<Wheel>(wheel_)->color = color_ ? color_ : isGray ? UIColor::grayColor() : UIColor::whiteColor();
  wheel_->setNeedsDisplay();
  wheel_->setHidden(hidesWhenStopped_ && !animating_);
  setNeedsLayout();
}
void UIActivityIndicatorView::layoutSubviews() {
  UIView::layoutSubviews();
  auto size = sizeThatFits({});
  wheel_->setBounds({{}, size});
  wheel_->setCenter({CGRectGetMidX(bounds()), CGRectGetMidY(bounds())});
}

void UIActivityIndicatorView::startAnimating() {
  animating_ = true;
  updateAppearance();
  startOrStopSpinning();
}
void UIActivityIndicatorView::stopAnimating() {
  animating_ = false;
  updateAppearance();
  wheel_->layer()->removeAllAnimations();
}
void UIActivityIndicatorView::didMoveToWindow() { startOrStopSpinning(); }

// The wheel jumps from spoke to spoke. It only turns while the view is in a window.
void UIActivityIndicatorView::startOrStopSpinning() {
  if (!window()) return wheel_->layer()->removeAllAnimations();
  if (!animating_ || wheel_->layer()->animationForKey("turn")) return;
  std::vector<Object> transforms;
  for (int i = 0; i <= spokes; ++i) transforms.push_back(box(CGAffineTransformMakeRotation(2 * M_PI * i / spokes)));
  auto animation = make<CAKeyframeAnimation>(String("affineTransform"));
  animation->setValues(make<NSArray>(std::move(transforms)));
  animation->setCalculationMode(kCAAnimationDiscrete);
  animation->setDuration(1);
  animation->setRepeatCount(HUGE_VAL);
  wheel_->layer()->addAnimationForKey(animation, "turn");
}
