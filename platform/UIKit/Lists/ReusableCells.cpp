#include "platform/UIKit/Lists/ReusableCells.h"

#include "platform/Runtime/Values/NSString.h"

ReusableCells::Entry& ReusableCells::entryForIdentifier(const String& identifier) {
  return entries_[identifier ? identifier->utf8() : std::string()];
}

Ref<ListCell> ReusableCells::dequeueCell(const String& identifier) {
  auto& entry = entryForIdentifier(identifier);
  if (!entry.unused.empty()) {
    auto cell = entry.unused.back();
    entry.unused.pop_back();
    cell->prepareForReuse();
    return cell;
  }
  if (!entry.factory) return {};
  auto cell = entry.factory();
  if (cell) cell->setReuseIdentifier(identifier);
  return cell;
}
void ReusableCells::storeCell(const Ref<ListCell>& cell) {
  if (auto identifier = cell->reuseIdentifier()) entryForIdentifier(identifier).unused.push_back(cell);
}
