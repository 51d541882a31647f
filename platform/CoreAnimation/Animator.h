// Updates the animations of all layers, frame by frame, while any of them is running.
#pragma once
#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Foundation/RunLoops/NSTimer.h"

class Animator : public NSObject {
  OBJECT(Animator, NSObject)
  static void addLayer(CALayer& layer);  // updates the layer until all its animations have ended
  static void removeLayer(CALayer& layer);
  static void notifyStopLater(const Ref<CAAnimation>& animation);  // for an animation that was stopped before its end

  static void stopAllAnimations();

  static void updatePresentations();  // updates the presentation layers of all animated layers to the current time
  void tick(const Ref<NSTimer>& timer);
  OPERATION("tick:", tick)

 private:
  static Animator& shared();
  std::vector<CALayer*> layers_;
  Ref<NSTimer> timer_;
};
