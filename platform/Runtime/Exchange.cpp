/*
 * Keeps a process-wide map from the address of an operation's body to the exchange point that can
 * replace it, and exchanges operations by name with its help. If the hooked operation's body is in
 * the map, its exchange point takes the replacement into its chain; otherwise two renamed copies
 * are added to the class.
 */
#include "platform/Runtime/Exchange.h"

#include <cstring>
#include <set>
#include <tuple>
#include <unordered_map>

#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSString.h"

// Built on first use, so constructors of static exchange points can register in any order; never
// destroyed.
static auto& points() {
  static auto& pointsByBody = *new std::unordered_map<Method::Erased, ExchangePoint*>;
  return pointsByBody;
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

// Replacements from the same file pass, because their order there is defined.
void checkOrder(const Exchanged& one, const Exchanged& other) {
  if (one.targetClass != other.targetClass || one.priority != other.priority || !one.file || !other.file ||
      !strcmp(one.file, other.file))
    return;
  logLine(format("%s and %s exchange the same operation of %s with equal priority, so their order is undefined",
                 one.file, other.file, one.targetClass->name())
              ->utf8());
}

void exchangeOperations(Class& targetClass, Key hooked, Key replacement) {
  auto before = targetClass.instanceOperation(hooked), after = targetClass.instanceOperation(replacement);
  if (!after)
    throw NSException(NSInvalidArgumentException, targetClass.name() + " has no operation " + std::string(replacement));
  // The hooked name keeps its entry. Only the replacement's name is redeclared, with the operation
  // that calls the previous body.
  if (auto point = before ? ExchangePoint::of(*before) : nullptr) {
    // After the first exchange, the replacement's name calls the previous body. Exchanging the two again would make
    // them call each other forever.
    static auto& exchanged = *new std::set<std::tuple<Class*, std::string, std::string>>;
    if (exchanged.emplace(&targetClass, hooked, replacement).second)
      return void(targetClass.extend({point->exchange(targetClass, *after)}));
    return logLine(targetClass.name() + "." + std::string(hooked) + " is exchanged with " + std::string(replacement) +
                   " already");
  }

  // If the body can't be replaced, the two operations exchange their names. This affects only calls by name.
  if (!before || !before->isCalledByNameOnly)
    logLine(targetClass.name() + "." + std::string(hooked) + " is not EXCHANGEABLE: only calls by name run " +
            std::string(replacement));
  Method replacing = *after;
  // The name is only a view, so it must point to the selector's permanent string, not to the
  // caller's.
  replacing.name = Selector(hooked).name();
  if (!before) return void(targetClass.extend({replacing}));
  Method previous = *before;
  previous.name = after->name;
  // Later declarations win in the lookup table: after exchanging a with b, a finds b's body and b
  // finds a's.
  targetClass.extend({replacing, previous});
}
