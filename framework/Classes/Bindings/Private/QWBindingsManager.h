// Knows all binders by the context that they belong to, and keeps idle ones to be used again. For the main thread only.
#pragma once
#include "framework/Classes/Bindings/Public/QWBinding.h"
#include "framework/Classes/Foundation/Public/QWWeakRef.h"

class QWBindingsManager : public NSObject {
  OBJECT(QWBindingsManager, NSObject)
  static const Ref<QWBindingsManager>& defaultManager();

  template <class T>
  Ref<T> newDequeuedReusableBindingWithClass() {
    return Ref<T>::known(newDequeuedReusableBindingWithClass(T::theClass()).root());
  }
  Ref<QWBinding> newDequeuedReusableBindingWithClass(Class& c);

  void bindWithContext(const Ref<QWBinding>& binding, const Object& context);
  void unbind(const Ref<QWBinding>& binding);
  void unregister(const Ref<QWBinding>& binding);  // one that was unbound, or whose object has died
  void unbindAllBindingsWithContextDoNotUnbindBecauseObjectIsDeallocated(const Object& context, bool isDeallocated);

  const MutableDictionary& bindingsForContext() const { return bindingsForContext_; }
  const MutableDictionary& bindingsPoolForClass() const { return bindingsPoolForClass_; }
  String description() const override { return bindingsForContext_->description(); }

 private:
  Ref<NSMutableArray> poolForClass(Class& c);
  void recycleBinding(const Ref<QWBinding>& binding);

  MutableDictionary bindingsForContext_ = make<NSMutableDictionary>();    // sets of binders
  MutableDictionary bindingsPoolForClass_ = make<NSMutableDictionary>();  // lists of binders, by name of their class
};
