// Converts values to objects (boxing) and back. Key-value coding and operations that are called by name pass all values
// as objects.
#pragma once
#include "platform/Runtime/Class.h"

Object boxInteger(int64_t value, const char* encoding);
Object boxDouble(double value, const char* encoding);
Object boxBytes(const void* bytes, size_t size, const char* encoding);
bool unboxInteger(const Object& value, int64_t& result);
bool unboxDouble(const Object& value, double& result);
bool unboxBytes(const Object& value, void* bytes, size_t size, const char* encoding);

template <class T>
constexpr char scalarEncoding() {
  if (std::is_same_v<T, bool>) return 'B';
  if (std::is_floating_point_v<T>) return sizeof(T) == 4 ? 'f' : 'd';
  constexpr char with[] = "csiq", without[] = "CSIQ";
  constexpr int width = sizeof(T) == 1 ? 0 : sizeof(T) == 2 ? 1 : sizeof(T) == 4 ? 2 : 3;
  return std::is_signed_v<T> ? with[width] : without[width];
}

// Each specialization has `encoding`, `type()`, `box(value)` and `unbox(object, result)`.
template <class T>
struct Boxed;

struct BoxedPlain {
  static Class* type() { return nullptr; }
};

template <class T>
requires std::is_arithmetic_v<T>
struct Boxed<T> : BoxedPlain {
  static constexpr char encoding[] = {scalarEncoding<T>(), 0};
  static Object box(T v) {
    if constexpr (std::is_floating_point_v<T>)
      return boxDouble(v, encoding);
    else
      return boxInteger(int64_t(v), encoding);
  }
  static bool unbox(const Object& o, T& result) {
    // A bool is read like a real number, so that 0.5 becomes true.
    constexpr bool real = std::is_floating_point_v<T> || std::is_same_v<T, bool>;
    std::conditional_t<real, double, int64_t> wide{};
    if constexpr (real) {
      if (!unboxDouble(o, wide)) return false;
    } else if (!unboxInteger(o, wide)) {
      return false;
    }
    result = T(wide);
    return true;
  }
};

template <class T>
requires std::is_enum_v<T>
struct Boxed<T> : Boxed<std::underlying_type_t<T>> {
  using Plain = std::underlying_type_t<T>;
  static Object box(T v) { return Boxed<Plain>::box(Plain(v)); }
  static bool unbox(const Object& o, T& result) {
    Plain p{};
    if (!Boxed<Plain>::unbox(o, p)) return false;
    result = T(p);
    return true;
  }
};

template <class T>
struct Boxed<Ref<T>> {
  static constexpr char encoding[] = "@";
  static Class* type() {
    if constexpr (std::is_same_v<T, NSObject>) return nullptr;  // any object fits
    static std::atomic<Class*> known;                           // stays null if T is an interface
    if (auto c = known.load(std::memory_order_relaxed)) return c;
    auto c = Class::named(nameOf<T>());
    known = c;
    return c;
  }
  static Object box(const Ref<T>& v) { return Object::known(v.root()); }
  static bool unbox(const Object& o, Ref<T>& result) {
    if (o && !fits(o.root())) return false;
    result = Ref<T>::known(o.root());
    return true;
  }

 private:
  static bool fits(NSObject* o) {
    if (auto c = type()) return o->isa().isKindOf(*c);
    if constexpr (requires { sizeof(T); })
      return dynamic_cast<T*>(o);  // T is an interface
    else
      return false;
  }
};
template <class T>
struct Boxed<Weak<T>> : Boxed<Ref<T>> {
  static constexpr char encoding[] = "@W";
};
template <>
struct Boxed<Class*> : BoxedPlain {
  static constexpr char encoding[] = "#";
  static Object box(Class* c) { return c; }
  static bool unbox(const Object& o, Class*& result) {
    result = dynamic_cast<Class*>(o.root());
    return result || !o;
  }
};

// The name of an operation. Equal names always have the same address, so selectors are compared by it.
class Selector {
 public:
  Selector() = default;
  Selector(const char* name) : Selector(Key(name)) {}
  Selector(Key name);
  const char* name() const { return name_; }
  explicit operator bool() const { return name_; }
  operator Key() const { return name_; }
  friend bool operator==(Selector, Selector) = default;

 private:
  const char* name_ = nullptr;
};

// Boxes a pointer to something other than an object, as a value that contains the address.
template <class T>
struct BoxedPointer : BoxedPlain {
  static Object box(T v) { return boxBytes(&v, sizeof v, "^v"); }
  static bool unbox(const Object& o, T& result) {
    result = {};
    return !o || unboxBytes(o, &result, sizeof result, "^v");
  }
};
template <>
struct Boxed<Selector> : BoxedPointer<Selector> {
  static constexpr char encoding[] = ":";
};
template <class T>
struct Boxed<Ref<T>*> : BoxedPointer<Ref<T>*> {  // an output parameter, for example for an error
  static constexpr char encoding[] = "^@";
};
template <>
struct Boxed<void*> : BoxedPointer<void*> {
  static constexpr char encoding[] = "^v";
};
template <>
struct Boxed<const char*> : BoxedPointer<const char*> {
  static constexpr char encoding[] = "*";
};

#define STRUCTURE(Name, text)                                                                     \
  template <>                                                                                     \
  struct Boxed<Name> : BoxedPlain {                                                               \
    static constexpr char encoding[] = text;                                                      \
    static Object box(const Name& v) { return boxBytes(&v, sizeof v, encoding); }                 \
    static bool unbox(const Object& o, Name& v) { return unboxBytes(o, &v, sizeof v, encoding); } \
  };

template <class T>
Object box(const T& value) {
  return Boxed<T>::box(value);
}
template <class T>
Object box(Ref<T>&& value) {
  return Object::adopt(value.releaseOwnership());
}
inline Object box(const char* text) { return Object(text); }
inline Object box(const std::string& text) { return Object(text); }
inline Object box(std::nullptr_t) { return {}; }
template <class T>
requires std::is_base_of_v<NSObject, T> Object box(T* object) { return Object(object); }

// Returns the value in an object, or a default value if the object contains another type.
template <class T>
T unboxed(const Object& object) {
  T value{};
  return Boxed<T>::unbox(object, value) ? value : T{};
}

// The type with which a property is read and written. For a weak property, this is an owning reference.
template <class T>
struct Reading {
  using Type = T;
};
template <class T>
struct Reading<Weak<T>> {
  using Type = Ref<T>;
};
template <class T>
using Read = typename Reading<T>::Type;

// Part of a property's declaration: `Holds<QVDActor>` says that the list or collection contains objects of this class.
struct ContentClass {
  Class* (*type)();
};
template <class T>
inline constexpr ContentClass Holds{&Boxed<Ref<T>>::type};

constexpr int rulesOf(auto... marks) {
  static_assert(!(std::is_same_v<decltype(marks), bool> || ...), "a property is described by PropertyRules and Holds");
  int rules = 0;
  (
      [&] {
        if constexpr (!std::is_same_v<decltype(marks), ContentClass>) rules |= marks;
      }(),
      ...);
  return rules;
}
constexpr auto contentsOf(auto... marks) {
  Class* (*type)() = nullptr;
  (
      [&] {
        if constexpr (std::is_same_v<decltype(marks), ContentClass>) type = marks.type;
      }(),
      ...);
  return type;
}
