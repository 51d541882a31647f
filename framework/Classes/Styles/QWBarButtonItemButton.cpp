/*
 * Mirrors a bar button item in a real button by observing the item's keys and copying its values
 * on each change. The item is held through a weak reference, so each use has to expect that it is
 * gone. The `observing` flag pairs adding the observers with removing them, whether the item or
 * the button goes away first.
 */
#include "framework/Classes/Styles/QWBarButtonItemButton.h"

#include <algorithm>

#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(QWBarButtonItemButton)

static constexpr const char* observedKeys[] = {"title", "image", "enabled"};

void QWBarButtonItemButton::init(const Ref<UIBarButtonItem>& item) {
  super::init();
  setBarButtonItem(item);
  update();
  setObserving(true);
  item->setCustomView(this);
  for (auto key : observedKeys) item->addObserverForKeyPathOptionsContext(this, key, NSKeyValueObservingOptionNew);
}
void QWBarButtonItemButton::dealloc() {
  // This must come before the weak reference is cleared, because `barButtonItem` reads the item
  // from it.
  stopObserving(barButtonItem());
  setBarButtonItemWeakRef(nullptr);
  super::dealloc();
}

Ref<UIBarButtonItem> QWBarButtonItemButton::barButtonItem() const {
  return barButtonItemWeakRef_ ? as<UIBarButtonItem>(barButtonItemWeakRef_->object()) : Ref<UIBarButtonItem>();
}
void QWBarButtonItemButton::setBarButtonItem(Ref<UIBarButtonItem> item) {
  // The block holds the button weakly, since the button owns the reference that owns the block.
  auto stop = [button = Weak<QWBarButtonItemButton>(this)](const Ref<QWWeakRef>& reference) {
    if (auto self = button.get()) self->stopObserving(reference->object());
  };
  setBarButtonItemWeakRef(QWWeakRef::weakRefWithObjectBlock(item, stop));
}
void QWBarButtonItemButton::stopObserving(const Object& item) {
  if (!observing()) return;
  setObserving(false);
  if (item)
    for (auto key : observedKeys) item->removeObserverForKeyPath(this, key);
}

void QWBarButtonItemButton::update() {
  auto item = barButtonItem();
  if (!item) return;
  setTitleForState(item->title(), UIControlStateNormal);
  if (auto image = item->image()) setImageForState(image, UIControlStateNormal);
  addTargetActionForControlEvents(this, "execute:", UIControlEventTouchUpInside);
  setEnabled(item->enabled());
  growToContent();
}
void QWBarButtonItemButton::growToContent() {
  // `sizeToFit` overwrites the frame, so the old one is saved first. A button of 80 x 30 whose
  // content needs 60 x 44 becomes 80 x 44.
  auto current = frame();
  sizeToFit();
  auto fitting = frame().size;
  setFrame(
      {current.origin, {std::max(current.size.width, fitting.width), std::max(current.size.height, fitting.height)}});
}
void QWBarButtonItemButton::execute(const Object& sender) {
  auto item = barButtonItem();
  auto target = item ? item->target() : Object();
  // Without an item, a target or an action, the tap does nothing.
  if (target && item->action()) ::send(*target, item->action(), {sender});
}
