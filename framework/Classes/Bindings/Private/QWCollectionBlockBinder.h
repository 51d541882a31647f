// Calls a block with the objects that are inserted into or removed from a collection.
#pragma once
#include "framework/Classes/Bindings/Private/QWTargetBinding.h"
#include "framework/Classes/Bindings/Public/QWCollection+QWBindings.h"
#include "framework/Classes/Bindings/Public/QWCollectionController.h"

class QWCollectionBlockBinder : public QWTargetBinding, public QWObjectControllerDelegate {
  OBJECT(QWCollectionBlockBinder, QWTargetBinding)
  PROPERTY(int64_t, events, setEvents)
  void setBlock(QWCollectionBindingBlock block) { block_ = std::move(block); }

  void init() override;
  void reset() override;
  void objectControllerInsertObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array& objects,
                                                 const Array& indexPaths) override;
  void objectControllerRemoveObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array& objects,
                                                 const Array& indexPaths) override;

 protected:
  bool startObserving(const Object& collection) override;
  void stopObserving(const Object& collection) override;
  void execute(const Object& event) override;

 private:
  void sendEventWithObjectsIndexes(int64_t event, const Array& objects, const Array& indexPaths);

  BindingBlock<int64_t, const Array&, const IndexSet&> block_;
  Ref<QWCollectionController> collectionController_;
};
