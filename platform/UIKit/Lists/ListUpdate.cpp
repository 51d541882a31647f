/*
 * Checks a batch of insertions, deletions and moves against the item counts before and after it,
 * and then translates indexes between the two states. Removals use old indexes and additions use
 * new ones. `validate` has to run before any mapping, because it sorts the four lists of changes
 * on which the binary searches and the early exits of the loops rely. The mapping back to old
 * indexes uses the same functions with the lists of removals and additions exchanged.
 */
#include "platform/UIKit/Lists/ListUpdate.h"

#include <algorithm>

#include "platform/Runtime/NSException.h"

static std::string toText(int64_t number) { return std::to_string(number); }
[[noreturn]] static void throwInvalidUpdate(const std::string& reason) {
  throw NSException(NSInternalInconsistencyException, "Invalid update of a list: " + reason);
}
static std::string describe(ItemIndex index) {
  return "item " + toText(index.item) + " of section " + toText(index.section);
}

// A move is a removal and an addition that refer to each other. The counts therefore treat it like
// any other pair of changes, while `newIndex` and `oldIndex` can follow the item to its other end.
void ListUpdate::moveItem(ItemIndex from, ItemIndex to) {
  removedItems_.push_back({from, to, 0});
  addedItems_.push_back({to, from, 0});
}

// ---- validation

void ListUpdate::validate(const Counts& before, const Counts& now) {
  sortAndRefuseDuplicates(removedItems_, "deleted or moved");
  sortAndRefuseDuplicates(addedItems_, "inserted");
  sortAndRefuseDuplicates(removedSections_, "deleted");
  sortAndRefuseDuplicates(addedSections_, "inserted");
  // Has to precede the check of the items, which uses mapped sections as positions in `now`.
  validateSectionChanges(before, now);
  validateItemChanges(before, now);
}
void ListUpdate::sortAndRefuseDuplicates(Changes& changes, const char* action) {
  std::sort(changes.begin(), changes.end(), [](auto& a, auto& b) { return a.index < b.index; });
  auto twice = std::adjacent_find(changes.begin(), changes.end(), [](auto& a, auto& b) { return a.index == b.index; });
  if (twice != changes.end()) throwInvalidUpdate(describe(twice->index) + " is " + action + " twice");
}

void ListUpdate::validateSectionChanges(const Counts& before, const Counts& now) const {
  auto checkRange = [](const Changes& changes, const Counts& counts, const char* action) {
    for (auto& change : changes)
      if (change.index.section < 0 || change.index.section >= int64_t(counts.size()))
        throwInvalidUpdate("section " + toText(change.index.section) + " is " + action +
                           ", but the number of sections is " + toText(int64_t(counts.size())));
  };
  checkRange(removedSections_, before, "deleted");
  checkRange(addedSections_, now, "inserted");
  // The numbers are unsigned, but this can't fall below zero: the removed sections are distinct
  // and have just been found to exist in `before`.
  auto expected = before.size() + addedSections_.size() - removedSections_.size();
  if (now.size() != expected)
    throwInvalidUpdate("there are " + toText(int64_t(now.size())) + " sections now, where " +
                       toText(int64_t(expected)) + " are expected: " + toText(int64_t(before.size())) + " before, " +
                       toText(int64_t(addedSections_.size())) + " inserted, " +
                       toText(int64_t(removedSections_.size())) + " deleted");
}

void ListUpdate::validateItemChanges(const Counts& before, const Counts& now) const {
  auto checkRange = [](const Changes& changes, const Counts& counts, const char* action) {
    for (auto& [index, counterpart, animation] : changes)
      if (!index || index.section >= int64_t(counts.size()) || index.item >= counts[size_t(index.section)])
        throwInvalidUpdate(describe(index) + " is " + action + ", but it doesn't exist");
  };
  // Compares sections only. With changes in sections 0, 1, 1 and 3, the count for section 1 is 3 -
  // 1 = 2.
  auto countIn = [](const Changes& changes, int64_t section) {
    auto less = [](auto& change, int64_t s) { return change.index.section < s; };
    return std::lower_bound(changes.begin(), changes.end(), section + 1, less) -
           std::lower_bound(changes.begin(), changes.end(), section, less);
  };
  checkRange(removedItems_, before, "deleted or moved");
  checkRange(addedItems_, now, "inserted");
  // Goes through the old sections, so the item count of an inserted section isn't compared with
  // anything. A section with 5 items, 2 deleted and 1 inserted must have 4 now.
  for (size_t s = 0; s < before.size(); ++s) {
    auto to = newSection(int64_t(s));
    if (to < 0) continue;
    auto deleted = countIn(removedItems_, int64_t(s)), inserted = countIn(addedItems_, to);
    auto expected = before[s] + inserted - deleted, found = now[size_t(to)];
    if (found != expected)
      throwInvalidUpdate("section " + toText(to) + " has " + toText(found) + " items now, where " + toText(expected) +
                         " are expected: " + toText(before[s]) + " before, " + toText(inserted) + " inserted, " +
                         toText(deleted) + " deleted");
  }
}

// ---- mapping between old and new indexes

const ListUpdate::Change* ListUpdate::findChange(const Changes& changes, ItemIndex wanted) {
  // Needs sorted changes. Changes of whole sections are looked up with item 0.
  auto found = std::lower_bound(changes.begin(), changes.end(), wanted,
                                [](auto& change, ItemIndex index) { return change.index < index; });
  return found != changes.end() && found->index == wanted ? &*found : nullptr;
}

// Returns the index of a section after the change, or -1 if the section was removed. Each removed section before it
// lowers the index by one, and each section added up to there raises it by one.
int64_t ListUpdate::sectionAfterChanges(int64_t section, const Changes& removed, const Changes& added) {
  if (findChange(removed, {section, 0})) return -1;
  auto mapped = section;
  for (auto& removal : removed) mapped -= removal.index.section < section;
  // The order matters, because each insertion can push the section onto the next one. If section 1
  // is removed and 2 and 3 are added, old section 3 first becomes 2, then 3, and finally 4.
  for (auto& insertion : added) {
    if (insertion.index.section > mapped) break;
    ++mapped;
  }
  return mapped;
}
// Expects an item that isn't itself in `removed`, and its section after the change as `section`.
// If items 1 and 3 are removed and a new item 2 is added, item 4 first becomes 2 and then 3.
ItemIndex ListUpdate::indexAfterChanges(ItemIndex index, const Changes& removed, const Changes& added,
                                        int64_t section) {
  auto isBefore = [](auto& change, ItemIndex other) { return change.index < other; };
  auto first = std::lower_bound(removed.begin(), removed.end(), ItemIndex{index.section, 0}, isBefore);
  ItemIndex mapped{section, index.item - (std::lower_bound(first, removed.end(), index, isBefore) - first)};
  for (auto insertion = std::lower_bound(added.begin(), added.end(), ItemIndex{section, 0}, isBefore);
       insertion != added.end(); ++insertion) {
    // Also ends the loop at the first insertion in a later section, since indexes are compared by
    // section first.
    if (insertion->index > mapped) break;
    ++mapped.item;
  }
  return mapped;
}

int64_t ListUpdate::newSection(int64_t before) const {
  return sectionAfterChanges(before, removedSections_, addedSections_);
}
int64_t ListUpdate::oldSection(int64_t now) const { return sectionAfterChanges(now, addedSections_, removedSections_); }

ItemIndex ListUpdate::newIndex(ItemIndex before) const {
  if (!before) return {};
  // Comes before the look at the section, so an item that was moved out of a deleted section is
  // still found. A change without a counterpart yields no item.
  if (auto change = findChange(removedItems_, before)) return change->counterpart;
  auto section = newSection(before.section);
  return section < 0 ? ItemIndex() : indexAfterChanges(before, removedItems_, addedItems_, section);
}
ItemIndex ListUpdate::oldIndex(ItemIndex now) const {
  if (!now) return {};
  if (auto change = findChange(addedItems_, now)) return change->counterpart;
  auto section = oldSection(now.section);
  return section < 0 ? ItemIndex() : indexAfterChanges(now, addedItems_, removedItems_, section);
}

// The item's own change takes precedence over that of its section. Moved items and unaffected ones
// yield 0.
int64_t ListUpdate::deletionAnimation(ItemIndex before) const {
  for (auto change : {findChange(removedItems_, before), findChange(removedSections_, {before.section, 0})})
    if (change) return change->animation;
  return 0;
}
int64_t ListUpdate::insertionAnimation(ItemIndex now) const {
  for (auto change : {findChange(addedItems_, now), findChange(addedSections_, {now.section, 0})})
    if (change) return change->animation;
  return 0;
}
std::vector<ItemIndex> ListUpdate::indexesWithoutMoves(const Changes& changes) {
  std::vector<ItemIndex> indexes;
  for (auto& change : changes)
    if (!change.counterpart) indexes.push_back(change.index);  // moves are excluded
  return indexes;
}
// False for an update without changes. Moves count with animation 0, so a single move rules out
// every other animation.
bool ListUpdate::usesOnlyAnimation(int64_t animation) const {
  bool hasChanges = false;
  for (auto changes : {&removedItems_, &addedItems_, &removedSections_, &addedSections_})
    for (auto& change : *changes) {
      if (change.animation != animation) return false;
      hasChanges = true;
    }
  return hasChanges;
}
