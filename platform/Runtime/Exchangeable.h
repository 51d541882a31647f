// For the source of a class whose operations can be exchanged.
#pragma once
#include "platform/Runtime/Exchange.h"

template <auto operation>
[[gnu::used, gnu::noinline]] typename ExchangesOf<decltype(operation)>::Type& exchangesOf() {
  using Type = typename ExchangesOf<decltype(operation)>::Type;
  static auto& all = *new Type(reinterpret_cast<Method::Erased>(&Bind<operation>::call),
                               reinterpret_cast<Method::Erased>(&Type::template callFormer<operation>));
  return all;
}

// Makes a point known before anybody exchanges it by name.
template <auto operation>
struct KnownPoint {
  static inline const ExchangePoint& known = exchangesOf<operation>();
};

// A property's setter is found by name too.
template <class T, class A, void (T::*set)(A)>
requires(!std::is_reference_v<A>) struct KnownPoint<set> {
  static inline const ExchangePoint& known =
      exchangesOf<set>().alsoBehind(reinterpret_cast<Method::Erased>(&setter<T, A, set>));
};

// The whole body of an exchangeable operation:
//   exchangeable<&UILabel::setText>(*this, [&](String text) { ... }, text);
template <auto operation, class T, class F, class... A>
decltype(auto) exchangeable(T& self, F&& own, A&&... a) {
  static_assert(canBeExchanged<operation>, "the header of the class must list the operation as EXCHANGEABLE");
  (void)&KnownPoint<operation>::known;
  return exchangesOf<operation>().run(const_cast<std::remove_const_t<T>&>(self), own, std::forward<A>(a)...);
}
