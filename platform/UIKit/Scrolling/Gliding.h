// Limits of scrolling, and the movement of content that glides on after a drag.
#pragma once
#include "platform/Graphics/CGGeometry.h"

struct ScrollLimits {
  CGPoint least, most;
  bool operator==(const ScrollLimits&) const = default;

  CGPoint clamp(CGPoint offset) const;
  // Beyond its edges, content follows a finger with increasing resistance. `addResistance` turns the offset of the
  // finger into that of the content, and `removeResistance` does the opposite.
  CGPoint addResistance(CGPoint fingerOffset, CGSize viewSize) const;
  CGPoint removeResistance(CGPoint offset, CGSize viewSize) const;
};

// The movement of content after a drag. It slows down on its way to `target`. If the target lies beyond an edge, a
// spring pulls the content back to that edge.
struct Gliding {
  CGPoint target, velocity;
  ScrollLimits limits;
  double timeConstant;  // the seconds after which about a third of the distance is left

  bool advance(CGPoint& offset, double seconds);  // returns false once the content is at rest
};
