#include "framework/Classes/Bindings/Private/QWUIControlBlockBinder.h"

IMPLEMENT(QWUIControlBlockBinder)

void QWUIControlBlockBinder::init() {
  super::init();
  setControlEvents(UIControlEventTouchUpInside);
}

bool QWUIControlBlockBinder::startObserving(const Object& control) {
  if (auto c = as<UIControl>(control)) c->addTargetActionForControlEvents(self(), "controlChange", controlEvents());
  return true;
}
void QWUIControlBlockBinder::stopObserving(const Object& control) {
  if (auto c = as<UIControl>(control)) c->removeTargetActionForControlEvents(self(), "controlChange", controlEvents());
}
void QWUIControlBlockBinder::execute(const Object&) { block_ ? block_() : sendToTarget({}); }

void QWUIControlBlockBinder::reset() {
  super::reset();
  setControlEvents(UIControlEventTouchUpInside);
  block_ = {};
}
String QWUIControlBlockBinder::description() const {
  return format("<QWUIControlBlockBinder : %p>{\ncontrolRef = %@\ncontrolEvents = %lu}", this, control(),
                controlEvents());
}
