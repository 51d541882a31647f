#include "app/Classes/Framework/QVDModelObserver.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Log.h"

IMPLEMENT(QVDModelObserverCommand)
IMPLEMENT(QVDModelObserverInsertCommand)
IMPLEMENT(QVDModelObserverRemoveCommand)
IMPLEMENT(QVDModelObserverMoveCommand)

void QVDModelObserverCommand::dealloc() {
  removeAnimatedView();
  super::dealloc();
}
void QVDModelObserverCommand::removeAnimatedView() {
  auto moved = view();
  if (!moved) return;
  moved->layer()->removeAllAnimations();
  moved->removeFromSuperview();
}

// ---- the end of its animation

// Until the last one of a batch has ended, its view stands in for the record, whose place is still empty.
void QVDModelObserverCommand::animationEnded() {
  Ref<QVDModelObserverCommand> kept = this;
  auto observer = modelObserver();
  observer && observer->isPending(*this) ? observer->removeCommandForModel(model()) : removeAnimatedView();
}
std::function<void(bool)> QVDModelObserverCommand::animationCompletion() {
  ++openCompletions_;
  return [weak = Weak<QVDModelObserverCommand>(this)](bool) {
    if (auto command = weak.get(); command && --command->openCompletions_ == 0) command->animationEnded();
  };
}
void QVDModelObserverCommand::animationDidStopFinished(const Object&, bool finished) {
  if (finished) animationEnded();
}
void QVDModelObserverCommand::animationDidStopFinishedContext(const Object&, const Ref<NSNumber>& finished,
                                                              const Object&) {
  if (finished && finished->boolValue()) animationEnded();
}

// ---- what the screen does

void QVDModelObserverCommand::lanchAnimation() { assertionFailure("Base class implementation"); }
void QVDModelObserverCommand::updateSubControllers() { assertionFailure("Base class implementation"); }

using Blocks = QVDModelObserver::CommandBlock;
static void animate(QVDModelObserverCommand& command, Blocks block) {
  block ? block(&command) : command.animationEnded();
}
static void carryOut(QVDModelObserverCommand& command, Blocks block) {
  if (block) block(&command);
}
void QVDModelObserverInsertCommand::lanchAnimation() { animate(*this, modelObserver()->insertAnimationBlock()); }
void QVDModelObserverRemoveCommand::lanchAnimation() { animate(*this, modelObserver()->removeAnimationBlock()); }
void QVDModelObserverMoveCommand::lanchAnimation() { animate(*this, modelObserver()->moveAnimationBlock()); }
void QVDModelObserverInsertCommand::updateSubControllers() { carryOut(*this, modelObserver()->insertBlock()); }
void QVDModelObserverRemoveCommand::updateSubControllers() { carryOut(*this, modelObserver()->removeBlock()); }
void QVDModelObserverMoveCommand::updateSubControllers() { carryOut(*this, modelObserver()->moveBlock()); }
