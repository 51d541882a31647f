#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/NSThread.h"

namespace {

// A block that waits for its time. The run loop owns it.
class QWInvokationObject : public NSObject {
  OBJECT(QWInvokationObject, NSObject)
  void init(const Object& object, const std::function<void()>& block);

  void execute();
  OPERATION("execute", execute)
  void cancel();
  void dealloc() override;

  PROPERTY(std::function<void()>, block, setBlock)
  PROPERTY(Ref<QWWeakRef>, objectRef, setObjectRef)  // none once the block has run or was called off

 private:
  void unregister();
};
IMPLEMENT(QWInvokationObject)

// What waits on behalf of one object, in the order in which it came; attached to that object.
struct QWInvokationRegistry : Attachment {
  static constexpr char key = 0;
  static QWInvokationRegistry* of(const Object& object) {
    return object ? static_cast<QWInvokationRegistry*>(attachment(*object, &key)) : nullptr;
  }
  static QWInvokationRegistry& madeFor(const Object& object) {
    if (!of(object)) attach(*object, &key, std::make_unique<QWInvokationRegistry>());
    return *of(object);
  }
  std::vector<QWInvokationObject*> pending;
};

void QWInvokationObject::init(const Object& object, const std::function<void()>& block) {
  setBlock(block);
  QWInvokationRegistry::madeFor(object).pending.push_back(this);
  setObjectRef(QWWeakRef::weakRefWithObjectBlock(object, [weak = Weak<QWInvokationObject>(this)](auto&) {
    if (auto self = weak.get()) self->cancel();
  }));
}
void QWInvokationObject::execute() {
  if (!objectRef_) return;
  unregister();
  if (block_) block_();
}
void QWInvokationObject::cancel() {
  if (!objectRef_) return;
  Ref<QWInvokationObject> kept(this);
  unregister();
  cancelPreviousPerformRequestsWithTarget(this);
}
void QWInvokationObject::dealloc() {
  unregister();
  super::dealloc();
}
void QWInvokationObject::unregister() {
  if (!objectRef_) return;
  auto object = objectRef_->object();
  if (auto registry = QWInvokationRegistry::of(object)) {
    std::erase(registry->pending, this);
    if (registry->pending.empty()) attach(*object, &QWInvokationRegistry::key, nullptr);
  }
  setObjectRef(nullptr);
}

Array upToNothing(std::initializer_list<Object> objects) {
  return make<NSArray>(std::vector(objects.begin(), std::find(objects.begin(), objects.end(), nullptr)));
}

}  // namespace

// ---- blocks

void performBlockAfterDelay(const Object& receiver, std::function<void()> block, NSTimeInterval delay) {
  performBlockAfterDelayInModes(receiver, std::move(block), delay, nullptr);
}
void performBlockAfterDelayInModes(const Object& receiver, std::function<void()> block, NSTimeInterval delay,
                                   const Array& modes) {
  if (!receiver) return;
  performSelectorWithObjectAfterDelayInModes(make<QWInvokationObject>(receiver, block), "execute", nullptr, delay,
                                             modes);
}

void performBlockOnMainThread(const Object& receiver, std::function<void()> block) {
  performBlockOnMainThreadInModes(receiver, std::move(block), nullptr);
}
void performBlockOnMainThreadInModes(const Object& receiver, std::function<void()> block, const Array& modes) {
  if (!receiver) return;
  if (NSThread::isMainThread())
    return performSelectorOnMainThreadWithObjectWaitUntilDoneModes(make<QWInvokationObject>(receiver, block), "execute",
                                                                   nullptr, false, modes);
  // What waits on behalf of an object is written down on its own thread only.
  auto run = [weak = Weak<NSObject>(receiver), block = std::move(block)]() -> Object {
    if (auto alive = weak.get()) block();
    return {};
  };
  NSThread::mainThread()->performBlockWaitUntilDoneModes(run, false, modes);
}

void cancelPeformBlock(const Object& receiver) {
  while (auto registry = QWInvokationRegistry::of(receiver)) registry->pending.front()->cancel();
}

// ---- operations

static void delayedPerformSelector(NSObject& receiver, const Array& call) {
  auto arguments = call->subarrayWithRange({1, call->count() - 1});
  performSelectorWithObjects(&receiver, unboxed<Selector>(call[0]), arguments);
}
static const bool known = NSObject::theClass().extend({operation<&delayedPerformSelector>("delayedPerformSelector:")});

void performSelectorWithObjectWithObjectAfterDelay(const Object& receiver, Selector selector, const Object& first,
                                                   const Object& second, NSTimeInterval delay) {
  performSelectorWithObjectAfterDelay(receiver, "delayedPerformSelector:", upToNothing({box(selector), first, second}),
                                      delay);
}
void performSelectorOnMainThreadWithObjectWithObjectWaitUntilDone(const Object& receiver, Selector selector,
                                                                  const Object& first, const Object& second,
                                                                  bool wait) {
  performSelectorOnMainThreadWithObjectWithObjectWithObjectWaitUntilDone(receiver, selector, first, second, nullptr,
                                                                         wait);
}
void performSelectorOnMainThreadWithObjectWithObjectWithObjectWaitUntilDone(const Object& receiver, Selector selector,
                                                                            const Object& first, const Object& second,
                                                                            const Object& third, bool wait) {
  performSelectorOnThreadWithObjectsWaitUntilDone(receiver, selector, NSThread::mainThread(),
                                                  upToNothing({first, second, third}), wait);
}

Object performSelectorWithObjects(const Object& receiver, Selector selector, const Array& objects) {
  if (!receiver) return {};
  return objects ? send(*receiver, selector, objects->objects()) : send(*receiver, selector);
}
Object performSelectorOnThreadWithObjectsWaitUntilDone(const Object& receiver, Selector selector,
                                                       const Ref<NSThread>& thread, const Array& objects, bool wait) {
  auto call = [=, given = objects ? objects->copied() : nullptr] {
    return performSelectorWithObjects(receiver, selector, given);
  };
  return thread->performBlockWaitUntilDoneModes(call, wait);
}
