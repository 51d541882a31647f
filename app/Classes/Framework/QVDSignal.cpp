#include "app/Classes/Framework/QVDSignal.h"

#include "platform/Runtime/Log.h"

IMPLEMENT(QVDSlot)
IMPLEMENT(QVDSignal)

Ref<QVDSlot> QVDSlot::slotWithSelP(const Object& receiver, Selector selector, int32_t priority) {
  auto slot = make<QVDSlot>();
  slot->setInstance(receiver);
  slot->selector_ = selector;
  slot->setPriority(priority);
  return slot;
}
const char* QVDSlot::getSignature() const {
  auto receiver = instance();
  auto method = receiver && selector_ ? receiver->operation(selector_.name()) : nullptr;
  return method ? method->signature : nullptr;
}

Ref<QVDSignal> QVDSignal::signalWithSignature(const char* signature) {
  auto signal = make<QVDSignal>();
  signal->methodSignature_ = signature;
  return signal;
}

bool QVDSignal::addSlotArrayObject(const Object& object) {
  auto slot = as<QVDSlot>(object);
  if (!slot) {
    assertionFailure("not a slot");
    return false;
  }
  if (methodSignature_ && methodSignature_ != slot->getSignature()) {
    assertionFailure("invalid signature when trying to insert slot!");
    return false;
  }
  slotArray()->addObject(slot);
  return true;
}
bool QVDSignal::addSlotSelector(const Object& receiver, Selector selector) {
  return addSlotArrayObject(QVDSlot::slotWithSel(receiver, selector));
}
bool QVDSignal::removeSlot(const Ref<QVDSlot>& slot) {
  slotArray()->removeObjectIdenticalTo(slot);
  return true;
}
bool QVDSignal::removeSlotSelector(const Object& receiver, Selector selector) {
  for (auto& each : slotArray()) {
    auto slot = as<QVDSlot>(each);
    if (slot->selector() == selector && slot->instance() == receiver) return removeSlot(slot);
  }
  return false;
}

void QVDSignal::send(const Array& arguments) {
  if (disable()) return;
  std::vector<Object> values;
  for (auto& argument : arguments) values.push_back(argument);
  for (auto& each : slotArray()->copied()) {
    auto slot = as<QVDSlot>(each);
    if (slot->valid()) ::send(*slot->instance(), slot->selector().name(), values);
  }
}
