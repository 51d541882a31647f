// Carries the animations of all layers on, frame by frame, while there are any. For the sources of layers only.
#pragma once
#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Foundation/RunLoops/NSTimer.h"

class Animator : public NSObject {
  OBJECT(Animator, NSObject)
  static void addLayer(CALayer& layer);  // until all of its animations rest
  static void removeLayer(CALayer& layer);
  static void notifyStopLater(const Ref<CAAnimation>& animation);  // of one that didn't finish

  static void stopAllAnimations();

  static void updatePresentations();  // as it is at this moment
  void tick(const Ref<NSTimer>& timer);
  OPERATION("tick:", tick)

 private:
  static Animator& shared();
  std::vector<CALayer*> layers_;
  Ref<NSTimer> timer_;
};
