#include "platform/UIKit/Lists/ReusableCells.h"

#include "platform/Runtime/Values/NSString.h"

ReusableCells::Entry& ReusableCells::entryFor(const String& identifier) {
  return entries_[identifier ? identifier->utf8() : std::string()];
}

Ref<ListCell> ReusableCells::dequeueCell(const String& identifier) {
  auto& kind = entryFor(identifier);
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
void ReusableCells::storeCell(const Ref<ListCell>& cell) {
  if (auto identifier = cell->reuseIdentifier()) entryFor(identifier).waiting.push_back(cell);
}
