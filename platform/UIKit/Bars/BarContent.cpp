/*
 * Chooses background images for bars and manages the row that holds a bar's buttons.
 * `setNeedsNewView` only marks the row as outdated; `createViewIfNeeded` later replaces it with an
 * empty one for the caller to fill. A pressed button can delay this, so that it doesn't vanish
 * under the finger.
 */
#include "platform/UIKit/Bars/BarContent.h"

#include <algorithm>

#include "platform/UIKit/Bars/UINavigationButton.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Device/UIScreen.h"

UIBarMetrics currentBarMetrics() {
  auto screen = UIScreen::mainScreen()->bounds().size;
  return screen.width > screen.height && !isTablet() ? UIBarMetricsLandscapePhone : UIBarMetricsDefault;
}

Ref<UIImage> BarBackgroundImages::image(UIBarPosition position, UIBarMetrics metrics) const {
  auto found = images_.find({position, metrics});
  return found == images_.end() ? nullptr : found->second;
}
// A landscape image for a later position wins over a default image for an earlier one. The order
// of `positions` only decides between images with the same metrics. An image stored as null counts
// as not found.
Ref<UIImage> BarBackgroundImages::firstImage(std::initializer_list<UIBarPosition> positions) const {
  if (currentBarMetrics() == UIBarMetricsLandscapePhone)
    for (auto position : positions)
      if (auto found = image(position, UIBarMetricsLandscapePhone)) return found;
  for (auto position : positions)
    if (auto found = image(position, UIBarMetricsDefault)) return found;
  return {};
}
void BarBackgroundImages::setImage(const Ref<UIImage>& image, UIBarPosition position, UIBarMetrics metrics) {
  images_[{position, metrics}] = image;
}

namespace {
// Contains the buttons and other views of a bar. A touch between the buttons goes to the nearest button within 24
// points. Other views, such as a title that can be tapped, only get touches inside them.
class BarRow : public UIView {
  OBJECT(BarRow, UIView)
  Ref<UIView> hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) override {
    auto hit = UIView::hitTestWithEvent(point, event);
    // A touched subview, or null for a point outside the row, is returned as it is. Only touches
    // on the row itself look for a button.
    if (hit != this) return hit;
    CGFloat nearest = 24;
    for (auto& each : subviews()) {
      auto button = as<UIButton>(each);
      // Views that aren't usable buttons get the current limit as their distance, so the next line
      // skips them. A button exactly 24 points away is skipped too, and of two equally near
      // buttons the first one wins.
      auto distance = button && canBeTouched(*button) ? distanceTo(button->frame(), point) : nearest;
      if (distance >= nearest) continue;
      nearest = distance;
      hit = button;
    }
    return hit;
  }

  static bool canBeTouched(const UIView& view) {
    return view.userInteractionEnabled() && !view.hidden() && view.alpha() >= 0.01;
  }
  static CGFloat distanceTo(CGRect frame, CGPoint point) {
    auto beyond = [](CGFloat at, CGFloat first, CGFloat last) { return std::max({first - at, at - last, 0.0}); };
    // The larger of the two gaps counts, not the diagonal: a touch 10 points beside and 6 below a
    // button is 10 away. Inside the frame the result is 0.
    return std::max(beyond(point.x, frame.origin.x, CGRectGetMaxX(frame)),
                    beyond(point.y, frame.origin.y, CGRectGetMaxY(frame)));
  }
};
IMPLEMENT(BarRow)
}  // namespace

void BarContent::setNeedsNewView(UIView& bar, bool atOnce) {
  needsNewView_ = true;
  // Once requested, this stays set until the next row is built, even if later calls don't ask for
  // it.
  ignoresPressedButton_ |= atOnce;
  bar.setNeedsDisplay();
  bar.setNeedsLayout();
}
bool BarContent::isButtonPressed() const {
  if (view_)
    for (auto& v : view_->subviews())
      if (auto button = as<UINavigationButton>(v); button && button->isTracking()) return true;
  return false;
}
Ref<UIView> BarContent::createViewIfNeeded(UIView& bar, Ref<UIView>* previous) {
  // A new size rebuilds the row even while a button is pressed. Otherwise a pressed button
  // postpones it, and `needsNewView_` stays set for a later call. Null tells the caller that there
  // is nothing to fill, and `previous` is then left untouched.
  if (size_ == bar.bounds().size && (!needsNewView_ || (!ignoresPressedButton_ && isButtonPressed()))) return {};
  needsNewView_ = ignoresPressedButton_ = false;
  size_ = bar.bounds().size;
  auto last = std::exchange(view_, make<BarRow>(bar.bounds()));
  view_->setOpaque(false);
  bar.addSubview(view_);
  // A caller that passes `previous` takes over the old row, for example to animate it, and must
  // remove it. It is null for the first row.
  if (previous)
    *previous = last;
  else if (last)
    last->removeFromSuperview();
  return view_;
}
