#include "platform/UIKit/Lists/ReusableCells.h"

#include "platform/Runtime/Values/NSString.h"

ReusableCells::Entry& ReusableCells::entryFor(const String& identifier) {
  return entries_[identifier ? identifier->utf8() : std::string()];
}

Ref<ListCell> ReusableCells::dequeueCell(const String& identifier) {
  auto& kind = entryFor(identifier);
  if (!kind.unused.empty()) {
    auto cell = kind.unused.back();
    kind.unused.pop_back();
    cell->prepareForReuse();
    return cell;
  }
  if (!kind.factory) return {};
  auto cell = kind.factory();
  if (cell) cell->setReuseIdentifier(identifier);
  return cell;
}
void ReusableCells::storeCell(const Ref<ListCell>& cell) {
  if (auto identifier = cell->reuseIdentifier()) entryFor(identifier).unused.push_back(cell);
}
