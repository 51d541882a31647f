#include <algorithm>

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

  static Object at(const Watch& w, const Object& value) {
    auto end = value && !w.rest.empty() ? value->valueForKeyPath(w.rest) : value;
    return end ? end : NSNull::null();
  }
  static Object part(const Object& list, const IndexSet& indexes) {
    auto array = as<NSArray>(list);
    return array ? array->objectsAtIndexes(indexes) : Array();
  }

  static void tell(NSObject& o, const Object& alive, Watch& w, NSKeyValueChangeKind kind, const IndexSet& indexes,
                   Object old) {
    auto& r = w.registration;
    auto observer = r->observer.get();
    if (!observer) return forget(*r);
    bool wantsNew = (r->options & NSKeyValueObservingOptionNew) && kind != NSKeyValueChangeRemoval;
    auto now = wantsNew || !w.rest.empty() ? o.valueForKey(w.key) : Object();
    if (!w.rest.empty()) watch(r, now.root(), w.rest, w.next);
    NSKeyValueChange change{kind, indexes, {}, std::move(old)};
    if (wantsNew) change.newValue = kind == NSKeyValueChangeSetting ? at(w, now) : part(now, indexes);
    observer->observeValueForKeyPathOfObjectChangeContext(r->path, r->object == &o ? alive : Object(r->object), change,
                                                          r->context);
  }
  static void forget(Registration& r) {
    auto& all = Extras::of(*r.object).observers;
    auto i = std::find_if(all.begin(), all.end(), [&](auto& other) { return other.get() == &r; });
    auto held = *i;
    all.erase(i);
    drop(held->first);
  }
};

void Observing::mark(NSObject& o, bool observed) { o.observed_ = observed; }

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

void NSObject::change(Key key, Passing<void()> write, NSKeyValueChangeKind kind, const IndexSet& indexes) {
  auto e = observed_ ? Extras::ifAny(*this) : nullptr;
  auto concerned = [&](const std::shared_ptr<Watch>& w) { return w->on && w->key == key; };
  if (!e || std::find(e->changing.begin(), e->changing.end(), key) != e->changing.end() ||
      std::none_of(e->watches.begin(), e->watches.end(), concerned))
    return write();

  Object alive(this);  // an observer may let go of the last reference
  size_t count = e->watches.size();
  std::vector<Object> old;  // stays empty unless somebody asks
  for (size_t i = 0; i < count; ++i)
    if (auto& w = e->watches[i]; concerned(w) && (w->registration->options & NSKeyValueObservingOptionOld) &&
                                 kind != NSKeyValueChangeInsertion) {
      old.resize(count);
      old[i] = kind == NSKeyValueChangeSetting ? KeyValueObserving::at(*w, valueForKey(key))
                                               : KeyValueObserving::part(valueForKey(key), indexes);
    }

  struct Changing {
    Changing(Extras& e, Key k) : e(e) { e.changing.push_back(k); }
    ~Changing() { e.changing.pop_back(); }
    Extras& e;
  };
  {
    Changing now(*e, key);
    write();
  }

  Notices now(*this, *e);  // watches stay in place meanwhile
  for (size_t i = 0; i < count; ++i)
    if (auto& w = *e->watches[i]; w.on && w.key == key)
      KeyValueObserving::tell(*this, alive, w, kind, indexes, old.empty() ? Object() : std::move(old[i]));
}
