// Runs a block when a control sends one of the given events. Without a block, it calls an operation of a target.
#pragma once
#include "framework/Classes/Bindings/Private/QWTargetBinding.h"
#include "platform/UIKit/Controls/UIControl.h"

class QWUIControlBlockBinder : public QWTargetBinding {
  OBJECT(QWUIControlBlockBinder, QWTargetBinding)
  PROPERTY(UIControlEvents, controlEvents, setControlEvents)
  Ref<UIControl> control() const { return as<UIControl>(instance()); }
  void setControl(const Ref<UIControl>& control) { setInstance(control); }
  void setBlock(std::function<void()> block) { block_ = std::move(block); }

  void controlChange() { deliver(nullptr); }
  OPERATION("controlChange", controlChange)
  void init() override;
  void reset() override;
  String description() const override;

 protected:
  bool startObserving(const Object& control) override;
  void stopObserving(const Object& control) override;
  void execute(const Object&) override;

 private:
  BindingBlock<> block_;
};
