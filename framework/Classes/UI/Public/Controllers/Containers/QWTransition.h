// A transition that runs blocks when it begins and when it is over, however it ends.
#pragma once
#include "platform/CoreAnimation/CATransition.h"

class QWTransition : public CATransition, public CAAnimationDelegate {
  OBJECT(QWTransition, CATransition)
  void init() override;  // it is its own delegate
  PROPERTY(std::function<void()>, beginBlock, setBeginBlock)
  PROPERTY(std::function<void()>, endBlock, setEndBlock)

  void animationDidStart(const Ref<CAAnimation>&) override;
  void animationDidStopFinished(const Ref<CAAnimation>&, bool) override;
};
