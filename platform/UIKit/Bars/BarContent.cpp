#include "platform/UIKit/Bars/BarContent.h"

#include "platform/UIKit/Bars/UINavigationButton.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Device/UIScreen.h"

UIBarMetrics currentBarMetrics() {
  auto screen = UIScreen::mainScreen()->bounds().size;
  return screen.width > screen.height && !isTablet() ? UIBarMetricsLandscapePhone : UIBarMetricsDefault;
}

Ref<UIImage> BarBackgrounds::image(UIBarPosition position, UIBarMetrics metrics) const {
  auto found = images_.find({position, metrics});
  return found == images_.end() ? nullptr : found->second;
}
Ref<UIImage> BarBackgrounds::firstImage(std::initializer_list<UIBarPosition> positions) const {
  if (currentBarMetrics() == UIBarMetricsLandscapePhone)
    for (auto position : positions)
      if (auto found = image(position, UIBarMetricsLandscapePhone)) return found;
  for (auto position : positions)
    if (auto found = image(position, UIBarMetricsDefault)) return found;
  return {};
}
void BarBackgrounds::setImage(const Ref<UIImage>& image, UIBarPosition position, UIBarMetrics metrics) {
  images_[{position, metrics}] = image;
}

void BarContent::expire(UIView& bar, bool atOnce) {
  expired_ = true;
  atOnce_ |= atOnce;
  bar.setNeedsDisplay();
  bar.setNeedsLayout();
}
bool BarContent::isPressed() const {
  if (view_)
    for (auto& v : view_->subviews())
      if (auto button = as<UINavigationButton>(v); button && button->isTracking()) return true;
  return false;
}
Ref<UIView> BarContent::renew(UIView& bar, Ref<UIView>* former) {
  if (size_ == bar.bounds().size && (!expired_ || (!atOnce_ && isPressed()))) return {};
  expired_ = atOnce_ = false;
  size_ = bar.bounds().size;
  auto last = std::exchange(view_, make<UIView>(bar.bounds()));
  view_->setOpaque(false);
  bar.addSubview(view_);
  if (former)
    *former = last;
  else if (last)
    last->removeFromSuperview();
  return view_;
}
