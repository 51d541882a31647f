#include "platform/Runtime/Exchange.h"

#include <cstring>
#include <set>
#include <tuple>
#include <unordered_map>

#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSString.h"

static auto& points() {
  static auto& all = *new std::unordered_map<Method::Erased, ExchangePoint*>;
  return all;
}
ExchangePoint::ExchangePoint(Method::Erased body) { points()[body] = this; }
ExchangePoint& ExchangePoint::addBody(Method::Erased body) {
  points()[body] = this;
  return *this;
}
ExchangePoint* ExchangePoint::of(const Method& method) {
  auto i = points().find(method.call);
  return i == points().end() ? nullptr : i->second;
}

void checkOrder(const Exchanged& one, const Exchanged& other) {
  if (one.of != other.of || one.priority != other.priority || !one.file || !other.file || !strcmp(one.file, other.file))
    return;
  logLine(format("%s and %s exchange one operation of %s: which of them comes first is not declared", one.file,
                 other.file, one.of->name())
              ->utf8());
}

void exchangeOperations(Class& of, Key hooked, Key replacement) {
  auto before = of.instanceOperation(hooked), after = of.instanceOperation(replacement);
  if (!after)
    throw NSException(NSInvalidArgumentException, of.name() + " has no operation " + std::string(replacement));
  if (auto point = before ? ExchangePoint::of(*before) : nullptr) {
    // The replacement's name leads to the former body by now: once more, and they would call each other for ever.
    static auto& exchanged = *new std::set<std::tuple<Class*, std::string, std::string>>;
    if (exchanged.emplace(&of, hooked, replacement).second) return void(of.extend({point->exchange(of, *after)}));
    return logLine(of.name() + "." + std::string(hooked) + " is exchanged with " + std::string(replacement) +
                   " already");
  }

  // Only the names lead to these bodies, so that the names change places.
  if (!before || !before->isCalledByNameOnly)
    logLine(of.name() + "." + std::string(hooked) + " is not EXCHANGEABLE: only those who send it by name reach " +
            std::string(replacement));
  Method runs = *after;
  runs.name = Selector(hooked).name();
  if (!before) return void(of.extend({runs}));
  Method former = *before;
  former.name = after->name;
  of.extend({runs, former});
}
