// Calls a block when objects are inserted into or removed from a collection.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"

struct QWCollectionBindingEvent {
  static constexpr int64_t insertion = 1, removal = 2, all = 3;
};
using QWCollectionBindingBlock = std::function<void(int64_t event, const Array& objects, const IndexSet& indexes)>;

// If `atOnce` is true, the block also runs now, with all objects of the collection.
void bindEventExecuteBlockImmediatlyWithBlock(const Ref<QWCollection>& collection, int64_t events, bool atOnce,
                                              QWCollectionBindingBlock block);
inline void bindEventWithBlock(const Ref<QWCollection>& collection, int64_t events, QWCollectionBindingBlock block) {
  bindEventExecuteBlockImmediatlyWithBlock(collection, events, false, std::move(block));
}
