#include "platform/CoreAnimation/CATransaction.h"

#include "platform/Runtime/Log.h"

namespace {
struct Settings {
  bool disableActions = false;
  double duration = 0.25;
};
}  // namespace
static std::vector<Settings>& settingsStack() {
  static auto& settings = *new std::vector<Settings>(1);
  return settings;
}

void CATransaction::begin() { settingsStack().push_back(Settings(settingsStack().back())); }
void CATransaction::commit() {
  if (settingsStack().size() == 1) return assertionFailure("no transaction has begun");
  settingsStack().pop_back();
}

void CATransaction::flush() {
  if (settingsStack().size() == 1) settingsStack().front() = {};
}

bool CATransaction::disableActions() { return settingsStack().back().disableActions; }
void CATransaction::setDisableActions(bool disable) { settingsStack().back().disableActions = disable; }
double CATransaction::animationDuration() { return settingsStack().back().duration; }
void CATransaction::setAnimationDuration(double seconds) { settingsStack().back().duration = seconds; }

Object CATransaction::valueForKey(Key key) {
  if (key == kCATransactionDisableActions) return box(disableActions());
  if (key == kCATransactionAnimationDuration) return box(animationDuration());
  return {};
}
void CATransaction::setValueForKey(const Object& value, Key key) {
  if (key == kCATransactionDisableActions) setDisableActions(unboxed<bool>(value));
  if (key == kCATransactionAnimationDuration) setAnimationDuration(unboxed<double>(value));
}
