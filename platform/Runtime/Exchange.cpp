#include "platform/Runtime/Exchange.h"

#include <unordered_map>

static auto& points() {
  static auto& all = *new std::unordered_map<Method::Erased, ExchangePoint*>;
  return all;
}
ExchangePoint::ExchangePoint(Method::Erased body) { points()[body] = this; }
ExchangePoint& ExchangePoint::alsoBehind(Method::Erased body) {
  points()[body] = this;
  return *this;
}
ExchangePoint* ExchangePoint::of(const Method& method) {
  auto i = points().find(method.call);
  return i == points().end() ? nullptr : i->second;
}

void exchangeOperations(Class& of, Key hooked, Key replacement) {
  auto before = of.instanceOperation(hooked), after = of.instanceOperation(replacement);
  if (!after)
    throw NSException(NSInvalidArgumentException, of.name() + " has no operation " + std::string(replacement));
  if (auto point = before ? ExchangePoint::of(*before) : nullptr) return void(of.extend({point->exchange(of, *after)}));

  // Nothing but the names leads to these bodies, so that the names change places.
  Method runs = *after;
  runs.name = Selector(hooked).name();
  if (!before) return void(of.extend({runs}));
  Method former = *before;
  former.name = after->name;
  of.extend({runs, former});
}
