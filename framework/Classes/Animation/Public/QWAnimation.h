// Runs code for each frame of an animation. The time since the start is converted to a ratio from 0 to 1, and
// subclasses use this ratio.
//
//   auto fade = make<QWAnimationInterpolator>();
//   fade->setDuration(0.3);
//   fade->setValues(arrayOf(0.0, 1.0));
//   fade->setUpdateBlock([=](auto&, const Object& value) { ... });
//   fade->startInManager(manager);
#pragma once
#include "platform/Runtime/Runtime.h"

class QWAnimation;
class QWAnimationManager;

enum QWAnimationOptions : int64_t {
  QWAnimationOptionReverse = 4,
  QWAnimationOptionAutoreverse = 8,  // forwards and then backwards, which takes twice the duration
  QWAnimationOptionRepeat = 16       // until the animation is stopped
};
enum QWAnimationEvent : int32_t {
  QWAnimationEventDidStart,
  QWAnimationEventDidEnd,
  QWAnimationEventDidLoop,
  QWAnimationEventDidStop
};
using QWAnimationUpdateBlock = std::function<void(const Ref<QWAnimation>& animation, const Object& value)>;
using QWAnimationEventBlock = std::function<void(const Ref<QWAnimation>& animation, QWAnimationEvent event)>;

class QWAnimation : public NSObject {
  OBJECT(QWAnimation, NSObject)
  static Ref<QWAnimation> animation() { return make<QWAnimation>(); }

  PROPERTY(double, duration, setDuration)  // in seconds, for one direction; the animation doesn't move if it is zero
  PROPERTY(QWAnimationOptions, options, setOptions)
  PROPERTY(QWAnimationUpdateBlock, updateBlock, setUpdateBlock)  // called by subclasses with each new value
  PROPERTY(QWAnimationEventBlock, eventBlock, setEventBlock)
  PROPERTY(double, cumulatedTime, setCumulatedTime)  // since the start, in seconds
  ACCESSORS(Weak<QWAnimationManager>, animationManager, setAnimationManager)

  // Shows the first value at once and starts moving with the next frame. The manager retains the animation until it
  // ends.
  void startInManager(const Ref<QWAnimationManager>& manager);
  void stop();
  void cancelRun() { ++runNumber_; }  // skips the rest of a running update, but doesn't unregister the animation

  void updateUsingTimestampDuration(double timestamp, double sinceLastFrame);
  double applyModifierstoRatio(double ratio) const;
  virtual void updateUsingRatio(double) {}

 private:
  bool hasOption(QWAnimationOptions option) const { return (options_ & option) != 0; }
  double cycleDuration() const { return hasOption(QWAnimationOptionAutoreverse) ? 2 * duration_ : duration_; }
  bool isFinished() const { return cumulatedTime_ >= cycleDuration() && !hasOption(QWAnimationOptionRepeat); }
  void sendEvent(QWAnimationEvent event);

  Weak<QWAnimationManager> manager_;
  int runNumber_ = 0;  // changes with each start and stop, so a running update notices them
};
