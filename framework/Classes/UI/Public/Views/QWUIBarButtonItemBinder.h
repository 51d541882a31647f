// Runs a block when a bar button is tapped. A bar button can only have one target, so a button that already has one
// can't be bound.
#pragma once
#include "framework/Classes/Bindings/Private/QWTargetBinding.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"

class QWUIBarButtonItemBinder : public QWTargetBinding {
  OBJECT(QWUIBarButtonItemBinder, QWTargetBinding)
  Ref<UIBarButtonItem> barButtonItem() const { return as<UIBarButtonItem>(instance()); }
  void setBarButtonItem(const Ref<UIBarButtonItem>& item) { setInstance(item); }
  void setBlock(std::function<void()> block) { block_ = std::move(block); }

  void buttonClicked() { deliver(nullptr); }
  OPERATION("buttonClicked", buttonClicked)
  void reset() override;
  String description() const override;

 protected:
  bool startObserving(const Object& item) override;
  void stopObserving(const Object& item) override;
  void execute(const Object&) override;

 private:
  BindingBlock<> block_;
};
