// Refers to an object without owning it, and calls back when the object dies. Until then it answers the object, also
// while that cleans up after itself: books that are kept under it can still be found and closed.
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

  bool isEqual(const Object& other) const override;  // the same object and the same callback
  size_t hash() const override;
  String description() const override;
  Object copy() const override;  // calls back as well
  void dealloc() override;

 private:
  NSObject* object_ = nullptr;
};
