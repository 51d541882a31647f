#include "platform/Runtime/NSObject.h"

#include "platform/Runtime/Extras.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/MainThread.h"
#include "platform/Runtime/Runtime.h"
#include "platform/Runtime/Values/Format.h"

IMPLEMENT(NSBlock)

// ---- weak references

struct WeakLink {
  std::atomic<int> holders{1};
  SpinLock lock;
  std::atomic<NSObject*> object;
  const void* endsOn = nullptr;  // the thread that alone has the object left
};
static const void* thisThread() {
  static thread_local char mark;
  return &mark;
}

WeakLink* weakLinkTo(NSObject* object) {
  if (!object) return nullptr;
  auto& link = Extras::of(*object).link;
  if (!link.load()) {
    auto fresh = new WeakLink;
    fresh->object = object;
    if (object->owners_ >= NSObject::dying / 2) fresh->endsOn = thisThread();
    WeakLink* none = nullptr;
    if (!link.compare_exchange_strong(none, fresh)) delete fresh;
  }
  keep(link.load());
  return link.load();
}
void keep(WeakLink* l) {
  if (l) ++l->holders;
}
void letGo(WeakLink* l) {
  if (l && --l->holders == 0) delete l;
}
NSObject* retainTarget(WeakLink* l) {
  if (!l) return nullptr;
  std::lock_guard guard(l->lock);
  auto object = l->object.load();
  return object && object->retainUnlessDying() ? object : nullptr;
}
NSObject* retainTargetUntilDestroyed(WeakLink* l) {
  if (!l) return nullptr;
  if (auto object = retainTarget(l)) return object;
  std::lock_guard guard(l->lock);
  auto object = l->object.load();
  if (!object || l->endsOn != thisThread()) return nullptr;
  keep(object);  // which does not save it
  return object;
}
bool linkPointsTo(WeakLink* l, const NSObject* object) { return l && object && l->object == object; }

bool NSObject::retainUnlessDying() {
  for (int n = owners_; n > 0 && n < dying / 2;)
    if (owners_.compare_exchange_weak(n, n + 1)) return true;
  return false;
}

// ---- life and death

void reportNotAnObject(std::string_view type) {
  logLine(std::string(type) + " is no NSObject: nothing can refer to it, and what it answers is never asked");
}
void NSObject::reportMissedInit() const {
  logLine(isa().name() + ": its init does not call the one of its base class");
}

thread_local Turn* Turn::current = nullptr;
Turn::Turn() : outer_(std::exchange(current, this)) {}
Turn::~Turn() {
  for (size_t i = 0; i < deferred_.size(); ++i) {  // grows while objects die
    auto o = deferred_[i];
    o->setDyingOnThisThread(false);
    if ((o->owners_ -= NSObject::dying) > 0) continue;  // somebody took it up again
    if (!Extras::releaseOnMainThread(*o)) o->destroy();
  }
  current = outer_;
}

namespace {

// Objects that own each other in a long chain can't all die inside each other: the stack has an end.
class Death {
 public:
  Death() { ++levels; }
  ~Death() { --levels; }
  static constexpr int deepest = 200;
  static inline thread_local int levels = 0;
  static inline thread_local std::vector<NSObject*>* later = nullptr;
};

}  // namespace

void NSObject::destroyOrDefer() {
  if (defersDestruction_ && Turn::current) return deferDestruction(Turn::current->deferred_);
  if (Death::levels == Death::deepest) return deferDestruction(*Death::later);
  if (Extras::releaseOnMainThread(*this)) return;
  Death now;
  if (Death::levels > 1) return destroy();
  Turn rest;                    // of those that lie too deep inside
  Turn::current = rest.outer_;  // those that linger still wait for the end of the real one
  Death::later = &rest.deferred_;
  destroy();
}
void NSObject::deferDestruction(std::vector<NSObject*>& waiting) {
  owners_ = dying;
  setDyingOnThisThread(true);
  waiting.push_back(this);
}
void NSObject::setDyingOnThisThread(bool ends) {
  auto e = Extras::ifAny(*this);
  auto link = e ? e->link.load() : nullptr;
  if (!link) return;
  std::lock_guard guard(link->lock);
  link->endsOn = ends ? thisThread() : nullptr;
}

void NSObject::destroy() {
  owners_.store(dying, std::memory_order_relaxed);  // no other thread sees the object any more
  setDyingOnThisThread(true);
  dealloc();
  if (auto e = Extras::ifAny(*this)) {
    while (!e->destructionCallbacks.empty()) {  // nobody else adds any now, but some may be called off elsewhere
      auto farewell = e->destructionCallbacks.back().lock();
      e->destructionCallbacks.pop_back();
      if (farewell) (*farewell)(*this);
    }
    ObservationCleanup::removeAll(*e);
    observed_ = 0;
    while (!e->attached.empty()) auto attached = std::exchange(e->attached, {});
    if (auto l = e->link.load()) {
      {
        std::lock_guard guard(l->lock);
        l->object = nullptr;
      }
      letGo(l);
    }
  }
  if (owners_ != dying) logLine(isa().name() + " was kept beyond its end");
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
  if (auto e = ifAny(o)) return *e;
  auto fresh = new Extras;
  Extras* none = nullptr;
  if (o.extras_.compare_exchange_strong(none, fresh)) return *fresh;
  delete fresh;
  return *none;
}

DestructionCallback whenDestroyed(NSObject& object, std::function<void(NSObject&)> run) {
  auto farewell = std::make_shared<std::function<void(NSObject&)>>(std::move(run));
  auto& extras = Extras::of(object);
  std::lock_guard guard(extras.lock);
  std::erase_if(extras.destructionCallbacks, [](auto& f) { return f.expired(); });
  extras.destructionCallbacks.push_back(farewell);
  return farewell;
}

// Called with the lock held.
static std::shared_ptr<Attachment>* find(Extras& e, const void* key) {
  for (auto& [k, value] : e.attached)
    if (k == key) return &value;
  return nullptr;
}
std::shared_ptr<Attachment> attachment(const NSObject& o, const void* key) {
  auto e = Extras::ifAny(o);
  if (!e) return nullptr;
  std::lock_guard guard(e->lock);
  auto found = find(*e, key);
  return found ? *found : nullptr;
}
void attach(NSObject& o, const void* key, std::shared_ptr<Attachment> value) {
  auto& e = Extras::of(o);
  std::lock_guard guard(e.lock);  // goes before the old value does, which may lead back here
  if (auto old = find(e, key))
    old->swap(value);
  else
    e.attached.emplace_back(key, std::move(value));
}
std::shared_ptr<Attachment> attachIfAbsent(NSObject& o, const void* key, std::shared_ptr<Attachment> fresh) {
  auto& e = Extras::of(o);
  std::lock_guard guard(e.lock);
  if (auto found = find(e, key)) return *found;
  e.attached.emplace_back(key, fresh);
  return fresh;
}

// ---- what every object answers

bool NSObject::isEqual(const Object& other) const { return other.root() == this; }
// Addresses differ in few of their lower bits, by which tables find their places: the sum spreads them.
size_t NSObject::hash() const { return reinterpret_cast<uint64_t>(this) * 0x9E3779B97F4A7C15 >> 32; }
String NSObject::description() const { return format("<%s: %p>", isa().name(), this); }
Object NSObject::copy() const { throw NSException(NSInvalidArgumentException, isa().name() + " can't be copied"); }
Object NSObject::mutableCopy() const { return copy(); }
NSObject* NSObject::copyOf(NSObject* o) { return o ? o->copy().giveUp() : nullptr; }
const Method* NSObject::operation(Key name) const { return isa().instanceOperation(name); }
bool equal(const Object& a, const Object& b) { return a == b || (a && b && a->isEqual(b)); }
