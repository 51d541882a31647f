#include <algorithm>
#include <optional>

#include "platform/Runtime/Extras.h"
#include "platform/Runtime/NSArray.h"
#include "platform/Runtime/NSIndexSet.h"
#include "platform/Runtime/NSNull.h"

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

  // What observers are told of a key's value, or of the part of a list that the indexes name.
  static Object seen(const Object& value, Key rest, NSKeyValueChangeKind kind, const IndexSet& indexes) {
    if (kind != NSKeyValueChangeSetting) {
      auto list = as<NSArray>(value);
      return list ? list->objectsAtIndexes(indexes) : Array();
    }
    auto end = value && !rest.empty() ? value->valueForKeyPath(rest) : value;
    return end ? end : NSNull::null();
  }

  static void tell(NSObject& o, const Object& alive, Watch& w, NSKeyValueChangeKind kind, const IndexSet& indexes,
                   Object old) {
    auto& r = w.registration;
    auto observer = r->observer.get();
    if (!observer) return forget(*r);
    bool wantsNew = (r->options & NSKeyValueObservingOptionNew) && kind != NSKeyValueChangeRemoval;
    auto now = wantsNew || !w.rest.empty() ? o.valueForKey(w.key) : Object();
    if (!w.rest.empty()) watch(r, now.root(), w.rest, w.next);
    NSKeyValueChange change{kind, indexes, wantsNew ? seen(now, w.rest, kind, indexes) : Object(), std::move(old)};
    auto call = [&](const Object& observed) {
      observer->observeValueForKeyPathOfObjectChangeContext(r->path, observed, change, r->context);
    };
    r->object == &o ? call(alive) : call(r->object);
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
  for (auto& w : e.watches) {  // those of paths that only lead through here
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
  Changing(NSObject& o, Key key) : o(o), key(key) { innermost = this; }
  ~Changing() { innermost = outer; }
  static bool isUnderWay(NSObject& o, Key key) {
    for (auto c = innermost; c; c = c->outer)
      if (&c->o == &o && c->key == key) return true;
    return false;
  }
  static inline thread_local Changing* innermost = nullptr;
  NSObject& o;
  Key key;
  Changing* outer = innermost;
};

void NSObject::change(Key key, Passing<void()> write, NSKeyValueChangeKind kind, const IndexSet& indexes) {
  auto e = observed_ & ByOthers ? Extras::ifAny(*this) : nullptr;
  auto concerned = [&](const std::shared_ptr<Watch>& w) { return w->on && w->key == key; };
  bool itself = observed_ & ByItself && observesItself(key);
  bool others = e && std::any_of(e->watches.begin(), e->watches.end(), concerned);
  if ((!itself && !others) || Changing::isUnderWay(*this, key)) return write();

  Object alive(this);          // an observer may let go of the last reference
  std::optional<Notices> now;  // watches stay in place meanwhile, also when the old value's end removes some
  if (others) now.emplace(*this, *e);
  auto before = [&](Key rest) {
    return kind == NSKeyValueChangeInsertion ? Object()
                                             : KeyValueObserving::seen(valueForKey(key), rest, kind, indexes);
  };
  NSKeyValueChange own{kind, indexes, {}, itself ? before("") : Object()};
  size_t count = others ? e->watches.size() : 0;
  std::vector<Object> old;  // stays empty unless somebody asks
  for (size_t i = 0; i < count && kind != NSKeyValueChangeInsertion; ++i)
    if (auto& w = e->watches[i]; concerned(w) && (w->registration->options & NSKeyValueObservingOptionOld)) {
      old.resize(count);
      old[i] = before(w->rest);
    }
  {
    Changing changing(*this, key);
    write();
  }

  if (itself) {
    if (kind != NSKeyValueChangeRemoval) own.newValue = KeyValueObserving::seen(valueForKey(key), "", kind, indexes);
    observeValueForKeyPathOfObjectChangeContext(key, alive, own, this);
  }
  for (size_t i = 0; i < count; ++i)
    if (auto& w = *e->watches[i]; w.on && w.key == key)
      KeyValueObserving::tell(*this, alive, w, kind, indexes, old.empty() ? Object() : std::move(old[i]));
}
