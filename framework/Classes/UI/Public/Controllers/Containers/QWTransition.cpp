#include "framework/Classes/UI/Public/Controllers/Containers/QWTransition.h"

IMPLEMENT(QWTransition)

void QWTransition::init() {
  super::init();
  setDelegate(this);
}
void QWTransition::animationDidStart(const Ref<CAAnimation>&) {
  if (auto block = beginBlock()) block();
}
void QWTransition::animationDidStopFinished(const Ref<CAAnimation>&, bool) {
  if (auto block = endBlock()) block();
}
