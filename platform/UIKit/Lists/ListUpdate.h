// Records the changes between two states of a list's data source, and maps the old place of an item to its new one.
// Deletions use places from before the update, and insertions use places from after it. A move needs both: the old
// place first, then the new one.
//
//   update.deleteItem({0, 3}, UITableViewRowAnimationFade);
//   update.validate({12, 5}, countsOfDataSource());  // throws unless there are 11 and 5 items now
//   selected = update.newPlace(selected);
#pragma once
#include <vector>

#include "platform/UIKit/Lists/ListPlace.h"

class ListUpdate {
 public:
  using Counts = std::vector<int64_t>;  // the number of items in each section

  // `animation` is a `UITableViewRowAnimation`. Collection views don't use it.
  void deleteItem(ItemIndex place, int64_t animation = 0) { removedItems_.push_back({place, {}, animation}); }
  void insertItem(ItemIndex place, int64_t animation = 0) { addedItems_.push_back({place, {}, animation}); }
  void moveItem(ItemIndex from, ItemIndex to);
  void deleteSection(int64_t section, int64_t animation = 0) {
    removedSections_.push_back({{section, 0}, {}, animation});
  }
  void insertSection(int64_t section, int64_t animation = 0) {
    addedSections_.push_back({{section, 0}, {}, animation});
  }

  void validate(const Counts& before, const Counts& now);

  // These can be called after `validate`. An item that exists only before or only after the update has no other place,
  // so the result is empty.
  ItemIndex newIndex(ItemIndex before) const;
  ItemIndex oldIndex(ItemIndex now) const;
  int64_t newSection(int64_t before) const;  // -1 if the section was deleted
  int64_t oldSection(int64_t now) const;
  int64_t deletionAnimation(ItemIndex before) const;
  int64_t insertionAnimation(ItemIndex now) const;
  std::vector<ItemIndex> deletedItems() const { return indexesWithoutMoves(removedItems_); }
  std::vector<ItemIndex> insertedItems() const { return indexesWithoutMoves(addedItems_); }
  bool usesOnlyAnimation(int64_t animation) const;  // false if there are no changes

 private:
  struct Change {
    ItemIndex index, counterpart;  // the other end of a move; empty for an insertion or a deletion
    int64_t animation;
  };
  using Changes = std::vector<Change>;
  static std::vector<ItemIndex> indexesWithoutMoves(const Changes& changes);
  static void sortAndRefuseDuplicates(Changes& changes, const char* action);
  static const Change* findChange(const Changes& changes, ItemIndex place);
  static ItemIndex mapItem(ItemIndex place, const Changes& removed, const Changes& added, int64_t section);
  static int64_t mapSection(int64_t section, const Changes& removed, const Changes& added);
  void checkSections(const Counts& before, const Counts& now) const;
  void checkItems(const Counts& before, const Counts& now) const;

  Changes removedItems_, addedItems_, removedSections_, addedSections_;
};
