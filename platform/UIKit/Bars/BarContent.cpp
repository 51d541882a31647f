#include "platform/UIKit/Bars/BarContent.h"

#include "platform/UIKit/Application/UIDevice.h"
#include "platform/UIKit/Application/UIScreen.h"

Ref<UIImage> BarBackgrounds::image(UIBarPosition position, UIBarMetrics metrics) const {
  auto found = images_.find({position, metrics});
  return found == images_.end() ? nullptr : found->second;
}
Ref<UIImage> BarBackgrounds::firstImage(std::initializer_list<UIBarPosition> positions) const {
  auto screen = UIScreen::mainScreen()->bounds().size;
  bool across =
      screen.width > screen.height && UIDevice::currentDevice()->userInterfaceIdiom() == UIUserInterfaceIdiomPhone;
  if (across)
    for (auto position : positions)
      if (auto found = image(position, UIBarMetricsLandscapePhone)) return found;
  for (auto position : positions)
    if (auto found = image(position, UIBarMetricsDefault)) return found;
  return {};
}
void BarBackgrounds::setImage(const Ref<UIImage>& image, UIBarPosition position, UIBarMetrics metrics) {
  images_[{position, metrics}] = image;
}

void BarContent::expire(UIView& bar) {
  expired_ = true;
  bar.setNeedsDisplay();
  bar.setNeedsLayout();
}
Ref<UIView> BarContent::renew(UIView& bar, Ref<UIView>* former) {
  if (!expired_ && size_ == bar.bounds().size) return {};
  expired_ = false;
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
