// Operations that are found by name, open ones, and the state that extensions keep on objects.
#pragma once
#include "platform/Runtime/Boxing.h"
#include "platform/Runtime/NSException.h"

// Small values travel as they are, everything else by reference, however the function spells its parameter.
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
struct Argument {  // one boxed argument, unboxed for the length of a call
  std::decay_t<P> value{};
  explicit Argument(const Object& o) { Boxed<std::decay_t<P>>::unbox(o, value); }
  operator P() { return value; }
};
template <class T>
requires(!std::is_const_v<T>) struct Argument<T&> {
  Object value;
  explicit Argument(const Object& o) : value(o) {
    if (!dynamic_cast<T*>(o.root())) throw NSException(NSInvalidArgumentException, "an argument is missing or unfit");
  }
  operator T&() { return dynamic_cast<T&>(*value); }
};

// An operation whose types can't all be boxed is still called through Open, but not sent by name.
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
  static Object sendAt(const Method& m, NSObject& self, std::span<const Object> given, std::index_sequence<I...>) {
    [[maybe_unused]] auto at = [&](size_t i) { return i < given.size() ? given[i] : Object(); };
    auto typed = reinterpret_cast<Function>(m.call);
    if constexpr (std::is_void_v<R>) {
      typed(m, self, Argument<P>(at(I))...);
      return {};
    } else {
      return box(typed(m, self, Argument<P>(at(I))...));
    }
  }
  static Object send(const Method& m, NSObject& self, std::span<const Object> given) {
    return sendAt(m, self, given, std::index_sequence_for<P...>{});
  }
  static Method method(const char* name, bool ofClass, Function call) {
    Method m{name, ofClass, sizeof...(P), reinterpret_cast<Method::Erased>(call), &tag, nullptr, !std::is_void_v<R>};
    if constexpr ((boxable<R>() && ... && boxable<P>())) m.send = &send;
    return m;
  }
};

// An operation's name with as many colons as the function takes arguments. Anything else does not compile.
template <int arguments>
struct Spelling {
  consteval Spelling(const char* t) : text(t) {
    int colons = 0;
    for (; *t; ++t) colons += *t == ':';
    if (colons != arguments) throw "the name and the function differ in their arguments";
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
    m.byNameOnly = true;
    return m;
  }
};

// A function under a name, to be handed to Class::extend.
template <auto F>
Method operation(Spelling<Bind<F>::arguments> name) {
  return Bind<F>::method(name.text);
}

// The same for a function that needs no receiver: an operation of the class that it is handed to.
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

inline bool answers(const NSObject& target, Key name) { return target.operation(name); }
// Sends by name; nothing happens when it is not answered. Missing arguments are nothing, extra ones are ignored.
Object send(NSObject& target, Key name, std::span<const Object> arguments);
inline Object send(NSObject& target, Key name, std::initializer_list<Object> arguments = {}) {
  return send(target, name, std::span(arguments.begin(), arguments.size()));
}

// An operation that any class can implement, also from outside: one name, one signature.
template <class>
class Open;
template <class R, class T, class... A>
class Open<R(T&, A...)> {
 public:
  constexpr explicit Open(Spelling<sizeof...(A)> name) : name_(name.text) {}
  template <class S>
  requires std::is_same_v<S, Selector>
  explicit Open(S name) : name_(name.name()) {}  // one that is only put together while the program runs

  R operator()(T& object, A... a) const { return call(object.operation(name_), object, a...); }
  bool isImplementedBy(const T& object) const { return object.operation(name_); }
  // The same where it is answered, and nothing or the plain value elsewhere.
  R callIfImplemented(T& object, A... a) const {
    auto m = object.operation(name_);
    return m ? call(m, object, a...) : R();
  }
  // What the classes above C do; for use inside C's own answer.
  template <class C>
  R callSuper(T& object, A... a) const {
    auto super = C::theClass().superclass();
    return call(std::is_same_v<T, Class> ? super->operation(name_) : super->instanceOperation(name_), object, a...);
  }
  template <auto F>
  Method by() const {  // to be handed to Class::extend
    return Bind<F>::method(name_.data());
  }

 private:
  R call(const Method* m, T& object, A... a) const {
    using Types = Signature<R, Pass<A>...>;
    if (m && m->signature == &Types::tag) return reinterpret_cast<typename Types::Function>(m->call)(*m, object, a...);
    if constexpr (sizeof...(A) == 0 && boxable<R>() && !std::is_void_v<R> && !std::is_reference_v<R>)
      if (m && !m->signature) return unboxed<R>(m->send(*m, object, {}));  // a property's getter
    throw NSException(
        NSInvalidArgumentException,
        object.isa().name() + (m ? " takes other arguments for " : " does not answer ") + std::string(name_));
  }
  std::string_view name_;
};

// What other files keep on an object, each under an address of its own. Any thread may ask and change.
struct Attachment {
  virtual ~Attachment() = default;
};
std::shared_ptr<Attachment> attachment(const NSObject& object, const void* key);
void attach(NSObject& object, const void* key, std::shared_ptr<Attachment> value);
// The one that is there, or else the given one, which is there from now on.
std::shared_ptr<Attachment> attachIfAbsent(NSObject& object, const void* key, std::shared_ptr<Attachment> fresh);

// A value that an extension keeps on an object. Its address is the key, its name the property's name.
template <class T, int rules = Retain>
class Attached {
 public:
  using Type = T;
  constexpr explicit Attached(const char* name) : name_(name) {}

  Read<T> operator()(const NSObject& o) const {
    auto held = attachment(o, this);
    return held ? Read<T>(static_cast<Held&>(*held).value) : Read<T>();
  }
  void set(NSObject& o, Read<T> value) const {
    if constexpr ((rules & Copy) != 0)
      if (value) value = Read<T>::adopt(value->copy().giveUp());
    o.change(name_, [&] {
      auto held = std::make_shared<Held>();
      held->value = std::move(value);
      attach(o, this, std::move(held));
    });
  }
  const char* name() const { return name_; }

 private:
  struct Held : Attachment {
    T value{};
  };
  const char* name_;
};

// Makes an attached value a property of the class that it is handed to.
template <const auto& attached, auto... marks>
const Property* property() {
  using T = typename std::remove_cvref_t<decltype(attached)>::Type;
  static const Property described{attached.name(),
                                  Boxed<T>::encoding,
                                  &Boxed<T>::type,
                                  rulesOf(marks...),
                                  [](NSObject& o) { return box(attached(o)); },
                                  [](NSObject& o, const Object& v) {
                                    Read<T> plain{};
                                    if (!Boxed<Read<T>>::unbox(v, plain)) return false;
                                    attached.set(o, std::move(plain));
                                    return true;
                                  },
                                  contentsOf(marks...)};
  return &described;
}
