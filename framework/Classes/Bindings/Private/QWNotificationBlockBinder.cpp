#include "framework/Classes/Bindings/Private/QWNotificationBlockBinder.h"

IMPLEMENT(QWNotificationBlockBinder)

bool QWNotificationBlockBinder::startObserving(const Object& sender) {
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(self(), "onNotification:", notificationName(),
                                                                       sender);
  return true;
}
void QWNotificationBlockBinder::stopObserving(const Object& sender) {
  NSNotificationCenter::defaultCenter()->removeObserverNameObject(self(), notificationName(), sender);
}

void QWNotificationBlockBinder::execute(const Object& notification) {
  block_ ? block_(as<NSNotification>(notification)) : sendToTarget({notification});
}

void QWNotificationBlockBinder::reset() {
  super::reset();
  setNotificationName(nullptr);
  block_ = {};
}
String QWNotificationBlockBinder::description() const {
  return format("<QWNotificationBlockBinder : %p>{\ninstanceRef = %@\nNotificationName = %@}", this, instance(),
                notificationName());
}
