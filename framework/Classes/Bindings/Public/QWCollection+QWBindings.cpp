/*
 * Adds a binder for a collection's insertions and removals to the open binding context, and can
 * report the current content as a first insertion.
 */
#include "framework/Classes/Bindings/Private/BindInCurrentContext.h"
#include "framework/Classes/Bindings/Private/QWCollectionBlockBinder.h"
#include "framework/Classes/Bindings/Public/QWCollection+QWBindings.h"

void bindEventExecuteBlockImmediatlyWithBlock(const Ref<QWCollection>& collection, int64_t events, bool atOnce,
                                              QWCollectionBindingBlock block) {
  if (!collection) return;
  bindInCurrentContext<QWCollectionBlockBinder>([&](auto& binder) {
    binder.setInstance(collection);
    binder.setEvents(events);
    binder.setBlock(block);
  });
  // With 3 objects, the block gets the indexes 0 to 2.
  if (atOnce && block)
    block(QWCollectionBindingEvent::insertion, collection->allObjects(),
          make<NSIndexSet>(NSRange{0, uint64_t(collection->count())}));
}
