#include <algorithm>
#include <mutex>
#include <optional>

#include "platform/Runtime/Extras.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSDictionary.h"
#include "platform/Runtime/Values/NSIndexSet.h"
#include "platform/Runtime/Values/NSNull.h"
#include "platform/Runtime/WorkInProgress.h"

namespace {

struct Registration {
  Weak<NSObject> root;  // the object that the observer was added to; only set if the path has several keys
  Weak<NSObject> observer;
  const NSObject* observerAddress;  // compared with `observer` to find out whether it was destroyed
  std::string path;
  int options;
  const void* context;
  std::shared_ptr<Watch> firstWatch;
  bool isOver = false;                      // the observer was removed or destroyed, or the object was destroyed
  std::atomic<bool> isPathChecked = false;  // whether the path has been checked for unknown keys

  // Returns whether the observer has been destroyed. While it is being destroyed, it can still be removed.
  bool isAbandoned() const { return !observer.pointsTo(observerAddress); }
};

}  // namespace

struct Watch {  // one key of an observed path, on the object that currently has it
  // Null after the object was destroyed or replaced by another one on the path, or after the observer was removed.
  std::atomic<NSObject*> object;
  std::string key, restOfPath;
  std::shared_ptr<Registration> registration;
  std::shared_ptr<Watch> next;
  uint64_t number = 0;  // increases with each new watch
};

// Logs the first key of the path that isn't a declared property, because observers may never be notified of its
// changes. Dictionaries can have any key. Returns false if a value on the path is null, so that the rest can't be
// checked yet.
static bool checkObservedPath(const Object& object, Key path) {
  for (auto owner = object; owner;) {
    if (is<NSDictionary>(owner)) return true;
    Key key = path.substr(0, path.find('.'));
    if (!owner->isa().property(key)) {
      logLine(owner->isa().name() + " is observed for " + std::string(key) + ", which isn't one of its properties");
      return true;
    }
    if (key.size() == path.size()) return true;
    owner = owner->valueForKey(key);
    path = path.substr(key.size() + 1);
  }
  return false;
}

// ---- the description of a change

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
  if (auto compute = std::exchange(computeNewValue_, nullptr)) newValue_ = (*compute)();
  return newValue_;
}

// ---- registered observers

// Observers can be added and removed on any thread. The lock is never held while a getter or an observer runs, because
// that may add or remove observers itself.
static constinit SpinLock registrationLock;
static std::atomic<uint64_t> lastNumber = 0;

// Returns the bit that stands for a key in `Extras::watchedKeys`. Several keys may share a bit.
static uint32_t bitForKey(std::string_view key) { return key.empty() ? 1 : 1u << ((key.size() + key.back()) % 32); }

struct KeyValueObserving {
  static void watchPath(const std::shared_ptr<Registration>& r, NSObject* object, std::string_view path,
                        std::shared_ptr<Watch>& slot) {
    auto dot = r->options & NSKeyValueObservingOptionWholeKey ? path.npos : path.find('.');
    std::shared_ptr<Watch> added;
    if (object)
      added = std::make_shared<Watch>(object, std::string(path.substr(0, dot)),
                                      dot == path.npos ? "" : std::string(path.substr(dot + 1)), r, nullptr);
    {
      std::lock_guard guard(registrationLock);
      removeWatches(slot);
      if (!object || r->isOver) return;
      slot = added;
      added->number = ++lastNumber;
      addWatch(*object, added);
    }
    if (!added->restOfPath.empty())
      watchPath(r, object->valueForKey(added->key).root(), added->restOfPath, added->next);
  }

  // The caller of the following functions must hold registrationLock.
  static void endRegistration(Registration& r) {  // the caller must own one of its watches, which keeps it alive
    r.isOver = true;
    removeWatches(r.firstWatch);
  }
  static void removeWatches(std::shared_ptr<Watch>& slot) {
    auto w = std::move(slot);
    if (!w) return;
    removeWatches(w->next);
    if (auto object = w->object.exchange(nullptr)) {
      std::erase(Extras::of(*object).watches, w);
      updateWatchedKeys(*object);
    }
  }
  static void addWatch(NSObject& object, const std::shared_ptr<Watch>& added) {
    auto& e = Extras::of(object);
    if (e.watches.size() == e.watches.capacity()) {
      removeAbandonedWatches(object);
      e.watches.reserve(2 * e.watches.size() + 1);
    }
    e.watches.push_back(added);
    e.watchedKeys |= bitForKey(added->key);
    if (added->registration->options & NSKeyValueObservingOptionOld) e.keysWithOldValue |= bitForKey(added->key);
    object.setObserved(NSObject::ByOthers, true);
  }
  // Removes the watches of observers that were destroyed without being removed. There may be many, so all are removed
  // at once.
  static void removeAbandonedWatches(NSObject& o) {
    auto& watches = Extras::of(o).watches;
    std::vector<std::shared_ptr<Watch>> abandoned;
    for (auto& w : watches)
      if (w->registration->isAbandoned()) abandoned.push_back(w);
    if (abandoned.empty()) return;
    for (auto& w : abandoned) w->object = nullptr;
    std::erase_if(watches, [](auto& w) { return !w->object; });
    updateWatchedKeys(o);
    for (auto& w : abandoned) endRegistration(*w->registration);
  }
  static void updateWatchedKeys(NSObject& o) {
    auto& e = Extras::of(o);
    uint32_t watched = 0, remembered = 0;
    for (auto& w : e.watches) {
      watched |= bitForKey(w->key);
      if (w->registration->options & NSKeyValueObservingOptionOld) remembered |= bitForKey(w->key);
    }
    e.watchedKeys = watched;
    e.keysWithOldValue = remembered;
    o.setObserved(NSObject::ByOthers, watched);
  }

  class ChangeNotice;
};

void ObservationCleanup::removeAll(Extras& e) {
  std::lock_guard guard(registrationLock);
  for (auto& w : std::exchange(e.watches, {})) {
    w->object = nullptr;
    bool startsHere = w->registration->firstWatch == w;  // otherwise the path starts at another object
    startsHere ? KeyValueObserving::endRegistration(*w->registration) : KeyValueObserving::removeWatches(w->next);
  }
}

void NSObject::addObserverForKeyPathOptionsContext(const Object& observer, Key keyPath, int options,
                                                   const void* context) {
  bool hasSeveralKeys = !(options & NSKeyValueObservingOptionWholeKey) && keyPath.find('.') != keyPath.npos;
  auto r = std::make_shared<Registration>(hasSeveralKeys ? this : nullptr, observer, observer.root(),
                                          std::string(keyPath), options, context);
  r->isPathChecked = checkObservedPath(this, keyPath);
  KeyValueObserving::watchPath(r, this, r->path, r->firstWatch);
}
void NSObject::removeObserverForKeyPath(const Object& observer, Key keyPath) {
  {
    std::lock_guard guard(registrationLock);
    auto& watches = Extras::of(*this).watches;
    auto found = std::find_if(watches.rbegin(), watches.rend(), [&](auto& w) {
      auto& r = *w->registration;
      return r.firstWatch == w && r.path == keyPath && r.observer.pointsTo(observer.root());
    });
    if (found != watches.rend()) return KeyValueObserving::endRegistration(*std::shared_ptr(*found)->registration);
  }
  throw NSException(NSRangeException, "an unknown observer can't be removed from " + std::string(keyPath));
}
void NSObject::observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) {}

// ---- notifying observers

// Notifies all observers of a change, in the order in which they were added. If an observer changes the same key again,
// the remaining ones are first notified of the first change. Only then are all of them notified of the second one. So
// every observer is notified of all changes in the right order.
class KeyValueObserving::ChangeNotice {
 public:
  ChangeNotice(NSObject& object, Key key, NSKeyValueChange& what, bool notifiesObject)
      : object_(&object), key_(key), what_(what), notifiesObject_(notifiesObject) {}
  ChangeNotice(const ChangeNotice&) = delete;

  bool isOf(const NSObject& object, Key key) const { return object_.root() == &object && key_ == key; }
  bool isWritten() const { return isWritten_; }

  bool performWrite(FunctionRef<bool()> write) {
    bool mayBeWanted = notifiesObject_ || Extras::of(*object_).keysWithOldValue & bitForKey(key_);
    if (what_.kind_ != NSKeyValueChangeInsertion && mayBeWanted && isWanted(NSKeyValueObservingOptionOld))
      oldValue_ = currentValue();
    return isWritten_ = write();
  }
  // Called when the value is about to change again. Saves the current value for observers that haven't been notified
  // yet.
  void captureValue() {
    if (what_.isOutdated_) return;
    what_.isOutdated_ = true;
    if (what_.newValue_ || what_.kind_ == NSKeyValueChangeRemoval || !isWanted(NSKeyValueObservingOptionNew)) return;
    capturedValue_ = currentValue();
    if (is<NSMutableArray>(capturedValue_)) capturedValue_ = capturedValue_->copy();
  }
  void notifyRemainingObservers() {
    if (std::exchange(notifiesObject_, false))
      notify(NSKeyValueObservingOptionNew | NSKeyValueObservingOptionOld, "", [&](auto& change) {
        object_->observeValueForKeyPathOfObjectChangeContext(key_, object_, change, object_.root());
      });
    while (auto next = nextObserver())
      next->pathWatch ? notifyAlongPath(*next->pathWatch, next->observer) : notifyDirectly(*next);
  }

 private:
  struct PendingObserver {
    Object observer;
    int options;
    const void* context;
    std::shared_ptr<Watch> pathWatch;  // only set if the path has several keys
  };

  std::optional<PendingObserver> nextObserver() {
    if (isDone_) return {};
    std::lock_guard guard(registrationLock);
    while (auto next = nextWatch()) {
      auto& watch = **next;
      auto& r = *watch.registration;
      lastNotified_ = watch.number;
      if (auto observer = r.observer.get()) {
        isDone_ = next == &Extras::of(*object_).watches.back();
        return PendingObserver{std::move(observer), r.options, r.context, r.root.wasSet() ? *next : nullptr};
      }
      if (r.isAbandoned()) removeAbandonedWatches(*object_);
    }
    isDone_ = true;
    return {};
  }
  // Returns the next watch of the changed key. Watches that were added after the change are left out, because their
  // observers see the new value anyway.
  const std::shared_ptr<Watch>* nextWatch() const {
    auto& watches = Extras::of(*object_).watches;  // sorted by `number`
    auto next = std::upper_bound(watches.begin(), watches.end(), lastNotified_,
                                 [](uint64_t last, auto& w) { return last < w->number; });
    next = std::find_if(next, watches.end(), [&](auto& w) { return w->key == key_; });
    return next == watches.end() || (*next)->number > newestWatch_ ? nullptr : &*next;
  }
  bool isWanted(int option) const {
    if (notifiesObject_) return true;
    std::lock_guard guard(registrationLock);
    auto& watches = Extras::of(*object_).watches;
    return std::any_of(watches.begin(), watches.end(),
                       [&](auto& w) { return w->key == key_ && w->registration->options & option; });
  }

  void notifyDirectly(const PendingObserver& l) {
    notify(l.options, "", [&](auto& change) {
      l.observer->observeValueForKeyPathOfObjectChangeContext(key_, object_, change, l.context);
    });
  }
  void notifyAlongPath(Watch& w, const Object& observer) {
    auto& r = w.registration;
    auto root = r->root.get();
    if (!root) return;  // the object at the start of the path is being destroyed
    if (!w.restOfPath.empty()) {
      auto next = object_->valueForKey(w.key);
      if (!r->isPathChecked) r->isPathChecked = checkObservedPath(next, w.restOfPath);
      watchPath(r, next.root(), w.restOfPath, w.next);
    }
    notify(r->options, w.restOfPath, [&](auto& change) {
      observer->observeValueForKeyPathOfObjectChangeContext(r->path, root, change, r->context);
    });
  }

  // Calls an observer with a description of the change. The new value is only computed if the observer uses it.
  void notify(int options, Key rest, FunctionRef<void(const NSKeyValueChange&)> call) {
    NSKeyValueChange change(what_.kind_, what_.index_);
    change.isOutdated_ = what_.isOutdated_;
    change.indexes_ = what_.indexes_;
    change.newValue_ = what_.newValue_;
    auto readNewValue = [&] {
      return valueAtPath(what_.isOutdated_ && rest.empty() ? capturedValue_ : currentValue(), rest);
    };
    FunctionRef<Object()> computeNewValue = readNewValue;
    bool wantsNew = options & NSKeyValueObservingOptionNew && what_.kind_ != NSKeyValueChangeRemoval;
    if (wantsNew && !what_.newValue_) change.computeNewValue_ = &computeNewValue;
    if (options & NSKeyValueObservingOptionOld && what_.kind_ != NSKeyValueChangeInsertion)
      change.oldValue_ = valueAtPath(oldValue_, rest);
    call(change);
  }
  // Returns the current value of the key. For an edit of a list, returns only the objects at the changed indexes.
  Object currentValue() const {
    auto value = object_->valueForKey(key_);
    if (what_.kind_ == NSKeyValueChangeSetting) return value;
    auto list = as<NSArray>(value);
    return list ? list->objectsAtIndexes(what_.indexes()) : Array();
  }
  Object valueAtPath(Object value, Key rest) const {
    if (what_.kind_ != NSKeyValueChangeSetting) return value;
    if (value && !rest.empty()) value = value->valueForKeyPath(rest);
    if (!value) value = NSNull::null();
    return value;
  }

  Object object_;  // keeps the object alive, because an observer may release its last other owner
  Key key_;
  NSKeyValueChange& what_;
  bool notifiesObject_, isWritten_ = false, isDone_ = false;
  uint64_t lastNotified_ = 0, newestWatch_ = lastNumber;
  Object oldValue_, capturedValue_;
};

void NSObject::change(Key key, FunctionRef<void()> write, NSKeyValueChange what) {
  tryChange(
      key, [&] { return write(), true; }, std::move(what));
}
void NSObject::tryChange(Key key, FunctionRef<bool()> write, NSKeyValueChange what) {
  bool notifiesItself = observed_ & ByItself && observesOwnKey(key);
  bool notifiesOthers = observed_ & ByOthers && Extras::of(*this).watchedKeys & bitForKey(key);
  using ChangeNotice = KeyValueObserving::ChangeNotice;
  auto isSameChange = [&](ChangeNotice* outer) { return !outer->isWritten() && outer->isOf(*this, key); };
  if ((!notifiesItself && !notifiesOthers) || WorkInProgress<ChangeNotice*>::find(isSameChange)) return void(write());

  auto eachOfKey = [&](auto visit) {
    WorkInProgress<ChangeNotice*>::each([&](ChangeNotice* n) {
      if (n->isOf(*this, key)) visit(*n);
    });
  };
  eachOfKey([](ChangeNotice& earlier) { earlier.captureValue(); });
  ChangeNotice notice(*this, key, what, notifiesItself);
  WorkInProgress<ChangeNotice*> now(&notice);
  if (notice.performWrite(write)) eachOfKey([](ChangeNotice& n) { n.notifyRemainingObservers(); });
}
