#include "framework/Classes/UI/Public/Views/QWUIBarButtonItemBinder.h"

#include "platform/Runtime/Log.h"

IMPLEMENT(QWUIBarButtonItemBinder)

bool QWUIBarButtonItemBinder::startObserving(const Object& object) {
  auto item = as<UIBarButtonItem>(object);
  if (!item) return true;
  if (item->target()) {
    assertionFailure(
        "This button has already been binded or initialized with target action. Unfortunatly, UIBarButtonITem only "
        "support 1 target/action");
    return false;  // the button keeps its target
  }
  item->setTarget(self());
  item->setAction("buttonClicked");
  return true;
}
void QWUIBarButtonItemBinder::stopObserving(const Object& object) {
  auto item = as<UIBarButtonItem>(object);
  if (!item) return;
  item->setTarget(nullptr);
  item->setAction({});
}
void QWUIBarButtonItemBinder::execute(const Object&) {
  if (block_) block_();
}
void QWUIBarButtonItemBinder::reset() {
  super::reset();
  block_ = {};
}
String QWUIBarButtonItemBinder::description() const {
  return format("<QWUIBarButtonItemBinder : %p>{\nbarButtonItemRef = %@}", this, barButtonItem());
}
