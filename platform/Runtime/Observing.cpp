#include <algorithm>
#include <mutex>

#include "platform/Runtime/Extras.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/UnderWay.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSDictionary.h"
#include "platform/Runtime/Values/NSIndexSet.h"
#include "platform/Runtime/Values/NSNull.h"

namespace {

struct Registration {
  Weak<NSObject> root;  // where it was made, for a path that leads through other objects
  Weak<NSObject> observer;
  const NSObject* who;  // the observer, which may have gone
  std::string path;
  int options;
  const void* context;
  std::shared_ptr<Watch> first;
  bool isOver = false;                  // its object has gone or the observer was removed
  std::atomic<bool> isChecked = false;  // whether the path leads anywhere

  bool isForNobody() const { return !observer.pointsTo(who); }  // who is still dying can take its leave
};

}  // namespace

struct Watch {                // one key of an observed path, on the object that answers it just now
  std::atomic<NSObject*> on;  // null once that object has gone or the observer was removed
  std::string key, rest;
  std::shared_ptr<Registration> registration;
  std::shared_ptr<Watch> next;
  uint64_t number = 0;  // later ones have higher numbers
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
    : NSKeyValueChange(other.kind_, other.indexes(), other.newValue(), other.oldValue_) {
  isOutdated_ = other.isOutdated_;
}
const IndexSet& NSKeyValueChange::indexes() const {
  if (index_ != noIndex && !indexes_) indexes_ = make<NSIndexSet>(index_);
  return indexes_;
}
const Object& NSKeyValueChange::newValue() const {
  if (auto answer = std::exchange(computeNewValue_, nullptr)) newValue_ = (*answer)();
  return newValue_;
}

// ---- who watches what

// Registrations come and go on any thread. The lock is held for a few instructions, never while a getter or an observer
// runs.
static constinit SpinLock lock;
static std::atomic<uint64_t> lastNumber = 0;

// One of 32, which several keys may share.
static uint32_t markOf(std::string_view key) { return key.empty() ? 1 : 1u << ((key.size() + key.back()) % 32); }

struct KeyValueObserving {
  static void watch(const std::shared_ptr<Registration>& r, NSObject* on, std::string_view path,
                    std::shared_ptr<Watch>& slot) {
    auto dot = r->options & NSKeyValueObservingOptionWholeKey ? path.npos : path.find('.');
    std::shared_ptr<Watch> fresh;
    if (on)
      fresh = std::make_shared<Watch>(on, std::string(path.substr(0, dot)),
                                      dot == path.npos ? "" : std::string(path.substr(dot + 1)), r, nullptr);
    {
      std::lock_guard guard(lock);
      drop(slot);
      if (!on || r->isOver) return;
      slot = fresh;
      fresh->number = ++lastNumber;
      add(*on, fresh);
    }
    if (!fresh->rest.empty()) watch(r, on->valueForKey(fresh->key).root(), fresh->rest, fresh->next);
  }

  // The rest is called with the lock held.
  static void end(Registration& r) {  // whose watch the caller holds
    r.isOver = true;
    drop(r.first);
  }
  static void drop(std::shared_ptr<Watch>& slot) {
    auto w = std::move(slot);
    if (!w) return;
    drop(w->next);
    if (auto on = w->on.exchange(nullptr)) {
      std::erase(Extras::of(*on).watches, w);
      markWatched(*on);
    }
  }
  static void add(NSObject& on, const std::shared_ptr<Watch>& fresh) {
    auto& e = Extras::of(on);
    if (e.watches.size() == e.watches.capacity()) {
      forgetThoseGone(on);
      e.watches.reserve(2 * e.watches.size() + 1);
    }
    e.watches.push_back(fresh);
    e.watchedKeys |= markOf(fresh->key);
    if (fresh->registration->options & NSKeyValueObservingOptionOld) e.keysWithOldValue |= markOf(fresh->key);
    on.setObserved(NSObject::ByOthers, true);
  }
  // Few observers say that they go, and some keys never change. All are forgotten at once, since they may be many.
  static void forgetThoseGone(NSObject& o) {
    auto& all = Extras::of(o).watches;
    std::vector<std::shared_ptr<Watch>> gone;
    for (auto& w : all)
      if (w->registration->isForNobody()) gone.push_back(w);
    if (gone.empty()) return;
    for (auto& w : gone) w->on = nullptr;
    std::erase_if(all, [](auto& w) { return !w->on; });
    markWatched(o);
    for (auto& w : gone) end(*w->registration);
  }
  static void markWatched(NSObject& o) {
    auto& e = Extras::of(o);
    uint32_t watched = 0, remembered = 0;
    for (auto& w : e.watches) {
      watched |= markOf(w->key);
      if (w->registration->options & NSKeyValueObservingOptionOld) remembered |= markOf(w->key);
    }
    e.watchedKeys = watched;
    e.keysWithOldValue = remembered;
    o.setObserved(NSObject::ByOthers, watched);
  }

  class Notice;
};

void ObservationCleanup::removeAll(Extras& e) {
  std::lock_guard guard(lock);
  for (auto& w : std::exchange(e.watches, {})) {
    w->on = nullptr;
    bool beginsHere = w->registration->first == w;  // other paths only lead through here
    beginsHere ? KeyValueObserving::end(*w->registration) : KeyValueObserving::drop(w->next);
  }
}

void NSObject::addObserverForKeyPathOptionsContext(const Object& observer, Key keyPath, int options,
                                                   const void* context) {
  bool leadsOn = !(options & NSKeyValueObservingOptionWholeKey) && keyPath.find('.') != keyPath.npos;
  auto r = std::make_shared<Registration>(leadsOn ? this : nullptr, observer, observer.root(), std::string(keyPath),
                                          options, context);
  r->isChecked = checkPath(this, keyPath);
  KeyValueObserving::watch(r, this, r->path, r->first);
}
void NSObject::removeObserverForKeyPath(const Object& observer, Key keyPath) {
  {
    std::lock_guard guard(lock);
    auto& all = Extras::of(*this).watches;
    auto found = std::find_if(all.rbegin(), all.rend(), [&](auto& w) {
      auto& r = *w->registration;
      return r.first == w && r.path == keyPath && r.observer.pointsTo(observer.root());
    });
    if (found != all.rend()) return KeyValueObserving::end(*std::shared_ptr(*found)->registration);
  }
  throw NSException(NSRangeException, "an unknown observer can't be removed from " + std::string(keyPath));
}
void NSObject::observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) {}

// ---- a change

// Observers hear of a change in the order in which they came. One of them may make the next change of the same key at
// once, while the others have not heard of the first: they do so before anybody is told of the next. So each observer
// hears of every change in the order in which they were made.
class KeyValueObserving::Notice {
 public:
  Notice(NSObject& object, Key key, NSKeyValueChange& what, bool toItself)
      : object_(&object), key_(key), what_(what), toItself_(toItself) {}
  Notice(const Notice&) = delete;

  bool isOf(const NSObject& object, Key key) const { return object_.root() == &object && key_ == key; }
  bool isMade() const { return isMade_; }

  bool make(Passing<bool()> write) {
    bool mayBeWanted = toItself_ || Extras::of(*object_).keysWithOldValue & markOf(key_);
    if (what_.kind_ != NSKeyValueChangeInsertion && mayBeWanted && isWanted(NSKeyValueObservingOptionOld))
      old_ = value();
    return isMade_ = write();
  }
  // The value is about to change again: who has not looked yet still sees it as this change left it.
  void settle() {
    if (what_.isOutdated_) return;
    what_.isOutdated_ = true;
    if (what_.newValue_ || what_.kind_ == NSKeyValueChangeRemoval || !isWanted(NSKeyValueObservingOptionNew)) return;
    settled_ = value();
    if (is<NSMutableArray>(settled_)) settled_ = settled_->copy();
  }
  void tellRest() {
    if (std::exchange(toItself_, false))
      tell(NSKeyValueObservingOptionNew | NSKeyValueObservingOptionOld, "", [&](auto& change) {
        object_->observeValueForKeyPathOfObjectChangeContext(key_, object_, change, object_.root());
      });
    while (auto next = nextListener()) next->way ? tellAlong(*next->way, next->observer) : tellDirectly(*next);
  }

 private:
  struct Listener {
    Object observer;
    int options;
    const void* context;
    std::shared_ptr<Watch> way;  // where a path leads through other objects
  };

  std::optional<Listener> nextListener() {
    if (isTold_) return {};
    std::lock_guard guard(lock);
    while (auto next = nextWatch()) {
      auto& watch = **next;
      auto& r = *watch.registration;
      last_ = watch.number;
      if (auto observer = r.observer.get()) {
        isTold_ = next == &Extras::of(*object_).watches.back();
        return Listener{std::move(observer), r.options, r.context, r.root.wasSet() ? *next : nullptr};
      }
      if (r.isForNobody()) forgetThoseGone(*object_);
    }
    isTold_ = true;
    return {};
  }
  // The next one to hear of it. Those who have come since it was made see the new value anyway.
  const std::shared_ptr<Watch>* nextWatch() const {
    auto& all = Extras::of(*object_).watches;  // in the order of their numbers
    auto next =
        std::upper_bound(all.begin(), all.end(), last_, [](uint64_t last, auto& w) { return last < w->number; });
    next = std::find_if(next, all.end(), [&](auto& w) { return w->key == key_; });
    return next == all.end() || (*next)->number > newest_ ? nullptr : &*next;
  }
  bool isWanted(int option) const {
    if (toItself_) return true;
    std::lock_guard guard(lock);
    auto& watches = Extras::of(*object_).watches;
    return std::any_of(watches.begin(), watches.end(),
                       [&](auto& w) { return w->key == key_ && w->registration->options & option; });
  }

  void tellDirectly(const Listener& l) {
    tell(l.options, "", [&](auto& change) {
      l.observer->observeValueForKeyPathOfObjectChangeContext(key_, object_, change, l.context);
    });
  }
  void tellAlong(Watch& w, const Object& observer) {
    auto& r = w.registration;
    auto root = r->root.get();
    if (!root) return;  // it goes on another thread
    if (!w.rest.empty()) {
      auto next = object_->valueForKey(w.key);
      if (!r->isChecked) r->isChecked = checkPath(next, w.rest);
      watch(r, next.root(), w.rest, w.next);
    }
    tell(r->options, w.rest, [&](auto& change) {
      observer->observeValueForKeyPathOfObjectChangeContext(r->path, root, change, r->context);
    });
  }

  // Hands the change over, with the new value to be looked up as soon as somebody asks for it.
  void tell(int options, Key rest, Passing<void(const NSKeyValueChange&)> call) {
    NSKeyValueChange change(what_.kind_, what_.index_);
    change.isOutdated_ = what_.isOutdated_;
    change.indexes_ = what_.indexes_;
    change.newValue_ = what_.newValue_;
    auto look = [&] { return seen(what_.isOutdated_ && rest.empty() ? settled_ : value(), rest); };
    Passing<Object()> now = look;
    bool wantsNew = options & NSKeyValueObservingOptionNew && what_.kind_ != NSKeyValueChangeRemoval;
    if (wantsNew && !what_.newValue_) change.computeNewValue_ = &now;
    if (options & NSKeyValueObservingOptionOld && what_.kind_ != NSKeyValueChangeInsertion)
      change.oldValue_ = seen(old_, rest);
    call(change);
  }
  // What the key holds now, or the part of a list that the change is about.
  Object value() const {
    auto value = object_->valueForKey(key_);
    if (what_.kind_ == NSKeyValueChangeSetting) return value;
    auto list = as<NSArray>(value);
    return list ? list->objectsAtIndexes(what_.indexes()) : Array();
  }
  Object seen(Object value, Key rest) const {
    if (what_.kind_ != NSKeyValueChangeSetting) return value;
    if (value && !rest.empty()) value = value->valueForKeyPath(rest);
    if (!value) value = NSNull::null();
    return value;
  }

  Object object_;  // an observer may let go of the last other reference, or hand it to another thread
  Key key_;
  NSKeyValueChange& what_;
  bool toItself_, isMade_ = false, isTold_ = false;
  uint64_t last_ = 0, newest_ = lastNumber;
  Object old_, settled_;
};

void NSObject::change(Key key, Passing<void()> write, NSKeyValueChange what) {
  tryChange(
      key, [&] { return write(), true; }, std::move(what));
}
void NSObject::tryChange(Key key, Passing<bool()> write, NSKeyValueChange what) {
  bool itself = observed_ & ByItself && observesOwnKey(key);
  bool others = observed_ & ByOthers && Extras::of(*this).watchedKeys & markOf(key);
  using Notice = KeyValueObserving::Notice;
  auto isPart = [&](Notice* outer) { return !outer->isMade() && outer->isOf(*this, key); };
  if ((!itself && !others) || UnderWay<Notice*>::find(isPart)) return void(write());

  auto eachOfKey = [&](auto visit) {
    UnderWay<Notice*>::each([&](Notice* n) {
      if (n->isOf(*this, key)) visit(*n);
    });
  };
  eachOfKey([](Notice& former) { former.settle(); });
  Notice notice(*this, key, what, itself);
  UnderWay<Notice*> now(&notice);
  if (notice.make(write)) eachOfKey([](Notice& n) { n.tellRest(); });
}
