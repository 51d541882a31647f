// Records the changes between two states of a list's data source, and maps the old index of an item to its new one.
// Deletions use indexes from before the update, and insertions use indexes from after it. A move needs both: the old
// index first, then the new one.
//
//   update.deleteItem({0, 3}, UITableViewRowAnimationFade);
//   update.validate({12, 5}, countsOfDataSource());  // throws unless there are 11 and 5 items now
//   selected = update.newIndex(selected);
#pragma once
#include <vector>

#include "platform/UIKit/Lists/ItemIndex.h"

class ListUpdate {
 public:
  using Counts = std::vector<int64_t>;  // the number of items in each section

  // `animation` is a `UITableViewRowAnimation`. Collection views don't use it.
  void deleteItem(ItemIndex index, int64_t animation = 0) { removedItems_.push_back({index, {}, animation}); }
  void insertItem(ItemIndex index, int64_t animation = 0) { addedItems_.push_back({index, {}, animation}); }
  void moveItem(ItemIndex from, ItemIndex to);
  void deleteSection(int64_t section, int64_t animation = 0) {
    removedSections_.push_back({{section, 0}, {}, animation});
  }
  void insertSection(int64_t section, int64_t animation = 0) {
    addedSections_.push_back({{section, 0}, {}, animation});
  }

  void validate(const Counts& before, const Counts& now);

  // These can be called after `validate`. The new index of a deleted item is empty, and so is the old index of an
  // inserted one.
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
    ItemIndex index, counterpart;  // `counterpart` is the other end of a move; empty for an insertion or a deletion
    int64_t animation;
  };
  using Changes = std::vector<Change>;
  static std::vector<ItemIndex> indexesWithoutMoves(const Changes& changes);
  static void sortAndRefuseDuplicates(Changes& changes, const char* action);
  static const Change* findChange(const Changes& changes, ItemIndex index);
  static ItemIndex indexAfterChanges(ItemIndex index, const Changes& removed, const Changes& added, int64_t section);
  static int64_t sectionAfterChanges(int64_t section, const Changes& removed, const Changes& added);
  void validateSectionChanges(const Counts& before, const Counts& now) const;
  void validateItemChanges(const Counts& before, const Counts& now) const;

  Changes removedItems_, addedItems_, removedSections_, addedSections_;
};
