// Moves its animations with the frames of a screen. Whoever uses one keeps it, and registers it for as long as
// something should move.
#pragma once
#include "framework/Classes/Animation/Public/QWAnimation.h"
#include "platform/CoreAnimation/CADisplayLink.h"
#include "platform/UIKit/Device/UIScreen.h"

// Runs before or after the animations of each frame.
using QWAnimationManagerBlock =
    std::function<void(const Ref<QWAnimationManager>& manager, double timestamp, double sinceLastFrame)>;

class QWAnimationManager : public NSObject {
  OBJECT(QWAnimationManager, NSObject)
  PROPERTY(QWAnimationManagerBlock, preUpdateBlock, setPreUpdateBlock)
  PROPERTY(QWAnimationManagerBlock, postUpdateBlock, setPostUpdateBlock)

  void registerInScreen(const Ref<UIScreen>& screen);
  void unregisterFromScreen();  // everything waits until it is registered again

  // Both count from the next frame on; the last word holds. An animation that has been taken out moves no more.
  void registerAnimation(const Ref<QWAnimation>& animation);
  void unregisterAnimation(const Ref<QWAnimation>& animation);
  void stopAllAnimations();  // without a word to anybody

  void update(const Ref<CADisplayLink>& displayLink);
  OPERATION("update:", update)

 protected:
  void dealloc() override { unregisterFromScreen(); }

 private:
  using Animations = std::vector<Ref<QWAnimation>>;
  void applyPendingChanges();

  Ref<CADisplayLink> displayLink_;
  Animations animations_, animationsToAdd_, animationsToRemove_;
  double previousFrameTime_ = -1;  // none yet
};
