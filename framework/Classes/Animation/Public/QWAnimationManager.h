// Updates its animations for each frame of a screen. Register the manager in a screen while something should move, and
// retain it for that time.
#pragma once
#include "framework/Classes/Animation/Public/QWAnimation.h"
#include "platform/CoreAnimation/CADisplayLink.h"
#include "platform/UIKit/Device/UIScreen.h"

// Called before or after the animations are updated in each frame.
using QWAnimationManagerBlock =
    std::function<void(const Ref<QWAnimationManager>& manager, double timestamp, double sinceLastFrame)>;

class QWAnimationManager : public NSObject {
  OBJECT(QWAnimationManager, NSObject)
  PROPERTY(QWAnimationManagerBlock, preUpdateBlock, setPreUpdateBlock)
  PROPERTY(QWAnimationManagerBlock, postUpdateBlock, setPostUpdateBlock)

  void registerInScreen(const Ref<UIScreen>& screen);
  void unregisterFromScreen();  // pauses all animations until the manager is registered again

  // Registering and unregistering take effect with the next frame, and the last call counts. However, an animation that
  // is unregistered stops moving at once.
  void registerAnimation(const Ref<QWAnimation>& animation);
  void unregisterAnimation(const Ref<QWAnimation>& animation);
  void stopAllAnimations();  // without sending events

  void update(const Ref<CADisplayLink>& displayLink);
  OPERATION("update:", update)

 protected:
  void dealloc() override { unregisterFromScreen(); }

 private:
  using Animations = std::vector<Ref<QWAnimation>>;
  void applyPendingChanges();

  Ref<CADisplayLink> displayLink_;
  Animations animations_, animationsToAdd_, animationsToRemove_;
  double previousFrameTime_ = -1;  // negative before the first frame
};
