#include "framework/Classes/UI/Public/Views/UIViewDragDropBlockBinder.h"

#include "framework/Classes/Bindings/Private/BindInterface.h"

IMPLEMENT(UIViewDragDropBlockBinder)

static constexpr char told[] = "dragEventForObject:touch:dragEvent:";

bool UIViewDragDropBlockBinder::startObserving(const Object& view) {
  if (auto v = as<UIView>(view)) addTargetActionForDragEvents(*v, self(), told, dragEvents());
  return true;
}
void UIViewDragDropBlockBinder::stopObserving(const Object& view) {
  if (auto v = as<UIView>(view)) removeTargetActionForDragEvents(*v, self(), told, dragEvents());
}
void UIViewDragDropBlockBinder::dragEventForObjectTouchDragEvent(const Object& view, const Object& touch,
                                                                 const Object& event) {
  deliver(arrayOf(view, touch, event));
}
void UIViewDragDropBlockBinder::execute(const Object& arguments) {
  auto given = as<NSArray>(arguments);
  if (block_)
    block_(as<UIView>(given[0]), as<UITouch>(given[1]), unboxed<int64_t>(given[2]));
  else
    sendToTarget({given[0], given[1], given[2]});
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
