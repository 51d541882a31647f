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

// ---- end of the animation

// The animated view stays on the screen until all animations have ended, because the record's new slot is still empty.
void QVDModelObserverCommand::animationEnded() {
  Ref<QVDModelObserverCommand> self = this;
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

// ---- blocks of the screen

void QVDModelObserverCommand::lanchAnimation() { assertionFailure("Base class implementation"); }
void QVDModelObserverCommand::updateSubControllers() { assertionFailure("Base class implementation"); }

using Blocks = QVDModelObserver::CommandBlock;
static void animate(QVDModelObserverCommand& command, Blocks block) {
  block ? block(&command) : command.animationEnded();
}
static void runBlock(QVDModelObserverCommand& command, Blocks block) {
  if (block) block(&command);
}
void QVDModelObserverInsertCommand::lanchAnimation() { animate(*this, modelObserver()->insertAnimationBlock()); }
void QVDModelObserverRemoveCommand::lanchAnimation() { animate(*this, modelObserver()->removeAnimationBlock()); }
void QVDModelObserverMoveCommand::lanchAnimation() { animate(*this, modelObserver()->moveAnimationBlock()); }
void QVDModelObserverInsertCommand::updateSubControllers() { runBlock(*this, modelObserver()->insertBlock()); }
void QVDModelObserverRemoveCommand::updateSubControllers() { runBlock(*this, modelObserver()->removeBlock()); }
void QVDModelObserverMoveCommand::updateSubControllers() { runBlock(*this, modelObserver()->moveBlock()); }
