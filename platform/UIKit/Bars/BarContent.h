// What every bar keeps: images for its background, and one view with all that stands for its items.
#pragma once
#include <map>

#include "platform/UIKit/Bars/UIBarItem.h"

UIBarMetrics currentBarMetrics();  // those of a phone held across, or the default ones

class BarBackgrounds {
 public:
  Ref<UIImage> image(UIBarPosition position, UIBarMetrics metrics) const;
  // The one to draw now: those for a phone held across come before the others.
  Ref<UIImage> firstImage(std::initializer_list<UIBarPosition> positions) const;
  void setImage(const Ref<UIImage>& image, UIBarPosition position, UIBarMetrics metrics);

 private:
  std::map<std::pair<UIBarPosition, UIBarMetrics>, Ref<UIImage>> images_;
};

class BarContent {
 public:
  // Something about the bar or its items has changed. While one of its buttons is pressed that waits, unless it is
  // about another screen: who presses a button must be able to let go of it.
  void setNeedsRenewal(UIView& bar, bool atOnce = false);
  // A new view over the whole bar, to be filled; nothing while the former one stays. That goes, unless the caller asks
  // for it.
  Ref<UIView> renewIfNeeded(UIView& bar, Ref<UIView>* former = nullptr);

 private:
  bool isButtonPressed() const;

  Ref<UIView> view_;
  CGSize size_;
  bool needsRenewal_ = true, renewsAtOnce_ = false;
};
