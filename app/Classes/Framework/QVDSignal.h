// Calls its receivers in the order in which they were added, each with the same arguments.
//
//   auto pages = QVDSignal::signalWithTypes<const Ref<NSNumber>&>();
//   pages->addSlotSelector(indicator, "showPage:");  // must be an OPERATION: setters of a PROPERTY are refused
//   pages->send(arrayOf(3));
#pragma once
#include "platform/Runtime/Values/Values.h"

// A receiver, which isn't retained, and the operation to call.
class QVDSlot : public NSObject {
  OBJECT(QVDSlot, NSObject)
  static Ref<QVDSlot> slotWithSel(const Object& receiver, Selector selector) {
    return slotWithSelP(receiver, selector, 0);
  }
  static Ref<QVDSlot> slotWithSelP(const Object& receiver, Selector selector, int32_t priority);
  PROPERTY(Weak<NSObject>, instance, setInstance)
  Selector selector() const { return selector_; }
  PROPERTY(int32_t, priority, setPriority)  // not used by signals

  const char* getSignature() const;  // equal signatures have the same address; null if the receiver lacks the operation
  bool valid() const { return instance() && selector_; }

 private:
  Selector selector_;
};

class QVDSignal : public NSObject {
  OBJECT(QVDSignal, NSObject)
  void init() override { setSlotArray(make<NSMutableArray>()); }
  static Ref<QVDSignal> signalWithSignature(const char* signature);
  template <class... A>
  static Ref<QVDSignal> signalWithTypes() {  // the parameters of the receivers, which return void
    return signalWithSignature(&Signature<void, Pass<A>...>::tag);
  }
  const char* methodSignature() const { return methodSignature_; }  // null accepts any receiver
  PROPERTY(Ref<NSMutableArray>, slotArray, setSlotArray)
  PROPERTY(bool, disable, setDisable)  // while true, send does nothing

  // Return false if the slot wasn't added or the receiver wasn't found. A receiver may be added more than once.
  bool addSlotArrayObject(const Object& slot);
  bool addSlotSelector(const Object& receiver, Selector selector);
  bool removeSlot(const Ref<QVDSlot>& slot);  // always returns true
  bool removeSlotSelector(const Object& receiver, Selector selector);

  void send(const Array& arguments);

 private:
  const char* methodSignature_ = nullptr;
};
