// Runs a block when a view is dragged. Without a block, calls an action of the target.
#pragma once
#include "framework/Classes/Bindings/Private/QWTargetBinding.h"
#include "framework/Classes/UI/Public/Views/UIView+DragNDrop.h"

class UIViewDragDropBlockBinder : public QWTargetBinding {
  OBJECT(UIViewDragDropBlockBinder, QWTargetBinding)
  PROPERTY(QWDragEvents, dragEvents, setDragEvents)
  Ref<UIView> view() const { return as<UIView>(instance()); }
  void setView(const Ref<UIView>& view) { setInstance(view); }
  void setBlock(QWDragBlock block) { block_ = std::move(block); }

  void dragEventForObjectTouchDragEvent(const Object& view, const Object& touch, const Object& event);
  OPERATION("dragEventForObject:touch:dragEvent:", dragEventForObjectTouchDragEvent)
  void reset() override;
  String description() const override;

 protected:
  bool startObserving(const Object& view) override;
  void stopObserving(const Object& view) override;
  void execute(const Object& arguments) override;

 private:
  BindingBlock<const Ref<UIView>&, const Ref<UITouch>&, int64_t> block_;
};
