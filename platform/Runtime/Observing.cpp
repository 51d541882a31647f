#include <algorithm>
#include <mutex>

#include "platform/Runtime/Extras.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSArray.h"
#include "platform/Runtime/NSDictionary.h"
#include "platform/Runtime/NSIndexSet.h"
#include "platform/Runtime/NSNull.h"
#include "platform/Runtime/UnderWay.h"

struct Watch {                // one key of an observed path, on the object that answers it just now
  std::atomic<NSObject*> on;  // null once that object has gone or the observer was removed
  std::string key, rest;
  std::shared_ptr<Registration> registration;
  std::shared_ptr<Watch> next;
};
struct Registration {
  NSObject* object;     // null once it has gone or the observer was removed
  Weak<NSObject> root;  // the same, for a path that leads through other objects
  Weak<NSObject> observer;
  std::string path;
  int options;
  const void* context;
  std::shared_ptr<Watch> first;
  std::atomic<bool> isChecked = false;  // whether the path leads anywhere
};

// A path that leads to no declared property is followed, but nothing will be heard of it, except in dictionaries.
// False while a place on the way is empty: nobody can tell yet.
static bool checkPath(const Object& object, Key path) {
  for (auto owner = object; owner;) {
    if (is<NSDictionary>(owner)) return true;
    Key key = path.substr(0, path.find('.'));
    if (!owner->isa().property(key)) {
      logLine(owner->isa().name() + " is observed for " + std::string(key) + ", which is none of its properties");
      return true;
    }
    if (key.size() == path.size()) return true;
    owner = owner->valueForKey(key);
    path = path.substr(key.size() + 1);
  }
  return false;
}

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

// Registrations come and go on any thread. The lock is held for a few instructions, never while a getter or an observer
// runs.
static SpinLock& lock() {
  static auto& one = *new SpinLock;
  return one;
}

namespace {
// Mostly there is one, which then needs no memory of its own.
struct Watches {
  size_t size() const { return first ? 1 + others.size() : 0; }
  const std::shared_ptr<Watch>& operator[](size_t i) const { return i ? others[i - 1] : first; }
  void add(const std::shared_ptr<Watch>& watch) { first ? others.push_back(watch) : void(first = watch); }

  std::shared_ptr<Watch> first;
  std::vector<std::shared_ptr<Watch>> others;
};
}  // namespace

struct KeyValueObserving {
  static void watch(const std::shared_ptr<Registration>& r, NSObject* on, std::string_view path,
                    std::shared_ptr<Watch>& slot) {
    auto dot = path.find('.');
    std::shared_ptr<Watch> fresh;
    if (on)
      fresh = std::make_shared<Watch>(on, std::string(path.substr(0, dot)),
                                      dot == path.npos ? "" : std::string(path.substr(dot + 1)), r, nullptr);
    {
      std::lock_guard guard(lock());
      drop(slot);
      if (!on || !r->object) return;
      slot = fresh;
      Extras::of(*on).watches.push_back(fresh);
      on->mark(NSObject::ByOthers, true);
    }
    if (!fresh->rest.empty()) watch(r, on->valueForKey(fresh->key).root(), fresh->rest, fresh->next);
  }
  // With the lock held.
  static void drop(std::shared_ptr<Watch>& slot) {
    auto w = std::move(slot);
    if (!w) return;
    drop(w->next);
    if (auto on = w->on.exchange(nullptr)) {
      auto& watches = Extras::of(*on).watches;
      std::erase(watches, w);
      on->mark(NSObject::ByOthers, !watches.empty());
    }
  }

  // Those that are told of a change, in the order in which they came.
  static Watches watches(NSObject& o, Key key) {
    Watches found;
    if (!(o.observed_ & NSObject::ByOthers)) return found;
    std::lock_guard guard(lock());
    for (auto& w : Extras::of(o).watches)
      if (w->key == key) found.add(w);
    return found;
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
  static void tell(const Object& o, const std::shared_ptr<Watch>& w, NSKeyValueChange& change, Object old) {
    if (!w->on) return;  // an observer told before has seen to it
    auto& r = w->registration;
    auto observer = r->observer.get();
    if (!observer) return forget(r);
    auto root = r->root.get();
    if (r->root.wasSet() && !root) return;  // it goes on another thread
    if (!w->rest.empty()) {
      auto next = o->valueForKey(w->key);
      if (!r->isChecked) r->isChecked = checkPath(next, w->rest);
      watch(r, next.root(), w->rest, w->next);
    }
    tell(o, w->key, w->rest, change, std::move(old), r->options & NSKeyValueObservingOptionNew,
         [&] { observer->observeValueForKeyPathOfObjectChangeContext(r->path, root ? root : o, change, r->context); });
  }
  static void forget(const std::shared_ptr<Registration>& r) {
    std::lock_guard guard(lock());
    if (auto object = std::exchange(r->object, nullptr)) std::erase(Extras::of(*object).observers, r);
    drop(r->first);
  }
};

void Observing::end(Extras& e) {
  std::lock_guard guard(lock());
  for (auto& r : std::exchange(e.observers, {})) {
    r->object = nullptr;
    KeyValueObserving::drop(r->first);
  }
  for (auto& w : std::exchange(e.watches, {})) {  // those of paths that only lead through here
    KeyValueObserving::drop(w->next);
    w->on = nullptr;
  }
}

void NSObject::addObserverForKeyPathOptionsContext(const Object& observer, Key keyPath, int options,
                                                   const void* context) {
  bool leadsOn = keyPath.find('.') != keyPath.npos;
  auto r =
      std::make_shared<Registration>(this, leadsOn ? this : nullptr, observer, std::string(keyPath), options, context);
  r->isChecked = checkPath(this, keyPath);
  {
    std::lock_guard guard(lock());
    Extras::of(*this).observers.push_back(r);
  }
  KeyValueObserving::watch(r, this, r->path, r->first);
}
void NSObject::removeObserverForKeyPath(const Object& observer, Key keyPath) {
  std::shared_ptr<Registration> found;
  {
    std::lock_guard guard(lock());
    auto& all = Extras::of(*this).observers;
    auto i = std::find_if(all.rbegin(), all.rend(),
                          [&](auto& r) { return r->path == keyPath && r->observer.pointsTo(observer.root()); });
    if (i != all.rend()) found = *i;
  }
  if (!found) throw NSException(NSRangeException, "an unknown observer can't be removed from " + std::string(keyPath));
  KeyValueObserving::forget(found);
}
void NSObject::observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) {}

namespace {
// The changes under way on this thread.
struct Changing {
  const NSObject* object;
  Key key;
};
}  // namespace

void NSObject::change(Key key, Passing<void()> write, NSKeyValueChange what) {
  bool itself = observed_ & ByItself && observesItself(key);
  auto others = KeyValueObserving::watches(*this, key);
  auto isThis = [&](auto& c) { return c.object == this && c.key == key; };
  if ((!itself && !others.size()) || UnderWay<Changing>::find(isThis)) return write();

  Object alive(this);  // an observer may let go of the last reference
  auto ownOld = itself ? KeyValueObserving::before(*this, key, "", what) : Object();
  std::vector<Object> old;  // stays empty unless somebody asks
  for (size_t i = 0; i < others.size() && what.kind_ != NSKeyValueChangeInsertion; ++i)
    if (others[i]->registration->options & NSKeyValueObservingOptionOld) {
      old.resize(others.size());
      old[i] = KeyValueObserving::before(*this, key, others[i]->rest, what);
    }
  {
    UnderWay<Changing> changing{{this, key}};
    write();
  }

  if (itself)
    KeyValueObserving::tell(alive, key, "", what, std::move(ownOld), true,
                            [&] { observeValueForKeyPathOfObjectChangeContext(key, alive, what, this); });
  for (size_t i = 0; i < others.size(); ++i)
    KeyValueObserving::tell(alive, others[i], what, old.empty() ? Object() : std::move(old[i]));
}
