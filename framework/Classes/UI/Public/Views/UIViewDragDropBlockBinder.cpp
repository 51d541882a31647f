#include "framework/Classes/UI/Public/Views/UIViewDragDropBlockBinder.h"

#include "framework/Classes/Bindings/Private/BindInCurrentContext.h"

IMPLEMENT(UIViewDragDropBlockBinder)

static constexpr char dragAction[] = "dragEventForObject:touch:dragEvent:";

bool UIViewDragDropBlockBinder::startObserving(const Object& view) {
  if (auto v = as<UIView>(view)) addTargetActionForDragEvents(*v, self(), dragAction, dragEvents());
  return true;
}
void UIViewDragDropBlockBinder::stopObserving(const Object& view) {
  if (auto v = as<UIView>(view)) removeTargetActionForDragEvents(*v, self(), dragAction, dragEvents());
}
void UIViewDragDropBlockBinder::dragEventForObjectTouchDragEvent(const Object& view, const Object& touch,
                                                                 const Object& event) {
  deliver(arrayOf(view, touch, event));
}
void UIViewDragDropBlockBinder::execute(const Object& arguments) {
  auto values = as<NSArray>(arguments);
  if (block_)
    block_(as<UIView>(values[0]), as<UITouch>(values[1]), unboxed<int64_t>(values[2]));
  else
    sendToTarget({values[0], values[1], values[2]});
}

void UIViewDragDropBlockBinder::reset() {
  super::reset();
  setDragEvents({});
  block_ = {};
}
String UIViewDragDropBlockBinder::description() const {
  return format("<UIViewDragDropBlockBinder : %p>{\ncontrolRef = %@\ndragEvents = %ld}", this, view(), dragEvents());
}

void bindDragEventWithBlock(const Ref<UIView>& view, QWDragEvents events, QWDragBlock block) {
  bindInCurrentContext<UIViewDragDropBlockBinder>([&](auto& binder) {
    binder.setView(view);
    binder.setDragEvents(events);
    binder.setBlock(block);
  });
}
void bindDragEventTargetAction(const Ref<UIView>& view, QWDragEvents events, const Object& target, Selector action) {
  bindInCurrentContext<UIViewDragDropBlockBinder>([&](auto& binder) {
    binder.setView(view);
    binder.setDragEvents(events);
    binder.setTarget(target);
    binder.setSelector(action);
  });
}
