#include "platform/Runtime/NSObject.h"

#include <mutex>

#include "platform/Runtime/Extras.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/MainThread.h"
#include "platform/Runtime/Runtime.h"
#include "platform/Runtime/Values/Format.h"

IMPLEMENT(NSBlock)

// ---- weak references

struct WeakLink {
  std::atomic<int> references{1};
  SpinLock lock;
  std::atomic<NSObject*> object;
  // The thread that is destroying the object, and the only one that can still reach it.
  const void* dyingThread = nullptr;
};
static const void* thisThread() {
  static thread_local char mark;
  return &mark;
}

WeakLink* weakLinkTo(NSObject* object) {
  if (!object) return nullptr;
  auto& link = Extras::of(*object).link;
  if (!link.load()) {
    auto created = new WeakLink;
    created->object = object;
    if (object->owners_ >= NSObject::dying / 2) created->dyingThread = thisThread();
    WeakLink* expected = nullptr;
    if (!link.compare_exchange_strong(expected, created)) delete created;
  }
  retain(link.load());
  return link.load();
}
void retain(WeakLink* link) {
  if (link) ++link->references;
}
void release(WeakLink* link) {
  if (link && --link->references == 0) delete link;
}
NSObject* retainTarget(WeakLink* link) {
  if (!link) return nullptr;
  std::lock_guard guard(link->lock);
  auto object = link->object.load();
  return object && object->retainUnlessDying() ? object : nullptr;
}
NSObject* retainTargetUntilDestroyed(WeakLink* link) {
  if (!link) return nullptr;
  if (auto object = retainTarget(link)) return object;
  std::lock_guard guard(link->lock);
  auto object = link->object.load();
  if (!object || link->dyingThread != thisThread()) return nullptr;
  retain(object);  // no longer saves an object that `destroy` has begun to destroy
  return object;
}
bool linkPointsTo(WeakLink* link, const NSObject* object) { return link && object && link->object == object; }

bool NSObject::retainUnlessDying() {
  for (int n = owners_; n > 0 && n < dying / 2;)
    if (owners_.compare_exchange_weak(n, n + 1)) return true;
  return false;
}

// ---- destruction

void reportNotAnObject(std::string_view type) {
  logLine(std::string(type) + " doesn't derive from NSObject, so no reference can own it and it is never called");
}
void NSObject::reportMissedInit() const {
  logLine(isa().name() + ": its init does not call the one of its base class");
}

thread_local Turn* Turn::current = nullptr;
Turn::Turn() : outer_(std::exchange(current, this)) {}
Turn::~Turn() {
  for (size_t i = 0; i < deferred_.size(); ++i) {  // destroying an object may add others
    auto o = deferred_[i];
    o->setBeingDestroyedByThisThread(false);
    if ((o->owners_ -= NSObject::dying) > 0) continue;  // the object has a new owner
    if (!Extras::releaseOnMainThread(*o)) o->destroy();
  }
  current = outer_;
}

namespace {

// Counts how deeply destructions are nested. Objects that own each other in a long chain are destroyed inside each
// other, which could overflow the stack. Beyond `maxLevels`, they are therefore queued.
class NestedDestruction {
 public:
  NestedDestruction() { ++levels; }
  ~NestedDestruction() { --levels; }
  static constexpr int maxLevels = 200;
  static inline thread_local int levels = 0;
  static inline thread_local std::vector<NSObject*>* deferred = nullptr;
};

}  // namespace

void NSObject::destroyOrDefer() {
  if (defersDestruction_ && Turn::current) return deferDestruction(Turn::current->deferred_);
  if (NestedDestruction::levels == NestedDestruction::maxLevels) return deferDestruction(*NestedDestruction::deferred);
  if (Extras::releaseOnMainThread(*this)) return;
  NestedDestruction level;
  if (NestedDestruction::levels > 1) return destroy();
  Turn deferredObjects;  // when it ends, it destroys the objects that are nested too deeply
  // Objects with `defersDestruction_` still wait for the end of the run loop's pass.
  Turn::current = deferredObjects.outer_;
  NestedDestruction::deferred = &deferredObjects.deferred_;
  destroy();
}
void NSObject::deferDestruction(std::vector<NSObject*>& queue) {
  owners_ = dying;
  setBeingDestroyedByThisThread(true);
  queue.push_back(this);
}
void NSObject::setBeingDestroyedByThisThread(bool isDying) {
  auto e = Extras::find(*this);
  auto link = e ? e->link.load() : nullptr;
  if (!link) return;
  std::lock_guard guard(link->lock);
  link->dyingThread = isDying ? thisThread() : nullptr;
}

void NSObject::destroy() {
  owners_.store(dying, std::memory_order_relaxed);  // no other thread can reach the object any more
  setBeingDestroyedByThisThread(true);
  dealloc();
  if (auto e = Extras::find(*this)) {
    while (!e->destructionCallbacks.empty()) {  // other threads can still cancel callbacks, but not add any
      auto callback = e->destructionCallbacks.back().lock();
      e->destructionCallbacks.pop_back();
      if (callback) (*callback)(*this);
    }
    ObservationCleanup::removeAll(*e);
    observed_ = 0;
    while (!e->attached.empty()) auto attached = std::exchange(e->attached, {});
    if (auto link = e->link.load()) {
      {
        std::lock_guard guard(link->lock);
        link->object = nullptr;
      }
      release(link);
    }
  }
  if (owners_ != dying) logLine(isa().name() + " was still retained when it was destroyed");
  delete extras_.load();
  delete this;
}

bool Extras::releaseOnMainThread(NSObject& o) {
  if (!o.defersDestruction_ || !mainThread || mainThread->isCurrent()) return false;
  o.owners_ = 1;
  mainThread->releaseLater(&o);
  return true;
}
Extras& Extras::of(NSObject& o) {
  if (auto e = find(o)) return *e;
  auto created = new Extras;
  Extras* expected = nullptr;
  if (o.extras_.compare_exchange_strong(expected, created)) return *created;
  delete created;
  return *expected;
}

DestructionCallback whenDestroyed(NSObject& object, std::function<void(NSObject&)> run) {
  auto callback = std::make_shared<std::function<void(NSObject&)>>(std::move(run));
  auto& extras = Extras::of(object);
  std::lock_guard guard(extras.lock);
  std::erase_if(extras.destructionCallbacks, [](auto& f) { return f.expired(); });
  extras.destructionCallbacks.push_back(callback);
  return callback;
}

// The caller must hold `e.lock`.
static std::shared_ptr<Attachment>* findAttachment(Extras& e, const void* key) {
  for (auto& [k, value] : e.attached)
    if (k == key) return &value;
  return nullptr;
}
std::shared_ptr<Attachment> attachment(const NSObject& o, const void* key) {
  auto e = Extras::find(o);
  if (!e) return nullptr;
  std::lock_guard guard(e->lock);
  auto found = findAttachment(*e, key);
  return found ? *found : nullptr;
}
void attach(NSObject& o, const void* key, std::shared_ptr<Attachment> value) {
  auto& e = Extras::of(o);
  std::lock_guard guard(e.lock);  // released before the old value, whose destructor may call this function
  if (auto old = findAttachment(e, key))
    old->swap(value);
  else
    e.attached.emplace_back(key, std::move(value));
}
std::shared_ptr<Attachment> attachIfAbsent(NSObject& o, const void* key, std::shared_ptr<Attachment> created) {
  auto& e = Extras::of(o);
  std::lock_guard guard(e.lock);
  if (auto found = findAttachment(e, key)) return *found;
  e.attached.emplace_back(key, created);
  return created;
}

// ---- default implementations

bool NSObject::isEqual(const Object& other) const { return other.root() == this; }
// Addresses differ little in their lower bits, which hash tables use. The multiplication mixes all bits.
size_t NSObject::hash() const { return reinterpret_cast<uint64_t>(this) * 0x9E3779B97F4A7C15 >> 32; }
String NSObject::description() const { return format("<%s: %p>", isa().name(), this); }
Object NSObject::copy() const { throw NSException(NSInvalidArgumentException, isa().name() + " can't be copied"); }
Object NSObject::mutableCopy() const { return copy(); }
NSObject* NSObject::copyOf(NSObject* o) { return o ? o->copy().releaseOwnership() : nullptr; }
const Method* NSObject::operation(Key name) const { return isa().instanceOperation(name); }
bool equal(const Object& a, const Object& b) { return a == b || (a && b && a->isEqual(b)); }
