// Passes the value at a key path to a block after every change. Without a block, it calls an operation of a target.
#pragma once
#include "framework/Classes/Bindings/Private/QWTargetBinding.h"

class QWDataBlockBinder : public QWTargetBinding {
  OBJECT(QWDataBlockBinder, QWTargetBinding)
  PROPERTY(String, keyPath, setKeyPath)
  void setBlock(std::function<void(const Object&)> block) { block_ = std::move(block); }

  void executeWithValue(const Object& value) { execute(value); }
  void reset() override;
  String description() const override;
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 protected:
  bool startObserving(const Object& instance) override;
  void stopObserving(const Object& instance) override;
  void execute(const Object& value) override;

 private:
  BindingBlock<const Object&> block_;
};
