// Passes the notifications with one name, from one sender or from any, to a block. Without a block, it calls an
// operation of a target.
#pragma once
#include "framework/Classes/Bindings/Private/QWTargetBinding.h"
#include "platform/Foundation/NSNotificationCenter.h"

class QWNotificationBlockBinder : public QWTargetBinding {
  OBJECT(QWNotificationBlockBinder, QWTargetBinding)
  PROPERTY(String, notificationName, setNotificationName)
  void setBlock(std::function<void(const Ref<NSNotification>&)> block) { block_ = std::move(block); }

  void onNotification(const Ref<NSNotification>& notification) { deliver(notification); }
  OPERATION("onNotification:", onNotification)
  void reset() override;
  String description() const override;

 protected:
  bool startObserving(const Object& sender) override;
  void stopObserving(const Object& sender) override;
  void execute(const Object& notification) override;

 private:
  BindingBlock<const Ref<NSNotification>&> block_;
};
