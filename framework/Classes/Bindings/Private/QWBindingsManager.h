// Stores the active binders by their binding context, and unused ones for reuse. For the main thread only.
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
  void unregister(const Ref<QWBinding>& binding);  // for binders that have already stopped; prepares them for reuse
  void unbindAllBindingsWithContextDoNotUnbindBecauseObjectIsDeallocated(const Object& context, bool isDeallocated);

  const MutableDictionary& bindingsForContext() const { return bindingsForContext_; }
  const MutableDictionary& bindingsPoolForClass() const { return bindingsPoolForClass_; }
  String description() const override { return bindingsForContext_->description(); }

 private:
  Ref<NSMutableArray> unusedBindingsForClass(Class& c);
  void recycleBinding(const Ref<QWBinding>& binding);

  MutableDictionary bindingsForContext_ = make<NSMutableDictionary>();    // sets of active binders
  MutableDictionary bindingsPoolForClass_ = make<NSMutableDictionary>();  // arrays of unused binders, by class name
};
