// What is said to have changed in a list between two states of its data source, and the way from old places to new
// ones. Deletions name places as they were, insertions places as they are now; of a move the first is old, the second
// new.
//
//   update.deleteItem({0, 3}, UITableViewRowAnimationFade);
//   update.check({12, 5}, countsOfDataSource());  // raises unless that leaves as many as there are now
//   selected = update.placeNow(selected);
#pragma once
#include <vector>

#include "platform/UIKit/Lists/ListPlace.h"

class ListUpdate {
 public:
  using Counts = std::vector<int64_t>;  // items in each section

  // Each may say how it is to be shown.
  void deleteItem(ListPlace place, int64_t how = 0) { removedItems_.push_back({place, {}, how}); }
  void insertItem(ListPlace place, int64_t how = 0) { addedItems_.push_back({place, {}, how}); }
  void moveItem(ListPlace from, ListPlace to);
  void deleteSection(int64_t section, int64_t how = 0) { removedSections_.push_back({{section, 0}, {}, how}); }
  void insertSection(int64_t section, int64_t how = 0) { addedSections_.push_back({{section, 0}, {}, how}); }

  void validate(const Counts& before, const Counts& now);

  // Afterwards: nowhere for items that have gone or come.
  ListPlace newPlace(ListPlace before) const;
  ListPlace oldPlace(ListPlace now) const;
  int64_t newSection(int64_t before) const;  // -1 for one that has gone
  int64_t oldSection(int64_t now) const;
  int64_t deletionAnimation(ListPlace before) const;
  int64_t insertionAnimation(ListPlace now) const;
  std::vector<ListPlace> deletedItems() const { return placesWithoutMoves(removedItems_); }
  std::vector<ListPlace> insertedItems() const { return placesWithoutMoves(addedItems_); }
  bool usesOnlyAnimation(int64_t how) const;  // whether something changes, and all of it in this way

 private:
  struct Change {
    ListPlace place, other;  // the other one is that of a move
    int64_t how;
  };
  using Changes = std::vector<Change>;
  static std::vector<ListPlace> placesWithoutMoves(const Changes& names);
  static void sortAndRefuseDuplicates(Changes& names, const char* what);
  static const Change* findChange(const Changes& names, ListPlace place);
  static ListPlace follow(ListPlace place, const Changes& gone, const Changes& fresh, int64_t section);
  static int64_t follow(int64_t section, const Changes& gone, const Changes& fresh);
  void checkSections(const Counts& before, const Counts& now) const;
  void checkItems(const Counts& before, const Counts& now) const;

  Changes removedItems_, addedItems_, removedSections_, addedSections_;
};
