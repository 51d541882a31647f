// Provides the content of a layer. A view is the delegate of its own layer.
#pragma once
#include "platform/Runtime/NSObject.h"

class CAAnimation;
class CALayer;
class CGContext;

class CALayerDelegate {
 public:
  virtual void layoutSublayersOfLayer(const Ref<CALayer>&) {}
  virtual void drawLayerInContext(const Ref<CALayer>&, const Ref<CGContext>&) {}
  // Returns the animation that shows a change of the property, or null if it changes immediately.
  virtual Ref<CAAnimation> actionForLayerForKey(const Ref<CALayer>&, Key) { return {}; }

 protected:
  ~CALayerDelegate() = default;
};
