// What every bar keeps: images for its background, and one view with all that stands for its items.
#pragma once
#include <map>

#include "platform/UIKit/Bars/UIBarItem.h"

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
  void expire(UIView& bar);  // something about the bar or its items has changed
  // A new view over the whole bar, to be filled; nothing while the former one is still right. That goes, unless the
  // caller asks for it.
  Ref<UIView> renew(UIView& bar, Ref<UIView>* former = nullptr);

 private:
  Ref<UIView> view_;
  CGSize size_;
  bool expired_ = true;
};
