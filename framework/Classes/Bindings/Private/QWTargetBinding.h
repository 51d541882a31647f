// The base of binders that observe one object (`instance`) and may call another one (`target`). They retain neither.
// When one of the two is destroyed, the binder stops and becomes available for reuse.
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
  // Starts to observe `instance`, which may be null. Returns false if the binding can't be established. In that case,
  // stopObserving isn't called.
  virtual bool startObserving(const Object& instance) = 0;
  virtual void stopObserving(const Object& instance) = 0;  // also null if it was destroyed on another thread

  void sendToTarget(std::initializer_list<Object> arguments);

 private:
  void unbindOnMainThread();

  Ref<QWWeakRef> instanceRef_, targetRef_;
  bool binded_ = false;
};

// The block that a binder runs. It stays alive until it returns, even if it ends its own binding.
template <class... A>
class BindingBlock {
 public:
  using Block = std::function<void(A...)>;
  BindingBlock(Block block = nullptr) : block_(block ? std::make_shared<const Block>(std::move(block)) : nullptr) {}
  explicit operator bool() const { return bool(block_); }
  void operator()(A... a) const {
    auto running = block_;
    (*running)(a...);
  }

 private:
  std::shared_ptr<const Block> block_;
};
