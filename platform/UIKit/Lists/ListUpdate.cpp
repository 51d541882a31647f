#include "platform/UIKit/Lists/ListUpdate.h"

#include <algorithm>

#include "platform/Runtime/NSException.h"

static std::string text(int64_t number) { return std::to_string(number); }
[[noreturn]] static void refuse(const std::string& reason) {
  throw NSException(NSInternalInconsistencyException, "Invalid update of a list: " + reason);
}
static std::string nameOf(ListPlace place) { return "item " + text(place.item) + " of section " + text(place.section); }

void ListUpdate::moveItem(ListPlace from, ListPlace to) {
  removedItems_.push_back({from, to, 0});
  addedItems_.push_back({to, from, 0});
}

// ---- the checks

void ListUpdate::validate(const Counts& before, const Counts& now) {
  sortAndRefuseDuplicates(removedItems_, "deleted or moved");
  sortAndRefuseDuplicates(addedItems_, "inserted");
  sortAndRefuseDuplicates(removedSections_, "deleted");
  sortAndRefuseDuplicates(addedSections_, "inserted");
  checkSections(before, now);
  checkItems(before, now);
}
void ListUpdate::sortAndRefuseDuplicates(Changes& names, const char* what) {
  std::sort(names.begin(), names.end(), [](auto& a, auto& b) { return a.place < b.place; });
  auto twice = std::adjacent_find(names.begin(), names.end(), [](auto& a, auto& b) { return a.place == b.place; });
  if (twice != names.end()) refuse(nameOf(twice->place) + " is " + what + " twice");
}

void ListUpdate::checkSections(const Counts& before, const Counts& now) const {
  auto within = [](const Changes& names, const Counts& counts, const char* what) {
    for (auto& n : names)
      if (n.place.section < 0 || n.place.section >= int64_t(counts.size()))
        refuse("section " + text(n.place.section) + " is " + what + ", of " + text(int64_t(counts.size())));
  };
  within(removedSections_, before, "deleted");
  within(addedSections_, now, "inserted");
  auto expected = before.size() + addedSections_.size() - removedSections_.size();
  if (now.size() != expected)
    refuse("there are " + text(int64_t(now.size())) + " sections now, where " + text(int64_t(expected)) +
           " are expected: " + text(int64_t(before.size())) + " before, " + text(int64_t(addedSections_.size())) +
           " inserted, " + text(int64_t(removedSections_.size())) + " deleted");
}

void ListUpdate::checkItems(const Counts& before, const Counts& now) const {
  auto within = [](const Changes& names, const Counts& counts, const char* what) {
    for (auto& [place, other, how] : names)
      if (!place || place.section >= int64_t(counts.size()) || place.item >= counts[size_t(place.section)])
        refuse(nameOf(place) + " is " + what + ", but there is none");
  };
  auto in = [](const Changes& names, int64_t section) {
    auto less = [](auto& n, int64_t s) { return n.place.section < s; };
    return std::lower_bound(names.begin(), names.end(), section + 1, less) -
           std::lower_bound(names.begin(), names.end(), section, less);
  };
  within(removedItems_, before, "deleted or moved");
  within(addedItems_, now, "inserted");
  for (size_t s = 0; s < before.size(); ++s) {
    auto to = newSection(int64_t(s));
    if (to < 0) continue;
    auto deleted = in(removedItems_, int64_t(s)), inserted = in(addedItems_, to);
    auto expected = before[s] + inserted - deleted, found = now[size_t(to)];
    if (found != expected)
      refuse("section " + text(to) + " has " + text(found) + " items now, where " + text(expected) + " are expected: " +
             text(before[s]) + " before, " + text(inserted) + " inserted, " + text(deleted) + " deleted");
  }
}

// ---- the way

const ListUpdate::Change* ListUpdate::findChange(const Changes& names, ListPlace place) {
  auto at = std::lower_bound(names.begin(), names.end(), place, [](auto& n, ListPlace p) { return n.place < p; });
  return at != names.end() && at->place == place ? &*at : nullptr;
}

// Those that stay keep their order, and fill the places that nothing new takes.
int64_t ListUpdate::follow(int64_t section, const Changes& gone, const Changes& fresh) {
  if (findChange(gone, {section, 0})) return -1;
  auto to = section;
  for (auto& g : gone) to -= g.place.section < section;
  for (auto& f : fresh) {
    if (f.place.section > to) break;
    ++to;
  }
  return to;
}
ListPlace ListUpdate::follow(ListPlace place, const Changes& gone, const Changes& fresh, int64_t section) {
  auto less = [](auto& n, ListPlace p) { return n.place < p; };
  auto first = std::lower_bound(gone.begin(), gone.end(), ListPlace{place.section, 0}, less);
  ListPlace to{section, place.item - (std::lower_bound(first, gone.end(), place, less) - first)};
  for (auto f = std::lower_bound(fresh.begin(), fresh.end(), ListPlace{section, 0}, less); f != fresh.end(); ++f) {
    if (f->place > to) break;
    ++to.item;
  }
  return to;
}

int64_t ListUpdate::newSection(int64_t before) const { return follow(before, removedSections_, addedSections_); }
int64_t ListUpdate::oldSection(int64_t now) const { return follow(now, addedSections_, removedSections_); }

ListPlace ListUpdate::newPlace(ListPlace before) const {
  if (!before) return {};
  if (auto named = findChange(removedItems_, before)) return named->other;
  auto section = newSection(before.section);
  return section < 0 ? ListPlace() : follow(before, removedItems_, addedItems_, section);
}
ListPlace ListUpdate::oldPlace(ListPlace now) const {
  if (!now) return {};
  if (auto named = findChange(addedItems_, now)) return named->other;
  auto section = oldSection(now.section);
  return section < 0 ? ListPlace() : follow(now, addedItems_, removedItems_, section);
}

int64_t ListUpdate::deletionAnimation(ListPlace before) const {
  for (auto named : {findChange(removedItems_, before), findChange(removedSections_, {before.section, 0})})
    if (named) return named->how;
  return 0;
}
int64_t ListUpdate::insertionAnimation(ListPlace now) const {
  for (auto named : {findChange(addedItems_, now), findChange(addedSections_, {now.section, 0})})
    if (named) return named->how;
  return 0;
}
std::vector<ListPlace> ListUpdate::placesWithoutMoves(const Changes& names) {
  std::vector<ListPlace> places;
  for (auto& n : names)
    if (!n.other) places.push_back(n.place);  // moved ones neither go nor come
  return places;
}
bool ListUpdate::usesOnlyAnimation(int64_t how) const {
  bool any = false;
  for (auto names : {&removedItems_, &addedItems_, &removedSections_, &addedSections_})
    for (auto& n : *names) {
      if (n.how != how) return false;
      any = true;
    }
  return any;
}
