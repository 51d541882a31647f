// Classes: their names, their order of inheritance, and the properties and operations that are found by name.
#pragma once
#include <deque>
#include <initializer_list>
#include <span>
#include <typeinfo>

#include "platform/Runtime/NSObject.h"

// What a declaration says of a property besides its type: any number of these, and Holds<SomeClass>.
enum PropertyRules {
  Retain = 0,
  Copy = 1 << 0,           // it keeps a copy of what it is given
  ReadOnly = 1 << 1,       // stated by READONLY
  Transient = 1 << 2,      // it is neither archived nor stored
  Creatable = 1 << 3,      // each record starts with an instance of its class, as it does for collections anyway
  NotCreatable = 1 << 4,   // a collection that somebody else makes
  DeepCopy = 1 << 5,       // a copy of the record gets a copy of the value, not the same one
  NotCopiable = 1 << 6,    // a copy of the record goes without it
  NotComparable = 1 << 7,  // records that differ in it are equal
  NotHashable = 1 << 8,
  NotEditable = 1 << 9,  // forms leave it out
  MultiLine = 1 << 10    // forms edit its text over several lines
};

struct Property {
  const char* name;
  const char* encoding;
  Class* (*type)();  // answers null for what is not an object
  int rules;
  Object (*get)(NSObject&);
  bool (*set)(NSObject&, const Object&);  // false: the value does not fit; null: read-only
  Class* (*contents)() = nullptr;         // answers the class of what a list or a collection holds

  std::string attributes() const;  // T@"NSString",C,N,V_title
};

// What a class may do for one of its properties, by an operation named after both: titleChanged.
enum class PropertyHook { Changed, ExtendedAttributes, ObjectsAdded, ObjectsRemoved, ObjectsReplaced };
std::string operationFor(std::string_view property, PropertyHook hook);

struct PropertyHooks {
  const char* property;
  int functions;                // which hooks a class has functions for, one bit each
  bool hidesOperation = false;  // its getter stands in the way of a base's function
};

// An operation of a base whose function another one of the class hides, if one does.
struct HiddenOperation {
  const char* selector = nullptr;
  const Class* declaring = nullptr;
};

struct Method {
  using Erased = void (*)();
  using Sender = Object (*)(const Method&, NSObject&, std::span<const Object>);

  std::string_view name;
  bool isClassOperation;  // sent to classes
  int arguments;
  Erased call;               // the typed function, called through Open
  const char* signature;     // its address tells two signatures apart
  Sender send;               // with everything as objects; null where a type has no such form
  bool returnsValue = true;  // whether the result is more than nothing
  const void* context = nullptr;
  bool isCalledByNameOnly = false;  // nobody can call it in another way
};

// A named set of operations and properties that classes declare to offer.
struct Protocol {
  const char* name;
  std::initializer_list<const char*> properties;
};

struct Nothing {};

class Class : public NSObject {
 public:
  static Class& theClass();
  Class& isa() const override;

  static Class* named(Key name);  // null when there is none
  static std::vector<Class*> all();

  const std::string& name() const { return name_; }
  Class* superclass() const { return super_; }
  bool isKindOf(const Class& other) const {
    return depth_ >= other.depth_ && ancestors_[size_t(other.depth_)] == &other;
  }
  bool conformsTo(const Protocol& protocol) const;
  Object create() const;  // made with the plain init; empty for a class that can't have objects
  Object allocate() const { return create_ ? Object::adopt(create_()) : Object(); }  // the same without any init

  // In order of declaration; what superclasses declare is not among them.
  const std::vector<const Property*>& ownProperties() const { return properties_; }
  const std::deque<Method>& ownMethods() const { return methods_; }

  const Property* property(Key name) const;
  const Method* instanceOperation(Key name) const;
  const Method* operation(Key name) const override;  // one that is sent to the class itself

  String description() const override;
  Object copy() const override { return self(); }

  // What another file adds. Returns true, so that it can stand in a static constant.
  struct Addition {
    Addition(Method m) : method(m) {}
    Addition(const Property* p) : property(p) {}
    Method method{};
    const Property* property = nullptr;
  };
  bool extend(std::initializer_list<Addition> additions);
  static size_t extensionCount();  // how many there have been so far, of any class

  // What depends only on the class is worked out once and stays as long as the program:
  // c.finding<Plan>(what Plan's constructor takes)
  template <class T, class... A>
  const T& cached(A&&... from) const {
    for (auto f = cache_.load(std::memory_order_acquire); f; f = f->next)
      if (f->kind == &Found<T>::tag) return static_cast<const Found<T>*>(f)->what;
    auto fresh = std::make_unique<Found<T>>(std::forward<A>(from)...);
    return static_cast<const Found<T>&>(enter(std::move(fresh))).what;
  }

  template <class T>
  static Class& declare(const char* name);

 private:
  friend class NSObject;
  Class();
  template <class T, int line>
  void describe();
  void add(const Property* p);
  void add(const Method& m);
  void add(const Protocol* p);
  void enter(const char* name, Class* super);
  // Reports a hook without its OPERATION line, which would never be called.
  template <class T, class Declaring>
  void checkHooks();
  template <class T, class Declaring, int line>
  void checkHooks();
  void check(PropertyHooks hooks) const;
  void check(HiddenOperation operation) const;
  const struct ClassTable& lookupTable() const;

  struct CacheEntry {
    explicit Finding(const void* kind) : kind(kind) {}
    virtual ~Finding() = default;
    const void* kind;
    const CacheEntry* next = nullptr;
  };
  template <class T>
  struct Found : CacheEntry {
    template <class... A>
    explicit Found(A&&... from) : CacheEntry(&tag), what(std::forward<A>(from)...) {}
    static inline char tag = 0;
    const T what;
  };
  const CacheEntry& enter(std::unique_ptr<CacheEntry> fresh) const;

  std::string name_;
  Class* super_ = nullptr;
  int depth_ = 0;
  std::vector<const Class*> ancestors_;  // from the root to this class
  NSObject* (*create_)() = nullptr;
  std::vector<const Property*> properties_;
  std::deque<Method> methods_;  // a later one of the same name holds
  std::vector<const Protocol*> protocols_;
  mutable std::atomic<const struct ClassTable*> lookupTable_{nullptr};
  mutable std::atomic<const CacheEntry*> cache_{nullptr};
};

template <class T>
bool is(const Object& object) {
  static_assert(std::is_same_v<typename T::Self, T>, "OBJECT(...) is missing: any object of the base class would do");
  if (!object) return false;
  // Mostly it is just that, which can be told without a call.
  return &typeid(*object.root()) == &typeid(T) || object->isa().isKindOf(T::theClass());
}
// The object as one of that class or interface; empty when it is something else.
template <class T>
Ref<T> as(const Object& object) {
  if constexpr (IS_OBJECT(T))
    return is<T>(object) ? Ref<T>::known(object.root()) : Ref<T>();
  else
    return dynamic_cast<T*>(object.root()) ? Ref<T>::known(object.root()) : Ref<T>();
}
