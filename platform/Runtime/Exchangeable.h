// Included in the source of a class whose operations can be replaced. See Exchange.h.
#pragma once
#include "platform/Runtime/Exchange.h"

template <auto operation>
[[gnu::used, gnu::noinline]] typename ExchangesOf<decltype(operation)>::Type& exchangesOf() {
  using Type = typename ExchangesOf<decltype(operation)>::Type;
  static auto& exchanges = *new Type(reinterpret_cast<Method::Erased>(&Bind<operation>::call),
                                     reinterpret_cast<Method::Erased>(&Type::template callPreviousBody<operation>));
  return exchanges;
}

// Registers the operation when the program starts, so that `exchangeOperations` can find it by its name.
template <auto operation>
struct KnownPoint {
  static inline const ExchangePoint& known = exchangesOf<operation>();
};

// For a setter, also registers the function that sets the property by its name.
template <class T, class A, void (T::*set)(A)>
requires(!std::is_reference_v<A>) struct KnownPoint<set> {
  static inline const ExchangePoint& known =
      exchangesOf<set>().addBody(reinterpret_cast<Method::Erased>(&setter<T, A, set>));
};

// Runs the body of an operation, or its replacements. A replaceable operation consists of this single call:
//
//   void UILabel::setText(String text) {
//     exchangeable<&UILabel::setText>(*this, [&](String text) { ... }, text);
//   }
template <auto operation, class T, class F, class... A>
decltype(auto) exchangeable(T& self, F&& body, A&&... a) {
  static_assert(canBeExchanged<operation>, "the header of the class must list the operation as EXCHANGEABLE");
  (void)&KnownPoint<operation>::known;
  return exchangesOf<operation>().run(const_cast<std::remove_const_t<T>&>(self), body, std::forward<A>(a)...);
}
