// Binds what a collection gains and loses.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"

struct QWCollectionBindingEvent {
  static constexpr int64_t insertion = 1, removal = 2, all = 3;
};
using QWCollectionBindingBlock = std::function<void(int64_t event, const Array& objects, const IndexSet& indexes)>;

// At once: the block also runs now, with all that the collection has.
void bindEventExecuteBlockImmediatlyWithBlock(const Ref<QWCollection>& collection, int64_t events, bool atOnce,
                                              QWCollectionBindingBlock block);
inline void bindEventWithBlock(const Ref<QWCollection>& collection, int64_t events, QWCollectionBindingBlock block) {
  bindEventExecuteBlockImmediatlyWithBlock(collection, events, false, std::move(block));
}
