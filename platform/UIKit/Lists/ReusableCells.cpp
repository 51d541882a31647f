#include "platform/UIKit/Lists/ReusableCells.h"

#include "platform/Runtime/Values/NSString.h"

ReusableCells::Kind& ReusableCells::kindOf(const String& identifier) {
  return kinds_[identifier ? identifier->utf8() : std::string()];
}

Ref<ListCell> ReusableCells::take(const String& identifier) {
  auto& kind = kindOf(identifier);
  if (!kind.waiting.empty()) {
    auto cell = kind.waiting.back();
    kind.waiting.pop_back();
    cell->prepareForReuse();
    return cell;
  }
  if (!kind.make) return {};
  auto cell = kind.make();
  if (cell) cell->setReuseIdentifier(identifier);
  return cell;
}
void ReusableCells::put(const Ref<ListCell>& cell) {
  if (auto identifier = cell->reuseIdentifier()) kindOf(identifier).waiting.push_back(cell);
}
