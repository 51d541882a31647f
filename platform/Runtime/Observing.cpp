#include <algorithm>
#include <optional>

#include "platform/Runtime/Extras.h"
#include "platform/Runtime/NSArray.h"
#include "platform/Runtime/NSIndexSet.h"
#include "platform/Runtime/NSNull.h"
#include "platform/Runtime/UnderWay.h"

struct Watch {   // one key of an observed path, on the object that answers it just now
  NSObject* on;  // null once that object has gone or the observer was removed
  std::string key, rest;
  std::shared_ptr<Registration> registration;
  std::shared_ptr<Watch> next;
};
struct Registration {
  NSObject* object;
  Weak<NSObject> observer;
  std::string path;
  int options;
  const void* context;
  std::shared_ptr<Watch> first;
};

// ---- what observers are told

NSKeyValueChange::NSKeyValueChange(NSKeyValueChangeKind kind, IndexSet indexes, Object newValue, Object oldValue)
    : kind_(kind), indexes_(std::move(indexes)), newValue_(std::move(newValue)), oldValue_(std::move(oldValue)) {}
NSKeyValueChange::NSKeyValueChange(const NSKeyValueChange& other)
    : NSKeyValueChange(other.kind_, other.indexes(), other.newValue(), other.oldValue_) {}
NSKeyValueChange NSKeyValueChange::insertion(const Object& object, uint64_t index) {
  NSKeyValueChange change(NSKeyValueChangeInsertion);
  change.inserted_ = &object;
  change.index_ = index;
  return change;
}
const IndexSet& NSKeyValueChange::indexes() const {
  if (inserted_ && !indexes_) indexes_ = make<NSIndexSet>(index_);
  return indexes_;
}
const Object& NSKeyValueChange::newValue() const {
  if (inserted_ && !newValue_) newValue_ = arrayOf(*inserted_);
  if (auto answer = std::exchange(later_, nullptr)) newValue_ = (*answer)();
  return newValue_;
}

// ----

struct KeyValueObserving {
  static void watch(const std::shared_ptr<Registration>& r, NSObject* on, std::string_view path,
                    std::shared_ptr<Watch>& slot) {
    drop(slot);
    if (!on) return;
    auto dot = path.find('.');
    slot = std::make_shared<Watch>(on, std::string(path.substr(0, dot)),
                                   dot == path.npos ? "" : std::string(path.substr(dot + 1)), r, nullptr);
    Extras::of(*on).watches.push_back(slot);
    Observing::mark(*on, true);
    if (auto w = slot; !w->rest.empty()) watch(r, on->valueForKey(w->key).root(), w->rest, w->next);
  }
  static void drop(std::shared_ptr<Watch>& slot) {
    auto w = std::move(slot);
    if (!w) return;
    drop(w->next);
    if (auto on = std::exchange(w->on, nullptr)) sweep(*on);
  }
  static void sweep(NSObject& o) {
    auto& e = Extras::of(o);
    e.dropped = e.notices;
    if (e.notices) return;
    std::erase_if(e.watches, [](auto& w) { return !w->on; });
    Observing::mark(o, !e.watches.empty());
  }

  // A key's value as observers see it, or the part of a list that the indexes name.
  static Object seen(NSObject& o, Key key, Key rest, const NSKeyValueChange& change) {
    auto value = o.valueForKey(key);
    if (change.kind_ != NSKeyValueChangeSetting) {
      auto list = as<NSArray>(value);
      return list ? list->objectsAtIndexes(change.indexes()) : Array();
    }
    if (value && !rest.empty()) value = value->valueForKeyPath(rest);
    if (!value) value = NSNull::null();
    return value;
  }
  static Object before(NSObject& o, Key key, Key rest, const NSKeyValueChange& change) {
    return change.kind_ == NSKeyValueChangeInsertion ? Object() : seen(o, key, rest, change);
  }

  // Hands the change over, with the new value to be looked up as soon as somebody asks for it.
  static void tell(const Object& o, Key key, Key rest, NSKeyValueChange& change, Object old, bool wantsNew,
                   Passing<void()> call) {
    auto look = [&] { return seen(*o, key, rest, change); };
    Passing<Object()> now = look;
    bool isGiven = change.kind_ != NSKeyValueChangeSetting && (change.newValue_ || change.inserted_);
    if (wantsNew && !isGiven && change.kind_ != NSKeyValueChangeRemoval) change.later_ = &now;
    change.oldValue_ = std::move(old);
    call();
    change.later_ = nullptr;
    if (!isGiven) change.newValue_ = nullptr;
  }
  static void tell(const Object& o, Watch& w, NSKeyValueChange& change, Object old) {
    auto& r = w.registration;
    auto observer = r->observer.get();
    if (!observer) return forget(*r);
    if (!w.rest.empty()) watch(r, o->valueForKey(w.key).root(), w.rest, w.next);
    tell(o, w.key, w.rest, change, std::move(old), r->options & NSKeyValueObservingOptionNew, [&] {
      auto observed = r->object == o.root() ? Object() : Object(r->object);
      observer->observeValueForKeyPathOfObjectChangeContext(r->path, observed ? observed : o, change, r->context);
    });
  }
  static void forget(Registration& r) {
    auto& all = Extras::of(*r.object).observers;
    auto i = std::find_if(all.begin(), all.end(), [&](auto& other) { return other.get() == &r; });
    auto held = *i;
    all.erase(i);
    drop(held->first);
  }
};

void Observing::mark(NSObject& o, bool observed) {
  o.observed_ = uint8_t((o.observed_ & ~NSObject::ByOthers) | (observed ? NSObject::ByOthers : 0));
}

void Observing::end(Extras& e) {
  for (auto& r : std::exchange(e.observers, {})) KeyValueObserving::drop(r->first);
  for (auto& w : std::exchange(e.watches, {})) {  // those of paths that only lead through here
    KeyValueObserving::drop(w->next);
    w->on = nullptr;
  }
}

void NSObject::addObserverForKeyPathOptionsContext(const Object& observer, Key keyPath, int options,
                                                   const void* context) {
  auto r = std::make_shared<Registration>(this, observer, std::string(keyPath), options, context);
  Extras::of(*this).observers.push_back(r);
  KeyValueObserving::watch(r, this, r->path, r->first);
}
void NSObject::removeObserverForKeyPath(const Object& observer, Key keyPath) {
  auto& all = Extras::of(*this).observers;
  auto i = std::find_if(all.rbegin(), all.rend(),
                        [&](auto& r) { return r->path == keyPath && r->observer.pointsTo(observer.root()); });
  if (i == all.rend())
    throw NSException(NSRangeException, "an unknown observer can't be removed from " + std::string(keyPath));
  KeyValueObserving::forget(**i);
}
void NSObject::observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) {}

namespace {

// Counts notices under way on an object; the last one to end clears what was dropped meanwhile.
struct Notices {
  Notices(NSObject& o, Extras& e) : o(o), e(e) { ++e.notices; }
  ~Notices() {
    if (--e.notices == 0 && e.dropped) KeyValueObserving::sweep(o);
  }
  NSObject& o;
  Extras& e;
};

// The changes under way on this thread.
struct Changing {
  const NSObject* object;
  Key key;
};

}  // namespace

void NSObject::change(Key key, Passing<void()> write, NSKeyValueChange what) {
  auto e = observed_ & ByOthers ? Extras::ifAny(*this) : nullptr;
  auto concerned = [&](const std::shared_ptr<Watch>& w) { return w->on && w->key == key; };
  bool itself = observed_ & ByItself && observesItself(key);
  bool others = e && std::any_of(e->watches.begin(), e->watches.end(), concerned);
  auto isThis = [&](auto& c) { return c.object == this && c.key == key; };
  if ((!itself && !others) || UnderWay<Changing>::find(isThis)) return write();

  Object alive(this);          // an observer may let go of the last reference
  std::optional<Notices> now;  // watches stay in place meanwhile, also when the old value's end removes some
  if (others) now.emplace(*this, *e);
  auto ownOld = itself ? KeyValueObserving::before(*this, key, "", what) : Object();
  size_t count = others ? e->watches.size() : 0;
  std::vector<Object> old;  // stays empty unless somebody asks
  for (size_t i = 0; i < count && what.kind_ != NSKeyValueChangeInsertion; ++i)
    if (auto& w = e->watches[i]; concerned(w) && (w->registration->options & NSKeyValueObservingOptionOld)) {
      old.resize(count);
      old[i] = KeyValueObserving::before(*this, key, w->rest, what);
    }
  {
    UnderWay<Changing> changing{{this, key}};
    write();
  }

  if (itself)
    KeyValueObserving::tell(alive, key, "", what, std::move(ownOld), true,
                            [&] { observeValueForKeyPathOfObjectChangeContext(key, alive, what, this); });
  for (size_t i = 0; i < count; ++i)
    if (auto& w = *e->watches[i]; w.on && w.key == key)
      KeyValueObserving::tell(alive, w, what, old.empty() ? Object() : std::move(old[i]));
}
