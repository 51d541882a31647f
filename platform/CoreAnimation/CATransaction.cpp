#include "platform/CoreAnimation/CATransaction.h"

#include "platform/Runtime/Log.h"

namespace {
struct Settings {
  bool disableActions = false;
  double duration = 0.25;
};
}  // namespace
static std::vector<Settings>& stack() {
  static auto& open = *new std::vector<Settings>(1);
  return open;
}

void CATransaction::begin() { stack().push_back(Settings(stack().back())); }
void CATransaction::commit() {
  if (stack().size() == 1) return assertionFailure("no transaction has begun");
  stack().pop_back();
}

void CATransaction::flush() {
  if (stack().size() == 1) stack().front() = {};
}

bool CATransaction::disableActions() { return stack().back().disableActions; }
void CATransaction::setDisableActions(bool disable) { stack().back().disableActions = disable; }
double CATransaction::animationDuration() { return stack().back().duration; }
void CATransaction::setAnimationDuration(double seconds) { stack().back().duration = seconds; }

Object CATransaction::valueForKey(Key key) {
  if (key == kCATransactionDisableActions) return box(disableActions());
  if (key == kCATransactionAnimationDuration) return box(animationDuration());
  return {};
}
void CATransaction::setValueForKey(const Object& value, Key key) {
  if (key == kCATransactionDisableActions) setDisableActions(unboxed<bool>(value));
  if (key == kCATransactionAnimationDuration) setAnimationDuration(unboxed<double>(value));
}
