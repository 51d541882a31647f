/*
 * Converts the time since the start to a ratio and passes it to updateUsingRatio(), which
 * subclasses override. The manager supplies the time of each frame; starting and stopping register
 * the animation there and change the run number, which is compared after calls that can run
 * foreign blocks.
 */
#include "framework/Classes/Animation/Public/QWAnimation.h"

#include <cmath>

#include "framework/Classes/Animation/Public/QWAnimationManager.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWAnimation)

Ref<QWAnimationManager> QWAnimation::animationManager() const { return manager_; }
void QWAnimation::setAnimationManager(Ref<QWAnimationManager> manager) {
  // Otherwise the previous manager would go on advancing the animation too.
  if (auto previous = manager_.get()) previous->unregisterAnimation(this);
  change("animationManager", [&] { manager_ = manager; });
}

void QWAnimation::sendEvent(QWAnimationEvent event) {
  if (auto run = eventBlock_) run(this, event);  // a copy, because the block may replace `eventBlock_`
}

void QWAnimation::startInManager(const Ref<QWAnimationManager>& manager) {
  KeepAlive alive(this);
  setAnimationManager(manager);
  setCumulatedTime(0);
  auto run = ++runNumber_;
  if (manager) manager->registerAnimation(this);
  sendEvent(QWAnimationEventDidStart);
  // Skipped if the block stopped or restarted the animation during the start event.
  if (run == runNumber_) updateUsingRatio(applyModifierstoRatio(0));
}
void QWAnimation::stop() {
  KeepAlive alive(this);
  cancelRun();
  if (auto manager = manager_.get()) manager->unregisterAnimation(this);
  sendEvent(QWAnimationEventDidStop);
}

// The blocks that are called here may stop or restart the animation. Then the rest of this update is skipped.
void QWAnimation::updateUsingTimestampDuration(double, double sinceLastFrame) {
  // Also keeps fmod() below from dividing by zero.
  if (!(duration_ > 0)) return;
  KeepAlive alive(this);
  auto run = runNumber_;
  double before = std::fmod(cumulatedTime_, cycleDuration());
  setCumulatedTime(cumulatedTime_ + sinceLastFrame);
  // With a duration of 0.3 and autoreverse, a cycle takes 0.6. Going from 0.55 to 0.65 gives 0.55
  // before and 0.05 after, so a new cycle has begun, with a ratio of about 0.08.
  double after = std::fmod(cumulatedTime_, cycleDuration()), ratio = after / cycleDuration();
  if (after < before && hasOption(QWAnimationOptionRepeat)) sendEvent(QWAnimationEventDidLoop);
  if (run != runNumber_) return;
  updateUsingRatio(applyModifierstoRatio(ratio));
  if (run != runNumber_ || !isFinished()) return;
  if (auto manager = manager_.get()) manager->unregisterAnimation(this);
  sendEvent(QWAnimationEventDidEnd);
}

double QWAnimation::applyModifierstoRatio(double ratio) const {
  // The time has usually passed the end by now, and its remainder would jump back to the
  // beginning.
  if (isFinished()) ratio = 1;
  // A ratio of 0.6 becomes 1 - 2 * 0.1 = 0.8, on the way back. At the end, 1 becomes 0, the first
  // value.
  if (hasOption(QWAnimationOptionAutoreverse)) ratio = ratio < 0.5 ? 2 * ratio : 1 - 2 * (ratio - 0.5);
  return hasOption(QWAnimationOptionReverse) ? 1 - ratio : ratio;
}
