/*
 * Advances animations with a display link. Registering and unregistering only fill two lists of
 * pending changes, which update() applies at the start of a frame, before it runs the blocks and
 * the animations. An animation is never in both lists, because entering one removes it from the
 * other.
 */
#include "framework/Classes/Animation/Public/QWAnimationManager.h"

#include <algorithm>

#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWAnimationManager)

namespace {
// The target of the display link. A display link retains its target, so the manager itself would never be destroyed.
class FrameListener : public NSObject {
  OBJECT(FrameListener, NSObject)
  void update(const Ref<CADisplayLink>& displayLink) {
    if (auto animationManager = manager.get()) animationManager->update(displayLink);
  }
  OPERATION("update:", update)
  Weak<QWAnimationManager> manager;
};
IMPLEMENT(FrameListener)
}  // namespace

void QWAnimationManager::registerInScreen(const Ref<UIScreen>& screen) {
  // Ends the previous link first; otherwise two links would update the animations.
  unregisterFromScreen();
  if (!screen) return;
  auto listener = make<FrameListener>();
  listener->manager = this;
  displayLink_ = screen->displayLinkWithTargetSelector(listener, "update:");
  // The common modes keep animations moving while the user scrolls.
  displayLink_->addToRunLoopForMode(NSRunLoop::mainRunLoop(), NSRunLoopCommonModes);
}
void QWAnimationManager::unregisterFromScreen() {
  if (auto link = std::exchange(displayLink_, nullptr)) link->invalidate();
  // The next frame then counts as the first, so the time without a screen isn't added to the
  // animations.
  previousFrameTime_ = -1;
}

// ---- adding and removing animations

static bool contains(const std::vector<Ref<QWAnimation>>& animations, const Ref<QWAnimation>& animation) {
  return std::find(animations.begin(), animations.end(), animation) != animations.end();
}
void QWAnimationManager::registerAnimation(const Ref<QWAnimation>& animation) {
  std::erase(animationsToRemove_, animation);
  if (!contains(animationsToAdd_, animation)) animationsToAdd_.push_back(animation);
}
void QWAnimationManager::unregisterAnimation(const Ref<QWAnimation>& animation) {
  std::erase(animationsToAdd_, animation);
  // An animation that was only waiting to be added needs no removal.
  if (contains(animations_, animation) && !contains(animationsToRemove_, animation))
    animationsToRemove_.push_back(animation);
}
void QWAnimationManager::stopAllAnimations() {
  for (auto animations : {&animations_, &animationsToAdd_})
    for (auto& animation : *animations) animation->cancelRun();
  animationsToAdd_.clear();
  // The active list stays untouched until the next frame, but update() skips whatever is listed
  // here.
  animationsToRemove_ = animations_;
}
void QWAnimationManager::applyPendingChanges() {
  auto removed = std::exchange(animationsToRemove_, {}), added = std::exchange(animationsToAdd_, {});
  std::erase_if(animations_, [&](auto& animation) { return contains(removed, animation); });
  // An animation that was stopped and restarted between two frames is only in `added`. It's still
  // active, so it isn't added twice.
  for (auto& animation : added)
    if (!contains(animations_, animation)) animations_.push_back(animation);
}

// ---- one frame

void QWAnimationManager::update(const Ref<CADisplayLink>& displayLink) {
  KeepAlive alive(this);
  // Frames at 10.00 and 10.02 give a step of 0.02; the first frame gives 0.
  double now = displayLink->timestamp(), sinceLastFrame = previousFrameTime_ < 0 ? 0 : now - previousFrameTime_;
  previousFrameTime_ = now;
  applyPendingChanges();
  if (auto run = preUpdateBlock_) run(this, now, sinceLastFrame);
  // The loop uses a copy, which also retains the animations while their blocks run. Those
  // unregistered during this frame are skipped, and those started during it wait for the next one,
  // as they have already shown their first value.
  for (auto& animation : Animations(animations_))
    if (!contains(animationsToRemove_, animation) && !contains(animationsToAdd_, animation))
      animation->updateUsingTimestampDuration(now, sinceLastFrame);
  if (auto run = postUpdateBlock_) run(this, now, sinceLastFrame);
}
