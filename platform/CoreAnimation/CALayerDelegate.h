// Whoever fills a layer: its view, as a rule.
#pragma once
#include "platform/Runtime/NSObject.h"

class CAAnimation;
class CALayer;
class CGContext;

class CALayerDelegate {
 public:
  virtual void layoutSublayersOfLayer(const Ref<CALayer>&) {}
  virtual void drawLayerInContext(const Ref<CALayer>&, const Ref<CGContext>&) {}
  // The animation that a change of the property shows with; nothing where it shows at once.
  virtual Ref<CAAnimation> actionForLayerForKey(const Ref<CALayer>&, Key) { return {}; }

 protected:
  ~CALayerDelegate() = default;
};
