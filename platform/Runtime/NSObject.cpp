#include "platform/Runtime/NSObject.h"

#include <thread>

#include "platform/Runtime/Extras.h"
#include "platform/Runtime/Format.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Runtime.h"

IMPLEMENT(NSBlock)

// ---- weak references

class SpinLock {
 public:
  void lock() {
    while (busy_.test_and_set(std::memory_order_acquire)) std::this_thread::yield();
  }
  void unlock() { busy_.clear(std::memory_order_release); }

 private:
  std::atomic_flag busy_;
};
struct WeakLink {
  std::atomic<int> holders{1};
  SpinLock lock;
  NSObject* object;
};

WeakLink* linkTo(NSObject* object) {
  if (!object) return nullptr;
  auto& link = Extras::of(*object).link;
  if (!link.load()) {
    auto fresh = new WeakLink;
    fresh->object = object;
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
NSObject* reach(WeakLink* l) {
  if (!l) return nullptr;
  std::lock_guard guard(l->lock);
  return l->object && l->object->keepUnlessDying() ? l->object : nullptr;
}
bool leadsTo(WeakLink* l, const NSObject* object) { return l && object && l->object == object; }

bool NSObject::keepUnlessDying() {
  for (int n = owners_; n > 0 && n < dying / 2;)
    if (owners_.compare_exchange_weak(n, n + 1)) return true;
  return false;
}

// ---- life and death

thread_local Turn* Turn::current = nullptr;
Turn::~Turn() {
  for (size_t i = 0; i < ending_.size(); ++i) {  // grows while objects die
    auto o = ending_[i];
    if ((o->owners_ -= NSObject::dying) > 0) continue;  // somebody took it up again
    o->die();
  }
  current = outer_;
}

void NSObject::end() {
  if (!lingers_ || !Turn::current) return die();
  owners_ = dying;
  Turn::current->ending_.push_back(this);
}

void NSObject::die() {
  owners_.store(dying, std::memory_order_relaxed);  // no other thread sees the object any more
  dealloc();
  if (auto e = Extras::ifAny(*this)) {
    while (!e->farewells.empty()) {
      auto farewell = e->farewells.back().lock();
      e->farewells.pop_back();
      if (farewell) (*farewell)(*this);
    }
    Observing::end(*e);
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

Extras& Extras::of(NSObject& o) {
  if (auto e = ifAny(o)) return *e;
  auto fresh = new Extras;
  Extras* none = nullptr;
  if (o.extras_.compare_exchange_strong(none, fresh)) return *fresh;
  delete fresh;
  return *none;
}

Farewell whenGone(NSObject& object, std::function<void(NSObject&)> run) {
  auto farewell = std::make_shared<std::function<void(NSObject&)>>(std::move(run));
  auto& all = Extras::of(object).farewells;
  std::erase_if(all, [](auto& f) { return f.expired(); });
  all.push_back(farewell);
  return farewell;
}

Attachment* attachment(const NSObject& o, const void* key) {
  if (auto e = Extras::ifAny(o))
    for (auto& [k, v] : e->attached)
      if (k == key) return v.get();
  return nullptr;
}
void attach(NSObject& o, const void* key, std::unique_ptr<Attachment> value) {
  auto& all = Extras::of(o).attached;
  for (size_t i = 0; i < all.size(); ++i)
    if (all[i].first == key) {
      all[i].second.swap(value);  // the old value goes after the new one is in place
      if (!all[i].second) all.erase(all.begin() + long(i));
      return;
    }
  if (value) all.emplace_back(key, std::move(value));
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
