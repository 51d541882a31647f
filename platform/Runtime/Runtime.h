// Declares classes whose properties and operations can be found by name:
//
//   class QVDMovie : public QWObject {
//     OBJECT(QVDMovie, QWObject)
//     PROPERTY(String, title, setTitle, Copy)
//     void titleChanged();
//     OPERATION("titleChanged", titleChanged)
//   };
//   IMPLEMENT(QVDMovie)  // in the source
//
// The options after the setter's name say how the property is set, and how archives, copies and forms treat it. Class.h
// lists them (PropertyRules). An object can override them while the program runs, with an operation such as
// titleExtendedAttributes:.
//
//   PROPERTY(Ref<UIColor>, colour, setColour, Transient)
//   PROPERTY(Ref<QWImageResource>, poster, setPoster, Creatable, DeepCopy)
//   PROPERTY(Ref<QWArrayCollection>, actors, setActors, Holds<QVDActor>)  // QVDActor may be only forward-declared
#pragma once
#include "platform/Runtime/Operations.h"

namespace runtime {

// Finds the declaration at or above a line of a class. Each declaration adds an overload of `describe` that takes the
// `Line` on which it is written. `Line<n>` derives from `Line<n - 1>`, so a call with `Line<9>` selects the overload of
// line 7 if lines 8 and 9 have none.
template <int n>
struct Line : Line<n - 1> {};
template <>
struct Line<0> {};
constexpr int describedLines = 400;
template <class Record, int n>
struct Described {
  static constexpr int line = n;
  Record record;
};

template <class S>
using Root = std::enable_if_t<(sizeof(S) > 0), NSObject>;
template <class S, class R, class... A>
void ownFunction(R (S::*)(A...));  // never called; fits only a function that S itself declares

// Returns whether a class's function hides the base's function of the same name instead of overriding it. Calls through
// the base class would never reach it.
template <class Own, class Base>
bool hides(Own own, Base base) {
  if constexpr (std::is_convertible_v<Base, Own>)
    return own != Own(base);  // an override compares equal to what it overrides
  else
    return true;
}

constexpr bool areConsistent(int rules) { return !(rules & ReadOnly) && !(rules & Creatable && rules & NotCreatable); }

}  // namespace runtime

#define HERE (__LINE__ - firstLine)
#define DESCRIPTION(Record)                                                                         \
  static_assert(HERE > 0, "OBJECT(...) comes before all other declarations");                       \
  static_assert(HERE <= runtime::describedLines, "the class has more lines than can be described"); \
  template <class S>                                                                                \
  static runtime::Described<Record, HERE> describe(runtime::Line<HERE>)

// Makes the base classes friends. They check at compile time which hooks a subclass has, such as titleChanged, and must
// see private ones, too.
#define OPEN_TO_BASES                       \
  friend ::Class;                           \
  friend super;                             \
  friend super::super;                      \
  friend super::super::super;               \
  friend super::super::super::super;        \
  friend super::super::super::super::super; \
  friend super::super::super::super::super::super;

#define OBJECT(Name, Super)                                                            \
 public:                                                                               \
  using Self = Name;                                                                   \
  using super = Super;                                                                 \
  using super::super; /* compiles only when Super is what the class is derived from */ \
  OPEN_TO_BASES                                                                        \
  using Super::init;                                                                   \
  static constexpr int firstLine = __LINE__;                                           \
  static Class& theClass();                                                            \
  Class& isa() const override;                                                         \
  template <class>                                                                     \
  static Nothing describe(...) {                                                       \
    return {};                                                                         \
  }                                                                                    \
  template <class>                                                                     \
  static Nothing hooks(...) {                                                          \
    return {};                                                                         \
  }

// Declares a stored property with the functions name() and setName(). It can be observed, and found by its name.
#define PROPERTY(Type, name, setName, ...)                                                                         \
  virtual Read<Type> name() const { return name##_; }                                                              \
  virtual void setName(Read<Type> value) { write<rulesOf(__VA_ARGS__) & Copy>(name##_, std::move(value), #name); } \
  DESCRIBED(Type, name, setName, __VA_ARGS__)                                                                      \
 protected:                                                                                                        \
  Type name##_{};                                                                                                  \
                                                                                                                   \
 public:

// Declares a property whose getter and setter are written in the source file.
#define ACCESSORS(Type, name, setName, ...) \
  virtual Read<Type> name() const;          \
  virtual void setName(Read<Type> value);   \
  DESCRIBED(Type, name, setName, __VA_ARGS__)

// Declares a read-only property whose getter is written in the source file.
#define READONLY(Type, name, ...)  \
  virtual Read<Type> name() const; \
  RECORDED(Type, name, nullptr, ReadOnly __VA_OPT__(, ) __VA_ARGS__)

// Makes a member function callable by name. A static function whose first parameter is a Class& becomes an operation of
// the class itself.
#define OPERATION(selector, function)                                                                      \
  DESCRIPTION(Method) {                                                                                    \
    static_assert(                                                                                         \
        requires { ::operation<&S::function>; }, "the class must have exactly one function of this name"); \
    return {::operation<&S::function>(selector)};                                                          \
  }                                                                                                        \
  template <class S>                                                                                       \
  static runtime::Described<HiddenOperation, HERE> hooks(runtime::Line<HERE>) {                            \
    if constexpr (!std::is_same_v<S, Self>) HIDES(function) return {{selector, &theClass()}};              \
    return {};                                                                                             \
  }

#define CONFORMS(protocol) \
  DESCRIPTION(const Protocol*) { return {&protocol}; }

#define DESCRIBED(Type, name, setName, ...)                                                                         \
  static_assert(runtime::areConsistent(rulesOf(__VA_ARGS__)), "the options of the property contradict each other"); \
  RECORDED(Type, name, (&setter<S, Read<Type>, &S::setName>), __VA_ARGS__)
#define RECORDED(Type, name, set, ...)                                                                                \
  DESCRIPTION(const Property*) {                                                                                      \
    static_assert(                                                                                                    \
        !requires { &runtime::Root<S>::name; }, "every object has an operation of this name, which would be hidden"); \
    static_assert(boxable<Type>(), "a property holds a Ref, a Weak, a number, a STRUCTURE or a function");            \
    static constexpr Property described{                                                                              \
        #name, Boxed<Type>::encoding,  &Boxed<Type>::type, rulesOf(__VA_ARGS__), &getter<S, &S::name>,                \
        set,   contentsOf(__VA_ARGS__)};                                                                              \
    return {&described};                                                                                              \
  }                                                                                                                   \
  template <class S>                                                                                                  \
  static runtime::Described<PropertyHooks, HERE> hooks(runtime::Line<HERE>) {                                         \
    PropertyHooks found{#name, OWN(name##Changed) | OWN(name##ExtendedAttributes) << 1 |                              \
                                   OWN(name##ObjectsAddedAtIndexes) << 2 | OWN(name##ObjectsRemovedAtIndexes) << 3 |  \
                                   OWN(name##ObjectsReplacedByObjectsAtIndexes) << 4};                                \
    if constexpr (std::is_same_v<S, Self>) HIDES(name) found.hidesOperation = true;                                   \
    return {found};                                                                                                   \
  }
#define OWN(function) \
  requires { runtime::ownFunction<S>(&S::function); }
// `HIDES(function) statement` runs the statement if the class has a function that hides its base's function of that
// name instead of overriding it. An overloaded function is ignored.
#define HIDES(function)                                                          \
  if constexpr (requires { runtime::hides(&S::function, &S::super::function); }) \
    if (runtime::hides(&S::function, &S::super::function))

// Allows other files to replace the body of an operation (see Exchange.h). Written after the class:
// EXCHANGEABLE(&UILabel::setText)
template <auto operation>
inline constexpr bool canBeExchanged = false;
#define EXCHANGEABLE(operation) \
  template <>                   \
  inline constexpr bool canBeExchanged<operation> = true;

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
  if constexpr ((rules & Copy) != 0) {
    static_assert(
        std::is_same_v<T, V> && requires { value.root(); }, "only an object that a Ref owns can be copied");
    value = V::adopt(copyOf(value.root()));
  }
  if (!isObserved())
    slot = std::move(value);
  else
    change(key, [&] { slot = std::move(value); });
}

// `addDeclarations` and `checkHooks` process the declarations of a class from its first line to the given one.
template <class T, int line>
void Class::addDeclarations() {
  auto last = T::template describe<T>(runtime::Line<line>());
  if constexpr (!std::is_same_v<decltype(last), Nothing>) {
    if constexpr (last.line > 0) addDeclarations<T, last.line - 1>();
    addDeclaration(last.record);
  }
}
template <class T, class Declaring, int line>
void Class::checkHooks() {
  auto last = Declaring::template hooks<T>(runtime::Line<line>());
  if constexpr (!std::is_same_v<decltype(last), Nothing>) {
    if constexpr (last.line > 0) checkHooks<T, Declaring, last.line - 1>();
    checkDeclaration(last.record);
  }
}
template <class T, class Declaring>
void Class::checkHooks() {
  checkHooks<T, Declaring, runtime::describedLines>();
  if constexpr (!std::is_same_v<typename Declaring::super, NSObject>) checkHooks<T, typename Declaring::super>();
}
template <class T>
Class& Class::declare(const char* name) {
  static_assert(std::is_same_v<typename T::Self, T>, "OBJECT(...) gives the class another name than IMPLEMENT(...)");
  auto c = new Class;
  if constexpr (!std::is_abstract_v<T>) c->create_ = [] { return static_cast<NSObject*>(new T); };
  c->addDeclarations<T, runtime::describedLines>();
  c->registerClass(name, &T::super::theClass());
  c->checkHooks<T, T>();
  // Lets a base class learn of its subclasses as they are declared.
  if constexpr (requires { T::template declared<T>(*c); }) T::template declared<T>(*c);
  return *c;
}

// Creates an object: make<NSIndexSet>(3) constructs an NSIndexSet and calls its init(3).
template <class T, class... A>
Ref<T> make(A&&... a) {
  static_assert(std::is_same_v<typename T::Self, T>,
                "OBJECT(...) is missing: the object would seem to be of its base class");
  auto object = Ref<T>::adopt(new T);
  object->init(std::forward<A>(a)...);
  object->checkInit();
  return object;
}

// A function wrapped in an object, so that it can be a property's value or an argument of an operation that is called
// by name.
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
