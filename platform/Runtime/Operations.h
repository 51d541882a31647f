// Operations that are called by name, operations that any class can implement, and values that other files attach to
// objects.
#pragma once
#include "platform/Runtime/Boxing.h"
#include "platform/Runtime/NSException.h"

// The type with which an argument is passed on: numbers and pointers by value, everything else by reference. So
// functions with the parameters `String` and `const String&` have the same signature.
template <class A>
struct Passed {
  using Type = std::conditional_t<std::is_scalar_v<A>, A, const A&>;
};
template <class A>
struct Passed<const A> : Passed<A> {};
template <class A>
struct Passed<const A&> : Passed<A> {};
template <class A>
struct Passed<A&> {
  using Type = A&;
};
template <class A>
using Pass = typename Passed<A>::Type;

template <class P>
struct Argument {  // a boxed argument, converted to the parameter's type for one call
  std::decay_t<P> value{};
  explicit Argument(const Object& o) { Boxed<std::decay_t<P>>::unbox(o, value); }
  operator P() { return value; }
};
template <class T>
requires(!std::is_const_v<T>) struct Argument<T&> {
  Object value;
  explicit Argument(const Object& o) : value(o) {
    if (!dynamic_cast<T*>(o.root()))
      throw NSException(NSInvalidArgumentException, "an argument is missing or has the wrong class");
  }
  operator T&() { return dynamic_cast<T&>(*value); }
};

// Returns whether values of type T can be converted to objects and back. An operation with other types can be called
// through `Open`, but not with `send`.
template <class T>
constexpr bool boxable() {
  return std::is_void_v<T> || requires { Boxed<std::decay_t<T>>::encoding; }
  || requires(std::decay_t<T> * o) {
    [](NSObject*) {}(o);
  };
}

template <class R, class... P>
struct Signature {
  using Function = R (*)(const Method&, NSObject&, P...);
  static inline char tag = 0;

  template <size_t... I>
  static Object sendAt(const Method& m, NSObject& self, std::span<const Object> arguments, std::index_sequence<I...>) {
    [[maybe_unused]] auto argumentAt = [&](size_t i) { return i < arguments.size() ? arguments[i] : Object(); };
    auto typed = reinterpret_cast<Function>(m.call);
    if constexpr (std::is_void_v<R>) {
      typed(m, self, Argument<P>(argumentAt(I))...);
      return {};
    } else {
      return box(typed(m, self, Argument<P>(argumentAt(I))...));
    }
  }
  static Object send(const Method& m, NSObject& self, std::span<const Object> arguments) {
    return sendAt(m, self, arguments, std::index_sequence_for<P...>{});
  }
  static Method method(const char* name, bool isClassOperation, Function call) {
    Method m{name, isClassOperation, sizeof...(P),      reinterpret_cast<Method::Erased>(call),
             &tag, nullptr,          !std::is_void_v<R>};
    if constexpr ((boxable<R>() && ... && boxable<P>())) m.send = &send;
    return m;
  }
};

// The name of an operation. It must have a colon for each argument of the function, otherwise it doesn't compile:
// "setTitle:" has one.
template <int arguments>
struct Spelling {
  consteval Spelling(const char* t) : text(t) {
    int colons = 0;
    for (; *t; ++t) colons += *t == ':';
    if (colons != arguments) throw "the name needs one colon for each argument of the function";
  }
  const char* text;
};

template <auto F>
struct Bind;
template <class C, class R, class... A>
struct BindMember {
  static constexpr int arguments = sizeof...(A);
  using Types = Signature<R, Pass<A>...>;
};
template <class C, class R, class... A, R (C::*F)(A...)>
struct Bind<F> : BindMember<C, R, A...> {
  static R call(const Method&, NSObject& o, Pass<A>... a) { return (static_cast<C&>(o).*F)(a...); }
  static Method method(const char* name) { return Signature<R, Pass<A>...>::method(name, false, call); }
};
template <class C, class R, class... A, R (C::*F)(A...) const>
struct Bind<F> : BindMember<C, R, A...> {
  static R call(const Method&, NSObject& o, Pass<A>... a) { return (static_cast<C&>(o).*F)(a...); }
  static Method method(const char* name) { return Signature<R, Pass<A>...>::method(name, false, call); }
};
template <class C, class R, class... A, R (*F)(C&, A...)>
struct Bind<F> : BindMember<C, R, A...> {
  static R call(const Method&, NSObject& o, Pass<A>... a) { return F(static_cast<C&>(o), a...); }
  static Method method(const char* name) {
    auto m = Signature<R, Pass<A>...>::method(name, std::is_same_v<C, Class>, call);
    m.isCalledByNameOnly = true;
    return m;
  }
};

// Returns an operation that calls the function F, for Class::extend.
template <auto F>
Method operation(Spelling<Bind<F>::arguments> name) {
  return Bind<F>::method(name.text);
}

// `classOperation` returns an operation of the class itself, for Class::extend. It calls a function that doesn't need
// the class as an argument.
template <auto F>
struct WithoutReceiver;
template <class R, class... A, R (*F)(A...)>
struct WithoutReceiver<F> {
  static R call(Class&, A... a) { return F(a...); }
};
template <auto F>
Method classOperation(Spelling<Bind<&WithoutReceiver<F>::call>::arguments> name) {
  return operation<&WithoutReceiver<F>::call>(name);
}

inline bool hasOperation(const NSObject& target, Key name) { return target.operation(name); }
// Calls an operation by its name. Returns null if the object has no such operation. Missing arguments are null, and
// additional ones are ignored.
Object send(NSObject& target, Key name, std::span<const Object> arguments);
inline Object send(NSObject& target, Key name, std::initializer_list<Object> arguments = {}) {
  return send(target, name, std::span(arguments.begin(), arguments.size()));
}

// An operation that any class can implement, also in another file. Its name and types are declared once, for all
// classes.
template <class>
class Open;
template <class R, class T, class... A>
class Open<R(T&, A...)> {
 public:
  constexpr explicit Open(Spelling<sizeof...(A)> name) : name_(name.text) {}
  template <class S>
  requires std::is_same_v<S, Selector>
  explicit Open(S name) : name_(name.name()) {}  // for names that are only known at run time

  R operator()(T& object, A... a) const { return call(object.operation(name_), object, a...); }
  bool isImplementedBy(const T& object) const { return object.operation(name_); }
  // Calls the operation if the object has it. Otherwise returns a default value.
  R callIfImplemented(T& object, A... a) const {
    auto m = object.operation(name_);
    return m ? call(m, object, a...) : R();
  }
  // Calls the superclass's implementation. C is the class whose own implementation makes this call.
  template <class C>
  R callSuper(T& object, A... a) const {
    auto super = C::theClass().superclass();
    return call(std::is_same_v<T, Class> ? super->operation(name_) : super->instanceOperation(name_), object, a...);
  }
  template <auto F>
  Method implementedBy() const {  // returns an implementation that calls the function F, for Class::extend
    return Bind<F>::method(name_.data());
  }

 private:
  R call(const Method* m, T& object, A... a) const {
    using Types = Signature<R, Pass<A>...>;
    if (m && m->signature == &Types::tag) return reinterpret_cast<typename Types::Function>(m->call)(*m, object, a...);
    if constexpr (sizeof...(A) == 0 && boxable<R>() && !std::is_void_v<R> && !std::is_reference_v<R>)
      if (m && !m->signature) return unboxed<R>(m->send(*m, object, {}));  // the getter of a property
    throw NSException(
        NSInvalidArgumentException,
        object.isa().name() + (m ? " has other argument types for " : " doesn't implement ") + std::string(name_));
  }
  std::string_view name_;
};

// Values that other files attach to an object. The key is an address that is unique to each kind of value. These
// functions can be called on any thread.
struct Attachment {
  virtual ~Attachment() = default;
};
std::shared_ptr<Attachment> attachment(const NSObject& object, const void* key);
void attach(NSObject& object, const void* key, std::shared_ptr<Attachment> value);
// Returns the value that is attached already. If there is none, attaches `initial` and returns it.
std::shared_ptr<Attachment> attachIfAbsent(NSObject& object, const void* key, std::shared_ptr<Attachment> initial);

// A property that an extension adds to existing objects. Its value is attached to the object, with the address of this
// declaration as the key. `name` is the name that observers use.
template <class T, int rules = Retain>
class Attached {
 public:
  using Type = T;
  constexpr explicit Attached(const char* name) : name_(name) {}

  Read<T> operator()(const NSObject& o) const {
    auto stored = attachment(o, this);
    return stored ? Read<T>(static_cast<StoredValue&>(*stored).value) : Read<T>();
  }
  void set(NSObject& o, Read<T> value) const {
    if constexpr ((rules & Copy) != 0)
      if (value) value = Read<T>::adopt(value->copy().releaseOwnership());
    o.change(name_, [&] {
      auto stored = std::make_shared<StoredValue>();
      stored->value = std::move(value);
      attach(o, this, std::move(stored));
    });
  }
  const char* name() const { return name_; }

 private:
  struct StoredValue : Attachment {
    T value{};
  };
  const char* name_;
};

// Makes an attached value a property that can be found by its name, for Class::extend.
template <const auto& attached, auto... marks>
const Property* property() {
  using T = typename std::remove_cvref_t<decltype(attached)>::Type;
  static const Property described{attached.name(),
                                  Boxed<T>::encoding,
                                  &Boxed<T>::type,
                                  rulesOf(marks...),
                                  [](NSObject& o) { return box(attached(o)); },
                                  [](NSObject& o, const Object& v) {
                                    Read<T> value{};
                                    if (!Boxed<Read<T>>::unbox(v, value)) return false;
                                    attached.set(o, std::move(value));
                                    return true;
                                  },
                                  contentsOf(marks...)};
  return &described;
}
