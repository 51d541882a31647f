// Compares how list updates map old positions to new ones with the same edits of plain lists of numbers.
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
std::map<int, ItemIndex> placesOf(const Sections& sections) {
  std::map<int, ItemIndex> places;
  for (size_t s = 0; s < sections.size(); ++s)
    for (size_t i = 0; i < sections[s].size(); ++i) places[sections[s][i]] = {int64_t(s), int64_t(i)};
  return places;
}

// Makes random changes, and reports them in random order.
class Editor {
 public:
  explicit Editor(unsigned seed) : dice_(seed) {
    for (int s = upTo(4); s >= 0; --s) now.push_back(some(8));
  }
  ListUpdate edit() {
    before = now;
    ListUpdate said;
    std::vector<int> moved;
    std::set<int> insertedSections;
    Sections kept;
    for (size_t s = 0; s < before.size(); ++s) {
      if (chance(10)) {
        said.deleteSection(int64_t(s));
        continue;
      }
      kept.emplace_back();
      for (size_t i = 0; i < before[s].size(); ++i) {
        int fate = upTo(12);
        if (fate == 0) said.deleteItem({int64_t(s), int64_t(i)});
        if (fate == 1) moved.push_back(before[s][i]);
        if (fate > 1) kept.back().push_back(before[s][i]);
      }
    }
    now = kept;
    for (int n = upTo(2); n > 0 || now.empty(); --n) {
      auto at = now.begin() + upTo(int(now.size()) + 1);
      insertedSections.insert(now.insert(at, some(4))->front());
    }
    std::set<int> inserted;
    for (int id : moved) insert(id);
    for (int n = upTo(5); n > 0; --n) inserted.insert(insert(next_++));
    auto from = placesOf(before), to = placesOf(now);
    for (size_t s = 0; s < now.size(); ++s)
      if (std::any_of(now[s].begin(), now[s].end(), [&](int id) { return insertedSections.count(id); }))
        said.insertSection(int64_t(s));
    for (int id : inserted) said.insertItem(to[id]);
    for (int id : moved) said.moveItem(from[id], to[id]);
    return said;
  }
  Sections before, now;

 private:
  int upTo(int n) { return int(dice_() % unsigned(n)); }
  bool chance(int oneIn) { return upTo(oneIn) == 0; }
  std::vector<int> some(int most) {
    std::vector<int> items;
    for (int n = 1 + upTo(most); n > 0; --n) items.push_back(next_++);
    return items;
  }
  int insert(int id) {
    auto& section = now[size_t(upTo(int(now.size())))];
    section.insert(section.begin() + upTo(int(section.size()) + 1), id);
    return id;
  }
  std::mt19937 dice_;
  int next_ = 0;
};

TEST(ListUpdates, LeadEveryItemToItsNewPlace) {
  for (unsigned seed = 0; seed < 400; ++seed) {
    Editor editor(seed);
    for (int round = 0; round < 10; ++round) {
      auto said = editor.edit();
      said.validate(countsOf(editor.before), countsOf(editor.now));
      auto from = placesOf(editor.before), to = placesOf(editor.now);
      for (auto& [id, place] : from)
        ASSERT_EQ(said.newIndex(place), to.count(id) ? to[id] : ItemIndex()) << "seed " << seed << " item " << id;
      for (auto& [id, place] : to)
        ASSERT_EQ(said.oldIndex(place), from.count(id) ? from[id] : ItemIndex()) << "seed " << seed << " item " << id;
    }
  }
}

TEST(ListUpdates, RefuseWhatContradictsTheDataSource) {
  struct Case {
    const char* name;
    std::function<void(ListUpdate&)> say;
    ListUpdate::Counts now;
    const char* reason;
  } cases[] = {
      {"a row too many",
       [](auto& u) {
         u.insertItem({1, 0});
       },
       {2, 5},
       "section 1 has 5 items now, where 4 are expected"},
      {"nothing said", [](auto&) {}, {2, 2}, "section 1 has 2 items now, where 3 are expected"},
      {"a section less", [](auto&) {}, {2}, "there are 1 sections now, where 2 are expected"},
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
      {"a deleted section that never was", [](auto& u) { u.deleteSection(2); }, {2}, "section 2 is deleted, of 2"}};
  for (auto& c : cases) {
    ListUpdate said;
    c.say(said);
    try {
      said.validate({2, 3}, c.now);
      ADD_FAILURE() << c.name;
    } catch (const NSException& e) {
      EXPECT_NE(e.reason.find(c.reason), std::string::npos) << c.name << ": " << e.reason;
      EXPECT_EQ(e.name, NSInternalInconsistencyException);
    }
  }
}

}  // namespace
