// Refers to an object without owning it, and calls back when the object dies, on the thread where it does. There it
// answers the object until then, also while that cleans up after itself: books that are kept under it can still be
// closed. Any thread may make references to an object, and read them.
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

  // The same object, also when it has gone since, and the same callback.
  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override;  // calls back as well
  void dealloc() override;

 private:
  struct Companion;  // attached to the object; knows all references to it
  std::shared_ptr<Companion> companion_;
};
