// Refers to an object without retaining it, and calls back when the object is destroyed, on the same thread. On this
// thread, object() still returns the object during its destruction, so that data stored for it can be cleaned up.
// References can be created and read on any thread.
#pragma once
#include "framework/Classes/Foundation/Public/QWCallback.h"

class QWWeakRef : public NSObject {
  OBJECT(QWWeakRef, NSObject)
  // The callback gets this reference as its argument.
  void init(const Object& object, const Ref<QWCallback>& callback = nullptr);
  static Ref<QWWeakRef> weakRefWithObject(const Object& object) { return make<QWWeakRef>(object); }
  static Ref<QWWeakRef> weakRefWithObjectCallback(const Object& object, const Ref<QWCallback>& callback);
  static Ref<QWWeakRef> weakRefWithObjectBlock(const Object& object, std::function<void(const Ref<QWWeakRef>&)> block);
  static Ref<QWWeakRef> weakRefWithObjectTargetAction(const Object& object, const Object& target, Selector action);

  ACCESSORS(Weak<NSObject>, object, setObject)
  PROPERTY(Ref<QWCallback>, callback, setCallback)

  // Equal references have the same callback and the same object, even after it was destroyed.
  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override;  // the copy has the same callback
  void dealloc() override;

 private:
  struct ReferenceRegistry;  // attached to the object, with all references to it
  std::shared_ptr<ReferenceRegistry> registry_;
};
