// Helps to implement properties that contain a subview, such as `backgroundView`.
#pragma once
#include "platform/UIKit/Views/UIView.h"

// Stores `view` in `slot` and inserts it into `parent` at `index`. The previous view is removed from `parent`.
inline void replaceSubview(UIView& parent, Ref<UIView>& slot, const Ref<UIView>& view, int64_t index) {
  auto previous = std::exchange(slot, view);
  if (previous && previous != view && previous->superview().root() == &parent) previous->removeFromSuperview();
  if (view) parent.insertSubviewAtIndex(view, index);
}
