// The root class of all objects: reference counting, access to properties by name (key-value coding), and notifications
// of their changes (key-value observing).
#pragma once
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "platform/Runtime/FunctionRef.h"
#include "platform/Runtime/Key.h"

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
  using super = NSObject;  // the root class has no superclass
  static Class& theClass();
  virtual Class& isa() const;

  virtual void init() {}
  void checkInit() const {  // logs a class whose `init` doesn't call that of its base class
    if (awaitsInit_) [[unlikely]]
      reportMissedInit();
  }
  virtual void dealloc() {}  // called before the object's members are destroyed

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
  // Returns a mutable view of the list that is stored under the key. Observers are notified of each edit once, with all
  // changed indexes.
  Ref<NSMutableArray> mutableArrayValueForKey(Key key);

  // The observer isn't retained. Both objects can be destroyed without removing the observer first.
  void addObserverForKeyPathOptionsContext(const Object& observer, Key keyPath, int options,
                                           const void* context = nullptr);
  void removeObserverForKeyPath(const Object& observer, Key keyPath);
  virtual void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object,
                                                           const NSKeyValueChange& change, const void* context);
  // Calls `write`, which changes the value of the key, and then notifies the key's observers. If `write` changes the
  // same key again, observers are notified only once. For an edit of a list, `what` has the changed indexes and, if
  // known, the new objects.
  void change(Key key, FunctionRef<void()> write);
  void change(Key key, FunctionRef<void()> write, NSKeyValueChange what);

  // Returns the operation with this name, or null if the object has none.
  virtual const Method* operation(Key name) const;

  NSObject(const NSObject&) = delete;
  NSObject& operator=(const NSObject&) = delete;

 protected:
  NSObject() = default;
  virtual ~NSObject() = default;

  // Lets an object observe its own properties without registering. While this is on, the object is notified of changes
  // of all keys for which `observesOwnKey` returns true. It is notified before all other observers, with the old and
  // new values, and with itself as the context.
  void setObservesItself(bool on) { setObserved(ByItself, on); }
  virtual bool observesOwnKey(Key) const { return false; }

  // Sets a property's value and notifies its observers. All generated setters call this.
  template <int rules, class T, class V>
  void write(T& slot, V value, const char* key);

  // Set by classes such as views and controllers, which may lose their last owner while one of their functions runs.
  // During a pass of the run loop (see `Turn`), such objects are only destroyed at its end.
  bool defersDestruction_ = false;

  // Set by the constructor of a class that needs its `init`, which resets it. If it is still set afterwards, a
  // subclass's `init` has forgotten to call that of its base class, and this is logged.
  bool awaitsInit_ = false;

 private:
  friend void retain(NSObject*);
  friend void release(NSObject*);
  friend NSObject* retainTarget(WeakLink*);
  friend WeakLink* weakLinkTo(NSObject*);
  friend struct Extras;
  friend struct KeyValueObserving;
  friend class Turn;

  void reportMissedInit() const;
  static NSObject* copyOf(NSObject*);
  // Notifies observers only if `write` returns true.
  void tryChange(Key key, FunctionRef<bool()> write, NSKeyValueChange what);
  void destroyOrDefer();  // called when the last owner has released the object
  void deferDestruction(std::vector<NSObject*>& queue);
  void destroy();
  void setBeingDestroyedByThisThread(
      bool isDying);  // while true, `Weak::getUntilDestroyed` finds the object on this thread
  bool retainUnlessDying();

  static constexpr int dying = 1 << 30;
  enum : uint8_t { ByOthers = 1, ByItself = 2 };
  bool isObserved() const { return observed_.load(std::memory_order_relaxed); }
  void setObserved(uint8_t observer, bool observes) {
    auto others = uint8_t(observed_.load(std::memory_order_relaxed) & ~observer);
    observed_.store(observes ? others | observer : others, std::memory_order_relaxed);
  }
  std::atomic<uint8_t> observed_ = 0;
  std::atomic<int> owners_{1};
  std::atomic<struct Extras*> extras_{nullptr};  // created only for objects that need it
};

inline void retain(NSObject* o) {
  if (o) o->owners_.fetch_add(1, std::memory_order_relaxed);
}
inline void release(NSObject* o) {
  if (!o) return;
  // With a single owner and without `extras_` (which any weak reference creates), no other thread can reach the object.
  // So the atomic decrement, which is slow, isn't needed.
  bool alone = o->owners_.load(std::memory_order_acquire) == 1 && !o->extras_.load(std::memory_order_acquire);
  if (alone || o->owners_.fetch_sub(1, std::memory_order_acq_rel) == 1) o->destroyOrDefer();
}

bool equal(const Object& a, const Object& b);  // true if both are null, or if their values are equal
template <class A, class B>
bool equal(const Ref<A>& a, const Ref<B>& b) {  // avoids the cost of converting both references to Object
  return a == b || (a && b && a.root()->isEqual(b));
}

// ---- observing changes

enum NSKeyValueChangeKind {
  NSKeyValueChangeSetting = 1,
  NSKeyValueChangeInsertion,
  NSKeyValueChangeRemoval,
  NSKeyValueChangeReplacement
};
enum NSKeyValueObservingOptions {
  NSKeyValueObservingOptionNew = 1,
  NSKeyValueObservingOptionOld = 2,
  NSKeyValueObservingOptionWholeKey = 256  // the path is one key, which may contain dots
};

// Describes a change to an observer. The change of a list has the changed indexes, and lists of the old and new
// objects. `NSNull` stands for a missing value. An observer that repeats all changes in a copy of the list always ends
// up with the same list, even if other observers edit it meanwhile.
class NSKeyValueChange {
 public:
  NSKeyValueChange(NSKeyValueChangeKind kind, IndexSet indexes = {}, Object newValue = {}, Object oldValue = {});
  NSKeyValueChange(const NSKeyValueChange& other);  // computes all values, so that the copy can be kept
  static NSKeyValueChange insertion(uint64_t index) { return {NSKeyValueChangeInsertion, index}; }

  NSKeyValueChangeKind kind() const { return kind_; }
  const IndexSet& indexes() const;
  const Object& newValue() const;
  const Object& oldValue() const { return oldValue_; }
  // Returns whether an observer that was notified before has already changed the value again. The current observer is
  // notified of that change next.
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
  mutable const FunctionRef<Object()>* computeNewValue_ = nullptr;  // set until the new value is first used
};

inline void NSObject::change(Key key, FunctionRef<void()> write) {
  if (isObserved())
    change(key, write, NSKeyValueChangeSetting);
  else
    write();
}

// ---- destruction

// One pass of the run loop, or one block on a dispatch queue. Objects with `defersDestruction_` that lose their last
// owner meanwhile are destroyed at its end.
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

// Calls `run` when the object is destroyed, while its address still identifies it. Destroying the result cancels the
// call.
using DestructionCallback = std::shared_ptr<std::function<void(NSObject&)>>;
[[nodiscard]] DestructionCallback whenDestroyed(NSObject& object, std::function<void(NSObject&)> run);
