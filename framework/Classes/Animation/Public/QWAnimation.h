// Runs code once for each frame: the time since the start becomes a ratio from 0 to 1, and subclasses do something with
// it.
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
  QWAnimationOptionAutoreverse = 8,  // there and back, in twice the duration
  QWAnimationOptionRepeat = 16       // until it is stopped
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

  PROPERTY(double, duration, setDuration)  // of one way, in seconds; without one nothing moves
  PROPERTY(QWAnimationOptions, options, setOptions)
  PROPERTY(QWAnimationUpdateBlock, updateBlock, setUpdateBlock)  // called by subclasses with each new value
  PROPERTY(QWAnimationEventBlock, eventBlock, setEventBlock)
  PROPERTY(double, cumulatedTime, setCumulatedTime)  // since the start
  ACCESSORS(Weak<QWAnimationManager>, animationManager, setAnimationManager)

  // It shows its first value at once, and moves from the next frame on. The manager keeps it until it ends.
  void startInManager(const Ref<QWAnimationManager>& manager);
  void stop();
  void cancelRun() { ++runNumber_; }  // nothing more comes of the present run; its manager says so

  void updateUsingTimestampDuration(double timestamp, double sinceLastFrame);
  double applyModifierstoRatio(double ratio) const;
  virtual void updateUsingRatio(double) {}

 private:
  bool hasOption(QWAnimationOptions option) const { return (options_ & option) != 0; }
  double cycleDuration() const { return hasOption(QWAnimationOptionAutoreverse) ? 2 * duration_ : duration_; }
  bool isFinished() const { return cumulatedTime_ >= cycleDuration() && !hasOption(QWAnimationOptionRepeat); }
  void sendEvent(QWAnimationEvent event);

  Weak<QWAnimationManager> manager_;
  int runNumber_ = 0;  // another one after each start and stop
};
