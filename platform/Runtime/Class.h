// Information about classes while the program runs: their names and superclasses, and the properties and operations
// that can be found by name.
#pragma once
#include <deque>
#include <initializer_list>
#include <span>
#include <typeinfo>

#include "platform/Runtime/NSObject.h"

// Options of a PROPERTY declaration. Several can be combined, also with `Holds<SomeClass>`.
enum PropertyRules {
  Retain = 0,
  Copy = 1 << 0,           // the setter stores a copy of the value
  ReadOnly = 1 << 1,       // set by the macro READONLY
  Transient = 1 << 2,      // the value is neither archived nor stored
  Creatable = 1 << 3,      // new records start with an instance of the property's class; the default for collections
  NotCreatable = 1 << 4,   // for a collection that is assigned later, so that new records start without one
  DeepCopy = 1 << 5,       // a copy of the record gets a copy of the value; otherwise both share it
  NotCopiable = 1 << 6,    // a copy of the record doesn't get the value
  NotComparable = 1 << 7,  // two records can be equal although this value differs
  NotHashable = 1 << 8,
  NotEditable = 1 << 9,  // forms don't show the property
  MultiLine = 1 << 10    // forms edit the text in several lines
};

struct Property {
  const char* name;
  const char* encoding;
  Class* (*type)();  // returns the class of the value; null if that isn't an object or its class is unknown
  int rules;
  Object (*get)(NSObject&);
  bool (*set)(NSObject&, const Object&);  // returns false if the value has the wrong type; null if read-only
  Class* (*contents)() = nullptr;         // returns the class of the elements, if the declaration names one with Holds

  std::string attributes() const;  // for example T@"NSString",C,N,V_title
};

// The hooks that a class can implement for a property. Each is an operation named after the property: the hook
// `Changed` of `title` is titleChanged.
enum class PropertyHook { Changed, ExtendedAttributes, ObjectsAdded, ObjectsRemoved, ObjectsReplaced };
std::string operationFor(std::string_view property, PropertyHook hook);

struct PropertyHooks {
  const char* property;
  int functions;                // one bit for each PropertyHook that the class has a function for
  bool hidesOperation = false;  // the getter hides a function of the base class instead of overriding it
};

// An operation of the class `declaring` that a function of a subclass hides instead of overriding it. `selector` is
// null if there is none.
struct HiddenOperation {
  const char* selector = nullptr;
  const Class* declaring = nullptr;
};

struct Method {
  using Erased = void (*)();
  using Sender = Object (*)(const Method&, NSObject&, std::span<const Object>);

  std::string_view name;
  bool isClassOperation;
  int arguments;
  Erased call;            // the C++ function without its type; `Open` casts it back before calling it
  const char* signature;  // identifies the types of the function by its address
  Sender send;            // calls the function with boxed arguments; null if one of its types can't be boxed
  bool returnsValue = true;
  const void* context = nullptr;
  bool isCalledByNameOnly = false;  // so replacing the entry of this name affects all calls
};

// A protocol that classes declare with CONFORMS, and the names of its properties.
struct Protocol {
  const char* name;
  std::initializer_list<const char*> properties;
};

struct Nothing {};

class Class : public NSObject {
 public:
  static Class& theClass();
  Class& isa() const override;

  static Class* named(Key name);  // null if there is no such class
  static std::vector<Class*> all();

  const std::string& name() const { return name_; }
  Class* superclass() const { return super_; }
  bool isKindOf(const Class& other) const {
    return depth_ >= other.depth_ && ancestors_[size_t(other.depth_)] == &other;
  }
  bool conformsTo(const Protocol& protocol) const;
  Object create() const;  // calls `init` without arguments; returns null for an abstract class
  Object allocate() const { return create_ ? Object::adopt(create_()) : Object(); }  // doesn't call `init`

  // In the order of declaration, without those of superclasses.
  const std::vector<const Property*>& ownProperties() const { return properties_; }
  const std::deque<Method>& ownMethods() const { return methods_; }

  const Property* property(Key name) const;
  const Method* instanceOperation(Key name) const;
  const Method* operation(Key name) const override;  // returns an operation of the class itself, not one of its objects

  String description() const override;
  Object copy() const override { return self(); }

  // A property or operation that another file adds to the class. `extend` returns true, so that it can initialize a
  // static constant.
  struct Addition {
    Addition(Method m) : method(m) {}
    Addition(const Property* p) : property(p) {}
    Method method{};
    const Property* property = nullptr;
  };
  bool extend(std::initializer_list<Addition> additions);
  static size_t extensionCount();  // counts the calls of `extend` for all classes, so that caches can notice new ones

  // Returns a value that depends only on the class. The first call constructs it from the arguments; later calls return
  // the same one: c.cached<Plan>(argumentsOfPlan)
  template <class T, class... A>
  const T& cached(A&&... arguments) const {
    for (auto e = cache_.load(std::memory_order_acquire); e; e = e->next)
      if (e->kind == &CacheEntryOf<T>::tag) return static_cast<const CacheEntryOf<T>*>(e)->value;
    auto entry = std::make_unique<CacheEntryOf<T>>(std::forward<A>(arguments)...);
    return static_cast<const CacheEntryOf<T>&>(addToCache(std::move(entry))).value;
  }

  template <class T>
  static Class& declare(const char* name);

 private:
  friend class NSObject;
  Class();
  template <class T, int line>
  void addDeclarations();
  void addDeclaration(const Property* p);
  void addDeclaration(const Method& m);
  void addDeclaration(const Protocol* p);
  void registerClass(const char* name, Class* super);
  // Logs hooks such as titleChanged that have no OPERATION line, and functions that only hide an inherited operation.
  template <class T, class Declaring>
  void checkHooks();
  template <class T, class Declaring, int line>
  void checkHooks();
  void checkDeclaration(PropertyHooks hooks) const;
  void checkDeclaration(HiddenOperation operation) const;
  const struct ClassTable& lookupTable() const;

  struct CacheEntry {
    explicit CacheEntry(const void* kind) : kind(kind) {}
    virtual ~CacheEntry() = default;
    const void* kind;
    const CacheEntry* next = nullptr;
  };
  template <class T>
  struct CacheEntryOf : CacheEntry {
    template <class... A>
    explicit CacheEntryOf(A&&... arguments) : CacheEntry(&tag), value(std::forward<A>(arguments)...) {}
    static inline char tag = 0;
    const T value;
  };
  const CacheEntry& addToCache(std::unique_ptr<CacheEntry> entry) const;

  std::string name_;
  Class* super_ = nullptr;
  int depth_ = 0;
  std::vector<const Class*> ancestors_;  // from the root class to this one
  NSObject* (*create_)() = nullptr;
  std::vector<const Property*> properties_;
  std::deque<Method> methods_;  // if two have the same name, the later one is used
  std::vector<const Protocol*> protocols_;
  mutable std::atomic<const struct ClassTable*> lookupTable_{nullptr};
  mutable std::atomic<const CacheEntry*> cache_{nullptr};
};

template <class T>
bool is(const Object& object) {
  static_assert(std::is_same_v<typename T::Self, T>,
                "OBJECT(...) is missing: any object of the base class would be accepted");
  if (!object) return false;
  // Most objects are of exactly this class, which can be checked without a function call.
  return &typeid(*object.root()) == &typeid(T) || object->isa().isKindOf(T::theClass());
}
// Returns the object as a T, or null if it is something else. T can be a class or an interface.
template <class T>
Ref<T> as(const Object& object) {
  if constexpr (IS_OBJECT(T))
    return is<T>(object) ? Ref<T>::known(object.root()) : Ref<T>();
  else
    return dynamic_cast<T*>(object.root()) ? Ref<T>::known(object.root()) : Ref<T>();
}
