#include "framework/Classes/Animation/Public/QWAnimation.h"

#include <cmath>

#include "framework/Classes/Animation/Public/QWAnimationManager.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWAnimation)

Ref<QWAnimationManager> QWAnimation::animationManager() const { return manager_; }
void QWAnimation::setAnimationManager(Ref<QWAnimationManager> manager) {
  if (auto former = manager_.get()) former->unregisterAnimation(this);
  change("animationManager", [&] { manager_ = manager; });
}

void QWAnimation::tell(QWAnimationEvent event) {
  if (auto run = eventBlock_) run(this, event);  // it may replace itself
}

void QWAnimation::startInManager(const Ref<QWAnimationManager>& manager) {
  KeepAlive alive(this);
  setAnimationManager(manager);
  setCumulatedTime(0);
  auto run = ++run_;
  if (manager) manager->registerAnimation(this);
  tell(QWAnimationEventDidStart);
  if (run == run_) updateUsingRatio(applyModifierstoRatio(0));
}
void QWAnimation::stop() {
  KeepAlive alive(this);
  breakOff();
  if (auto manager = manager_.get()) manager->unregisterAnimation(this);
  tell(QWAnimationEventDidStop);
}

// Whoever is told may stop the animation or start it anew: nothing of the old run follows then.
void QWAnimation::updateUsingTimestampDuration(double, double sinceLastFrame) {
  if (!(duration_ > 0)) return;
  KeepAlive alive(this);
  auto run = run_;
  double before = std::fmod(cumulatedTime_, period());
  setCumulatedTime(cumulatedTime_ + sinceLastFrame);
  double after = std::fmod(cumulatedTime_, period()), ratio = after / period();
  if (after < before && has(QWAnimationOptionRepeat)) tell(QWAnimationEventDidLoop);
  if (run != run_) return;
  updateUsingRatio(applyModifierstoRatio(ratio));
  if (run != run_ || !isOver()) return;
  if (auto manager = manager_.get()) manager->unregisterAnimation(this);
  tell(QWAnimationEventDidEnd);
}

double QWAnimation::applyModifierstoRatio(double ratio) const {
  if (isOver()) ratio = 1;
  if (has(QWAnimationOptionAutoreverse)) ratio = ratio < 0.5 ? 2 * ratio : 1 - 2 * (ratio - 0.5);
  return has(QWAnimationOptionReverse) ? 1 - ratio : ratio;
}
