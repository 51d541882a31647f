// How far content can be scrolled, and how it moves when nobody holds it.
#pragma once
#include "platform/Graphics/CGGeometry.h"

struct ScrollLimits {
  CGPoint least, most;
  bool operator==(const ScrollLimits&) const = default;

  CGPoint clamp(CGPoint offset) const;
  // A finger drags the content beyond its edges too, where it follows ever less, up to the length of the view; and the
  // other way round.
  CGPoint addResistance(CGPoint held, CGSize view) const;
  CGPoint removeResistance(CGPoint offset, CGSize view) const;
};

// The content loses speed on its way to a target inside of its limits. Beyond them a spring draws it back, unless it is
// fast enough to get to such a target by itself.
struct Gliding {
  CGPoint target, velocity;
  ScrollLimits limits;
  double timeConstant;  // seconds until a third of the way is left

  bool step(CGPoint& offset, double seconds);  // false once it has come to rest
};
