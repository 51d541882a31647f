#include "framework/Classes/UI/Public/Controllers/Containers/QWTransition.h"

IMPLEMENT(QWTransition)

void QWTransition::init() {
  super::init();
  setDelegate(this);
}
void QWTransition::animationDidStart(const Ref<CAAnimation>&) {
  if (auto run = beginBlock()) run();
}
void QWTransition::animationDidStopFinished(const Ref<CAAnimation>&, bool) {
  if (auto run = endBlock()) run();
}
