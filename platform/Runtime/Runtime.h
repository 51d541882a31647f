// How a class declares itself, and everything that a declaration needs.
//
//   class QVDMovie : public QWObject {
//     OBJECT(QVDMovie, QWObject)
//     PROPERTY(String, title, setTitle, Copy)
//     void titleChanged();
//     OPERATION("titleChanged", titleChanged)
//   };
//   IMPLEMENT(QVDMovie)  // in the source
#pragma once
#include "platform/Runtime/Operations.h"

template <int>
struct Line {};
constexpr int describedLines = 400;
constexpr int rulesOf(auto... r) { return (0 | ... | int(r)); }

#define OBJECT(Name, Super)                  \
 public:                                     \
  using Self = Name;                         \
  using super = Super;                       \
  using Super::init;                         \
  static constexpr int firstLine = __LINE__; \
  static Class& theClass();                  \
  Class& isa() const override;               \
  template <class>                           \
  static Nothing describe(...) {             \
    return {};                               \
  }

// A stored property: name(), setName(), observable, found by its name.
#define PROPERTY(Type, name, setName, ...)                                                                  \
  virtual Read<Type> name() const { return name##_; }                                                       \
  virtual void setName(Read<Type> value) { write<rulesOf(__VA_ARGS__)>(name##_, std::move(value), #name); } \
  DESCRIBED(Type, name, setName, rulesOf(__VA_ARGS__))                                                      \
 protected:                                                                                                 \
  Type name##_{};                                                                                           \
                                                                                                            \
 public:

// A property whose two functions stand in the source.
#define ACCESSORS(Type, name, setName, ...) \
  virtual Read<Type> name() const;          \
  virtual void setName(Read<Type> value);   \
  DESCRIBED(Type, name, setName, rulesOf(__VA_ARGS__))

// A property that is only read; its function stands in the source.
#define READONLY(Type, name)                                                                                        \
  virtual Read<Type> name() const;                                                                                  \
  DESCRIPTION(Property, (Property{#name, Boxed<Type>::encoding, &Boxed<Type>::type, ReadOnly, &getter<S, &S::name>, \
                                  nullptr, HOOKS(name)}))

// An operation that can also be found and sent by name. Its first parameter is a Class& when it is sent to classes.
#define OPERATION(selector, function)           \
  template <class S>                            \
  static Method describe(Line<__LINE__>) {      \
    return ::operation<&S::function>(selector); \
  }

// A protocol that the class declares to follow.
#define CONFORMS(protocol)                          \
  template <class S>                                \
  static const Protocol* describe(Line<__LINE__>) { \
    return &protocol;                               \
  }

#define DESCRIBED(Type, name, setName, rules)                                                                    \
  DESCRIPTION(Property, (Property{#name, Boxed<Type>::encoding, &Boxed<Type>::type, rules, &getter<S, &S::name>, \
                                  &setter<S, Read<Type>, &S::setName>, HOOKS(name)}))
// The functions behind hookSuffixes, one bit each.
#define HOOKS(name)                                                                                               \
  (                                                                                                               \
      requires { &S::name##Changed; } | requires { &S::name##ExtendedAttributes; } << 1 |                         \
      requires { &S::name##ObjectsAddedAtIndexes; } << 2 | requires { &S::name##ObjectsRemovedAtIndexes; } << 3 | \
      requires { &S::name##ObjectsReplacedByObjectsAtIndexes; } << 4)
#define DESCRIPTION(Kind, record)                                                                     \
  template <class S>                                                                                  \
  static const Kind* describe(Line<__LINE__>) {                                                       \
    static_assert(__LINE__ - S::firstLine < describedLines, "the class is too long to be described"); \
    static constexpr Kind described = record;                                                         \
    return &described;                                                                                \
  }

#define IMPLEMENT(Name)                            \
  Class& Name::isa() const { return theClass(); }  \
  Class& Name::theClass() {                        \
    static Class& c = Class::declare<Name>(#Name); \
    return c;                                      \
  }                                                \
  [[maybe_unused]] static const Class& Name##_known = Name::theClass();

template <class S, auto get>
Object getter(NSObject& o) {
  return box((static_cast<S&>(o).*get)());
}
template <class S, class T, auto set>
bool setter(NSObject& o, const Object& value) {
  T plain{};
  if (!Boxed<T>::unbox(value, plain)) return false;
  (static_cast<S&>(o).*set)(std::move(plain));
  return true;
}

template <int rules, class T, class V>
void NSObject::write(T& slot, V value, const char* key) {
  if constexpr ((rules & Copy) != 0) value = V::adopt(copyOf(value.root()));
  if (!observed_)
    slot = std::move(value);
  else
    change(key, [&] { slot = std::move(value); });
}

template <class T, int... N>
void Class::describe(std::integer_sequence<int, N...>) {
  (add(T::template describe<T>(Line<T::firstLine + N>{})), ...);
}
template <class T>
Class& Class::declare(const char* name) {
  static_assert(std::is_same_v<typename T::Self, T>);
  auto c = new Class;
  if constexpr (!std::is_abstract_v<T>) c->create_ = [] { return static_cast<NSObject*>(new T); };
  c->describe<T>(std::make_integer_sequence<int, describedLines>{});
  c->enter(name, &T::super::theClass());
  c->checkHooks();
  if constexpr (requires { T::template declared<T>(*c); })
    T::template declared<T>(*c);  // a base class that wants to know
  return *c;
}

// Makes an object: constructs it, then calls the init that takes these arguments.
template <class T, class... A>
Ref<T> make(A&&... a) {
  static_assert(std::is_same_v<typename T::Self, T>,
                "OBJECT(...) is missing: the object would pass for its base class");
  auto object = Ref<T>::adopt(new T);
  object->init(std::forward<A>(a)...);
  return object;
}

// A function that travels as an object.
class NSBlock : public NSObject {
  OBJECT(NSBlock, NSObject)
};
template <class F>
class Block : public NSBlock {
 public:
  using Self = Block;
  Object copy() const override { return self(); }
  F function;
};
template <class F>
struct Boxed<std::function<F>> : BoxedPlain {
  static constexpr char encoding[] = "@?";
  static Object box(const std::function<F>& f) {
    if (!f) return {};
    auto b = make<Block<std::function<F>>>();
    b->function = f;
    return b;
  }
  static bool unbox(const Object& o, std::function<F>& result) {
    auto block = dynamic_cast<Block<std::function<F>>*>(o.root());
    if (o && !block) return false;
    result = block ? block->function : nullptr;
    return true;
  }
};
