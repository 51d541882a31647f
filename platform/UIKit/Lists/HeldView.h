// A subview that a property of its parent holds.
#pragma once
#include "platform/UIKit/Views/UIView.h"

// The former one leaves, and the new one lies at that index.
inline void replaceSubview(UIView& parent, Ref<UIView>& slot, const Ref<UIView>& view, int64_t index) {
  auto former = std::exchange(slot, view);
  if (former && former != view && former->superview().root() == &parent) former->removeFromSuperview();
  if (view) parent.insertSubviewAtIndex(view, index);
}
