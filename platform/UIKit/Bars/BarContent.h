// The parts that all bars need: their background images, and the view that contains the buttons and titles of their
// items.
#pragma once
#include <map>

#include "platform/UIKit/Bars/UIBarItem.h"

// Returns the landscape metrics on a phone in landscape orientation, otherwise the default ones.
UIBarMetrics currentBarMetrics();

class BarBackgroundImages {
 public:
  Ref<UIImage> image(UIBarPosition position, UIBarMetrics metrics) const;
  // Returns the background image to draw now: that of the first position that has one. On a phone in landscape
  // orientation, images for the landscape metrics are preferred.
  Ref<UIImage> firstImage(std::initializer_list<UIBarPosition> positions) const;
  void setImage(const Ref<UIImage>& image, UIBarPosition position, UIBarMetrics metrics);

 private:
  std::map<std::pair<UIBarPosition, UIBarMetrics>, Ref<UIImage>> images_;
};

class BarContent {
 public:
  // Requests a new content view, because the bar or one of its items has changed. While a button is pressed, the old
  // view stays until the button is released. `atOnce` replaces the view anyway, for example when another screen is
  // shown.
  void setNeedsNewView(UIView& bar, bool atOnce = false);
  // Returns a new, empty view that covers the bar, or null if the current view stays. The previous view is removed,
  // unless the caller passes `previous` to receive it.
  Ref<UIView> createViewIfNeeded(UIView& bar, Ref<UIView>* previous = nullptr);

 private:
  bool isButtonPressed() const;

  Ref<UIView> view_;
  CGSize size_;
  bool needsNewView_ = true, ignoresPressedButton_ = false;
};
