// The root of all objects: counted, weakly referable, whole at its death, read and observed by key.
#pragma once
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "platform/Runtime/Key.h"
#include "platform/Runtime/Passing.h"

class Class;
class NSArray;
class NSMutableArray;
class NSIndexSet;
class NSDictionary;
class NSKeyValueChange;
struct Method;

using Object = Ref<NSObject>;
using String = Ref<NSString>;
using Array = Ref<NSArray>;
using Dictionary = Ref<NSDictionary>;
using IndexSet = Ref<NSIndexSet>;

class NSObject {
 public:
  using Self = NSObject;
  using super = NSObject;  // there is nothing above it
  static Class& theClass();
  virtual Class& isa() const;

  virtual void init() {}
  void checkInit() const {  // after init
    if (awaitsInit_) [[unlikely]]
      reportMissedInit();
  }
  virtual void dealloc() {}  // the object is still whole; its last owner has gone

  virtual bool isEqual(const Object& other) const;
  virtual size_t hash() const;
  virtual String description() const;
  virtual Object copy() const;
  virtual Object mutableCopy() const;
  Object self() const { return const_cast<NSObject*>(this); }

  virtual Object valueForKey(Key key);
  virtual void setValueForKey(const Object& value, Key key);
  virtual Object valueForUndefinedKey(Key key);
  virtual void setValueForUndefinedKey(const Object& value, Key key);
  virtual Object valueForKeyPath(Key path);
  virtual void setValueForKeyPath(const Object& value, Key path);
  // The list behind a key, live. Each edit of it is one change with all its indexes.
  Ref<NSMutableArray> mutableArrayValueForKey(Key key);

  // The observer is not owned. Both may go without a word.
  void addObserverForKeyPathOptionsContext(const Object& observer, Key keyPath, int options,
                                           const void* context = nullptr);
  void removeObserverForKeyPath(const Object& observer, Key keyPath);
  virtual void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object,
                                                           const NSKeyValueChange& change, const void* context);
  // Makes a change that observers of the key are told about before it returns. The outermost change of a key is the one
  // reported. Whoever edits a list tells its indexes, and where that is at hand what goes in.
  void change(Key key, Passing<void()> write);
  void change(Key key, Passing<void()> write, NSKeyValueChange what);

  // The operation of that name; null when it is not answered.
  virtual const Method* operation(Key name) const;

  NSObject(const NSObject&) = delete;
  NSObject& operator=(const NSObject&) = delete;

 protected:
  NSObject() = default;
  virtual ~NSObject() = default;

  // An object that reacts to its own changes needs no registration: while this is switched on, it is told of the keys
  // that it names here, before anybody else, with old and new values and itself as context.
  void setObservesItself(bool on) { setObserved(ByItself, on); }
  virtual bool observesOwnKey(Key) const { return false; }

  // Every generated setter ends here.
  template <int rules, class T, class V>
  void write(T& slot, V value, const char* key);

  // Set by classes whose operations may cost them their last owner: views, controllers. They die when the turn ends.
  bool defersDestruction_ = false;

  // Set by the constructor of a class that is nothing without its init, and taken back there: an init of a subclass
  // that forgets its base's is reported.
  bool awaitsInit_ = false;

 private:
  friend void keep(NSObject*);
  friend void letGo(NSObject*);
  friend NSObject* retainTarget(WeakLink*);
  friend WeakLink* weakLinkTo(NSObject*);
  friend struct Extras;
  friend struct KeyValueObserving;
  friend class Turn;

  void reportMissedInit() const;
  static NSObject* copyOf(NSObject*);
  void tryChange(Key key, Passing<bool()> write, NSKeyValueChange what);  // false: nothing has changed
  void destroyOrDefer();                                                  // the last owner has gone
  void deferDestruction(std::vector<NSObject*>& waiting);
  void destroy();
  void setDyingOnThisThread(bool ends);  // weak references still find it on this thread
  bool retainUnlessDying();

  static constexpr int dying = 1 << 30;
  enum : uint8_t { ByOthers = 1, ByItself = 2 };
  bool isObserved() const { return observed_.load(std::memory_order_relaxed); }
  void setObserved(uint8_t who, bool observes) {
    auto others = uint8_t(observed_.load(std::memory_order_relaxed) & ~who);
    observed_.store(observes ? others | who : others, std::memory_order_relaxed);
  }
  std::atomic<uint8_t> observed_ = 0;
  std::atomic<int> owners_{1};
  std::atomic<struct Extras*> extras_{nullptr};  // what few objects have
};

inline void keep(NSObject* o) {
  if (o) o->owners_.fetch_add(1, std::memory_order_relaxed);
}
inline void letGo(NSObject* o) {
  if (!o) return;
  // Nobody else can reach an object with one owner and no weak references: no need to count down, which costs more.
  bool alone = o->owners_.load(std::memory_order_acquire) == 1 && !o->extras_.load(std::memory_order_acquire);
  if (alone || o->owners_.fetch_sub(1, std::memory_order_acq_rel) == 1) o->destroyOrDefer();
}

bool equal(const Object& a, const Object& b);  // both empty, or equal by value
template <class A, class B>
bool equal(const Ref<A>& a, const Ref<B>& b) {  // the same, without counting both anew to pass them
  return a == b || (a && b && a.root()->isEqual(b));
}

// ---- changes

enum NSKeyValueChangeKind {
  NSKeyValueChangeSetting = 1,
  NSKeyValueChangeInsertion,
  NSKeyValueChangeRemoval,
  NSKeyValueChangeReplacement
};
enum NSKeyValueObservingOptions {
  NSKeyValueObservingOptionNew = 1,
  NSKeyValueObservingOptionOld = 2,
  NSKeyValueObservingOptionWholeKey = 256  // the path is one key, dots and all: of a dictionary with keys from outside
};

// What an observer is told. Changes of a list carry its indexes and lists of objects; no value arrives as NSNull.
// Whoever makes them again in a list of its own ends with the same list, also when observers edit it meanwhile. Only
// what somebody looks at is made.
class NSKeyValueChange {
 public:
  NSKeyValueChange(NSKeyValueChangeKind kind, IndexSet indexes = {}, Object newValue = {}, Object oldValue = {});
  NSKeyValueChange(const NSKeyValueChange& other);  // complete, so that it can be kept
  static NSKeyValueChange insertion(uint64_t index) { return {NSKeyValueChangeInsertion, index}; }  // of one object

  NSKeyValueChangeKind kind() const { return kind_; }
  const IndexSet& indexes() const;
  const Object& newValue() const;
  const Object& oldValue() const { return oldValue_; }
  // Another observer has made the next change already, of which this one hears right after. The value itself is ahead.
  bool isOutdated() const { return isOutdated_; }

 private:
  friend struct KeyValueObserving;
  static constexpr uint64_t noIndex = ~0ull;
  NSKeyValueChange(NSKeyValueChangeKind kind, uint64_t index) : kind_(kind), index_(index) {}

  NSKeyValueChangeKind kind_;
  bool isOutdated_ = false;
  uint64_t index_ = noIndex;
  mutable IndexSet indexes_;
  mutable Object newValue_;
  Object oldValue_;
  mutable const Passing<Object()>* computeNewValue_ = nullptr;  // answers the new value
};

inline void NSObject::change(Key key, Passing<void()> write) {
  if (isObserved())
    change(key, write, NSKeyValueChangeSetting);
  else
    write();
}

// ---- beginning and end

// One turn of the run loop. Lingering objects that lose their last owner meanwhile die at its end.
class Turn {
 public:
  Turn();
  ~Turn();
  static thread_local Turn* current;

 private:
  friend class NSObject;
  std::vector<NSObject*> deferred_;
  Turn* outer_;
};

// Runs when the object goes, while it can still be told by its address. Dropping the result calls it off.
using DestructionCallback = std::shared_ptr<std::function<void(NSObject&)>>;
[[nodiscard]] DestructionCallback whenDestroyed(NSObject& object, std::function<void(NSObject&)> run);
