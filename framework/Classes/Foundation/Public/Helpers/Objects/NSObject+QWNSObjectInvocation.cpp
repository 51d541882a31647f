#include <algorithm>
#include <deque>
#include <mutex>

#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/NSThread.h"

namespace {

// A scheduled block. It is cancelled if the object that it was scheduled for is destroyed first, because that object
// isn't retained. The run loop retains the scheduled block.
class QWInvokationObject : public NSObject {
  OBJECT(QWInvokationObject, NSObject)
  void init(const Object& object, std::function<void()> block);
  void execute();
  OPERATION("execute", execute)
  void cancel();

 private:
  // Returns true to the first caller only, on any thread. This caller either runs or releases the block.
  bool markEnded() { return !hasEnded_.exchange(true); }

  Weak<NSObject> object_;
  std::function<void()> block_;
  std::atomic<bool> hasEnded_{false};
};
IMPLEMENT(QWInvokationObject)

// The waiting blocks of an object, in the order in which they were added. It is an attachment of the object, and
// cancels them when the object is destroyed.
struct QWInvokationRegistry : Attachment {
  static constexpr char key = 0;
  static std::shared_ptr<QWInvokationRegistry> of(const Object& object) {
    return std::static_pointer_cast<QWInvokationRegistry>(attachment(*object, &key));
  }
  ~QWInvokationRegistry() override { cancelAll(); }

  void add(const Ref<QWInvokationObject>& invocation) {
    std::lock_guard guard(lock);
    pending.push_back(invocation);
  }
  Ref<QWInvokationObject> removePending(const QWInvokationObject* invocation) {  // null removes the first one
    std::lock_guard guard(lock);
    auto i =
        std::find_if(pending.begin(), pending.end(), [&](auto& p) { return !invocation || p.get() == invocation; });
    if (i == pending.end()) return {};
    auto removed = std::move(*i);
    pending.erase(i);
    return removed;
  }
  void cancelAll() {
    while (auto next = removePending(nullptr)) next->cancel();
  }

  std::mutex lock;
  std::deque<Ref<QWInvokationObject>> pending;
};

void QWInvokationObject::init(const Object& object, std::function<void()> block) {
  object_ = object;
  block_ = std::move(block);
  attachIfAbsent(*object, &QWInvokationRegistry::key, std::make_shared<QWInvokationRegistry>());
  QWInvokationRegistry::of(object)->add(this);
}
void QWInvokationObject::execute() {
  auto object = object_.get();
  if (!object || !markEnded()) return;
  QWInvokationRegistry::of(object)->removePending(this);
  if (auto block = std::exchange(block_, nullptr)) block();
}
void QWInvokationObject::cancel() {
  if (!markEnded()) return;
  block_ = nullptr;
  cancelPreviousPerformRequestsWithTarget(this);
}

Array argumentsUpToNull(std::initializer_list<Object> objects) {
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
  performSelectorWithObjectAfterDelayInModes(make<QWInvokationObject>(receiver, std::move(block)), "execute", nullptr,
                                             delay, modes);
}

void performBlockOnMainThread(const Object& receiver, std::function<void()> block) {
  performBlockOnMainThreadInModes(receiver, std::move(block), nullptr);
}
void performBlockOnMainThreadInModes(const Object& receiver, std::function<void()> block, const Array& modes) {
  if (!receiver) return;
  performSelectorOnMainThreadWithObjectWaitUntilDoneModes(make<QWInvokationObject>(receiver, std::move(block)),
                                                          "execute", nullptr, false, modes);
}

void cancelPeformBlock(const Object& receiver) {
  if (!receiver) return;
  if (auto registry = QWInvokationRegistry::of(receiver)) registry->cancelAll();
}

// ---- calling operations

static void delayedPerformSelector(NSObject& receiver, const Array& call) {
  auto arguments = call->subarrayWithRange({1, call->count() - 1});
  performSelectorWithObjects(&receiver, unboxed<Selector>(call[0]), arguments);
}
static const bool known = NSObject::theClass().extend({operation<&delayedPerformSelector>("delayedPerformSelector:")});

void performSelectorWithObjectWithObjectAfterDelay(const Object& receiver, Selector selector, const Object& first,
                                                   const Object& second, NSTimeInterval delay) {
  performSelectorWithObjectAfterDelay(
      receiver, "delayedPerformSelector:", argumentsUpToNull({box(selector), first, second}), delay);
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
                                                  argumentsUpToNull({first, second, third}), wait);
}

Object performSelectorWithObjects(const Object& receiver, Selector selector, const Array& objects) {
  if (!receiver) return {};
  return objects ? send(*receiver, selector, objects->objects()) : send(*receiver, selector);
}
Object performSelectorOnThreadWithObjectsWaitUntilDone(const Object& receiver, Selector selector,
                                                       const Ref<NSThread>& thread, const Array& objects, bool wait) {
  auto call = [=, arguments = objects ? objects->copied() : nullptr] {
    return performSelectorWithObjects(receiver, selector, arguments);
  };
  return thread->performBlockWaitUntilDoneModes(call, wait);
}
