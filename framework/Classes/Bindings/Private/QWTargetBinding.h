// What binders share that watch one object, and may send to another one. They own neither; when one of them dies, the
// binder stops and goes back to be used again.
#pragma once
#include "framework/Classes/Bindings/Public/QWBinding.h"
#include "framework/Classes/Foundation/Public/QWWeakRef.h"

class QWTargetBinding : public QWBinding {
  OBJECT(QWTargetBinding, QWBinding)
  Object instance() const { return instanceRef_->object(); }
  void setInstance(const Object& instance) { instanceRef_->setObject(instance); }
  Object target() const { return targetRef_->object(); }
  void setTarget(const Object& target) { targetRef_->setObject(target); }
  PROPERTY(Selector, selector, setSelector)
  READONLY(bool, binded)

  void init() override;
  void dealloc() override { reset(); }

  void bind() override;
  void unbind() override;
  void reset() override;

  void releaseInstance(const Ref<QWWeakRef>& dying);
  OPERATION("releaseInstance:", releaseInstance)
  void releaseTarget(const Ref<QWWeakRef>& dying);
  OPERATION("releaseTarget:", releaseTarget)

 protected:
  // Registers with the instance, which may be nothing. False: there is nothing to watch.
  virtual bool startObserving(const Object& instance) = 0;
  virtual void stopObserving(const Object& instance) = 0;  // nothing when it has died on another thread

  void sendToTarget(std::initializer_list<Object> arguments);

 private:
  void unbindOnMainThread();

  Ref<QWWeakRef> instanceRef_, targetRef_;
  bool binded_ = false;
};

// The block that a binder runs. It stays whole while it runs, even when that ends the binding.
template <class... A>
class BindingBlock {
 public:
  using Block = std::function<void(A...)>;
  Reaction(Block block = nullptr) : block_(block ? std::make_shared<const Block>(std::move(block)) : nullptr) {}
  explicit operator bool() const { return bool(block_); }
  void operator()(A... a) const {
    auto running = block_;
    (*running)(a...);
  }

 private:
  std::shared_ptr<const Block> block_;
};
