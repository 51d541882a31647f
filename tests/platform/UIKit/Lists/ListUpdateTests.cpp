// Checks how list updates map old positions to new ones, against plain lists of numbers that get the same edits.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>
#include <set>

#include "platform/Runtime/NSException.h"
#include "platform/UIKit/Lists/ListUpdate.h"

namespace {

using Sections = std::vector<std::vector<int>>;
ListUpdate::Counts countsOf(const Sections& sections) {
  ListUpdate::Counts counts;
  for (auto& s : sections) counts.push_back(int64_t(s.size()));
  return counts;
}
std::map<int, ItemIndex> positionsOf(const Sections& sections) {
  std::map<int, ItemIndex> positions;
  for (size_t s = 0; s < sections.size(); ++s)
    for (size_t i = 0; i < sections[s].size(); ++i) positions[sections[s][i]] = {int64_t(s), int64_t(i)};
  return positions;
}

// Makes random changes, and reports them in random order.
class Editor {
 public:
  explicit Editor(unsigned seed) : random_(seed) {
    for (int s = randomBelow(4); s >= 0; --s) after.push_back(newItems(8));
  }
  ListUpdate edit() {
    before = after;
    ListUpdate update;
    std::vector<int> moved;
    std::set<int> insertedSections;
    Sections remaining;
    for (size_t s = 0; s < before.size(); ++s) {
      if (chance(10)) {
        update.deleteSection(int64_t(s));
        continue;
      }
      remaining.emplace_back();
      for (size_t i = 0; i < before[s].size(); ++i) {
        int choice = randomBelow(12);
        if (choice == 0) update.deleteItem({int64_t(s), int64_t(i)});
        if (choice == 1) moved.push_back(before[s][i]);
        if (choice > 1) remaining.back().push_back(before[s][i]);
      }
    }
    after = remaining;
    for (int n = randomBelow(2); n > 0 || after.empty(); --n) {
      auto at = after.begin() + randomBelow(int(after.size()) + 1);
      insertedSections.insert(after.insert(at, newItems(4))->front());
    }
    std::set<int> inserted;
    for (int id : moved) insert(id);
    for (int n = randomBelow(5); n > 0; --n) inserted.insert(insert(next_++));
    auto from = positionsOf(before), to = positionsOf(after);
    for (size_t s = 0; s < after.size(); ++s)
      if (std::any_of(after[s].begin(), after[s].end(), [&](int id) { return insertedSections.count(id); }))
        update.insertSection(int64_t(s));
    for (int id : inserted) update.insertItem(to[id]);
    for (int id : moved) update.moveItem(from[id], to[id]);
    return update;
  }
  Sections before, after;

 private:
  int randomBelow(int n) { return int(random_() % unsigned(n)); }
  bool chance(int oneIn) { return randomBelow(oneIn) == 0; }
  std::vector<int> newItems(int maximum) {
    std::vector<int> items;
    for (int n = 1 + randomBelow(maximum); n > 0; --n) items.push_back(next_++);
    return items;
  }
  int insert(int id) {
    auto& section = after[size_t(randomBelow(int(after.size())))];
    section.insert(section.begin() + randomBelow(int(section.size()) + 1), id);
    return id;
  }
  std::mt19937 random_;
  int next_ = 0;
};

TEST(ListUpdates, MapEveryItemToItsNewPosition) {
  for (unsigned seed = 0; seed < 400; ++seed) {
    Editor editor(seed);
    for (int round = 0; round < 10; ++round) {
      auto update = editor.edit();
      update.validate(countsOf(editor.before), countsOf(editor.after));
      auto from = positionsOf(editor.before), to = positionsOf(editor.after);
      for (auto& [id, position] : from)
        ASSERT_EQ(update.newIndex(position), to.count(id) ? to[id] : ItemIndex()) << "seed " << seed << " item " << id;
      for (auto& [id, position] : to)
        ASSERT_EQ(update.oldIndex(position), from.count(id) ? from[id] : ItemIndex())
            << "seed " << seed << " item " << id;
    }
  }
}

TEST(ListUpdates, RejectContradictionsToTheDataSource) {
  struct Case {
    const char* name;
    std::function<void(ListUpdate&)> makeUpdate;
    ListUpdate::Counts after;
    const char* reason;
  } cases[] = {{"one row too many",
                [](auto& u) {
                  u.insertItem({1, 0});
                },
                {2, 5},
                "section 1 has 5 items now, where 4 are expected"},
               {"no update", [](auto&) {}, {2, 2}, "section 1 has 2 items now, where 3 are expected"},
               {"one section less", [](auto&) {}, {2}, "there are 1 sections now, where 2 are expected"},
               {"deleted twice",
                [](auto& u) {
                  u.deleteItem({0, 1}), u.deleteItem({0, 1});
                },
                {0, 3},
                "item 1 of section 0 is"},
               {"deleted beyond the end",
                [](auto& u) {
                  u.deleteItem({0, 2});
                },
                {1, 3},
                "item 2 of section 0 is deleted"},
               {"inserted beyond the end",
                [](auto& u) {
                  u.insertItem({0, 3});
                },
                {3, 3},
                "item 3 of section 0 is inserted"},
               {"a deleted section that never existed",
                [](auto& u) { u.deleteSection(2); },
                {2},
                "section 2 is deleted, but the number of sections is 2"}};
  for (auto& c : cases) {
    ListUpdate update;
    c.makeUpdate(update);
    try {
      update.validate({2, 3}, c.after);
      ADD_FAILURE() << c.name;
    } catch (const NSException& e) {
      EXPECT_NE(e.reason.find(c.reason), std::string::npos) << c.name << ": " << e.reason;
      EXPECT_EQ(e.name, NSInternalInconsistencyException);
    }
  }
}

}  // namespace
