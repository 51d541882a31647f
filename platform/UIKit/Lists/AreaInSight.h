#pragma once
#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/UIKit/Views/UIView.h"

// What shows of a list's content. One that shrinks before the viewer's eyes still shows what lies beyond its new end.
inline CGRect areaInSight(const UIView& list) {
  auto area = list.bounds();
  if (!list.layer()->animationForKey("bounds")) return area;
  auto shown = list.layer()->presentationLayer()->bounds().size;
  return {area.origin, {std::max(area.size.width, shown.width), std::max(area.size.height, shown.height)}};
}
