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
  void deleteItem(ListPlace place, int64_t how = 0) { gone_.push_back({place, {}, how}); }
  void insertItem(ListPlace place, int64_t how = 0) { fresh_.push_back({place, {}, how}); }
  void moveItem(ListPlace from, ListPlace to);
  void deleteSection(int64_t section, int64_t how = 0) { goneSections_.push_back({{section, 0}, {}, how}); }
  void insertSection(int64_t section, int64_t how = 0) { freshSections_.push_back({{section, 0}, {}, how}); }

  void check(const Counts& before, const Counts& now);

  // Afterwards: nowhere for items that have gone or come.
  ListPlace placeNow(ListPlace before) const;
  ListPlace placeBefore(ListPlace now) const;
  int64_t sectionNow(int64_t before) const;  // -1 for one that has gone
  int64_t sectionBefore(int64_t now) const;
  int64_t howItLeft(ListPlace before) const;
  int64_t howItCame(ListPlace now) const;
  std::vector<ListPlace> deletedItems() const { return placesOf(gone_); }
  std::vector<ListPlace> insertedItems() const { return placesOf(fresh_); }
  bool isShownAs(int64_t how) const;  // whether something changes, and all of it in this way

 private:
  struct Named {
    ListPlace place, other;  // the other one is that of a move
    int64_t how;
  };
  using Names = std::vector<Named>;
  static std::vector<ListPlace> placesOf(const Names& names);
  static void sort(Names& names, const char* what);
  static const Named* find(const Names& names, ListPlace place);
  static ListPlace follow(ListPlace place, const Names& gone, const Names& fresh, int64_t section);
  static int64_t follow(int64_t section, const Names& gone, const Names& fresh);
  void checkSections(const Counts& before, const Counts& now) const;
  void checkItems(const Counts& before, const Counts& now) const;

  Names gone_, fresh_, goneSections_, freshSections_;
};
