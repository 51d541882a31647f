// A transition that runs one block when it starts and another when it ends, even if it is interrupted.
#pragma once
#include "platform/CoreAnimation/CATransition.h"

class QWTransition : public CATransition, public CAAnimationDelegate {
  OBJECT(QWTransition, CATransition)
  void init() override;  // makes the transition its own delegate
  PROPERTY(std::function<void()>, beginBlock, setBeginBlock)
  PROPERTY(std::function<void()>, endBlock, setEndBlock)

  void animationDidStart(const Ref<CAAnimation>&) override;
  void animationDidStopFinished(const Ref<CAAnimation>&, bool) override;
};
