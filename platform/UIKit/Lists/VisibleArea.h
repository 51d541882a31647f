#pragma once
#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/UIKit/Views/UIView.h"

// Returns the visible part of a list's content. While the list's size is animated to a smaller one, this includes the
// part that is still visible beyond its new end.
inline CGRect visibleAreaOf(const UIView& list) {
  auto area = list.bounds();
  if (!list.layer()->animationForKey("bounds")) return area;
  auto shown = list.layer()->presentationLayer()->bounds().size;
  return {area.origin, {std::max(area.size.width, shown.width), std::max(area.size.height, shown.height)}};
}
