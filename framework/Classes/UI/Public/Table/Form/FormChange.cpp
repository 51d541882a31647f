#include "framework/Classes/UI/Public/Table/Form/FormChange.h"

#include <algorithm>
#include <map>

// Returns the previous index of each section in `current`, or -1 for a new section. Only sections that keep their order
// are matched: a section that has moved counts as removed and inserted.
std::vector<int64_t> FormChange::matchSections(const FormSnapshot& before, const FormSnapshot& current) {
  std::vector<int64_t> previousSections(current.size(), -1);
  size_t next = 0;
  for (size_t s = 0; s < current.size(); ++s) {
    auto match = next;
    while (match < before.size() && before[match].section != current[s].section) ++match;
    if (match == before.size()) {
      insertedSections.push_back(int64_t(s));
      continue;
    }
    previousSections[s] = int64_t(match);
    for (; next < match; ++next) removedSections.push_back(int64_t(next));
    ++next;
  }
  for (; next < before.size(); ++next) removedSections.push_back(int64_t(next));
  return previousSections;
}

namespace {
// The previous positions of rows that haven't been found in the new sections yet.
class UnmatchedRows {
 public:
  void add(const SectionSnapshot& section, ItemIndex position) {
    positions_[key(section, section.rows[size_t(position.item)])].push_back(position);
  }
  ItemIndex takePosition(const SectionSnapshot& section, const RowSnapshot& row) {
    auto found = positions_.find(key(section, row));
    if (found == positions_.end() || found->second.empty()) return {};
    auto position = found->second.back();  // the first of several positions, because the last ones were added first
    found->second.pop_back();
    return position;
  }
  template <class Use>
  void visitRemaining(Use use) const {
    for (auto& [key, unmatched] : positions_)
      for (auto position : unmatched) use(position);
  }

 private:
  using Key = std::pair<const NSObject*, const NSObject*>;
  static Key key(const SectionSnapshot& section, const RowSnapshot& row) {
    return row.fixedController ? Key{row.fixedController.root(), nullptr}
                               : Key{section.section.root(), row.object.root()};
  }
  std::map<Key, std::vector<ItemIndex>> positions_;
};

// The number of unchanged rows at the start and at the end of a section. Most changes are small, so only the few rows
// in between have to be matched.
struct UnchangedEnds {
  UnchangedEnds() = default;
  UnchangedEnds(const std::vector<RowSnapshot>& before, const std::vector<RowSnapshot>& current) {
    auto shorter = std::min(before.size(), current.size());
    while (first < shorter && before[first] == current[first]) ++first;
    while (last < shorter - first && before[before.size() - 1 - last] == current[current.size() - 1 - last]) ++last;
  }
  size_t first = 0, last = 0;
};
}  // namespace

FormChange::FormChange(const FormSnapshot& before, const FormSnapshot& current) {
  auto previousSections = matchSections(before, current);
  for (auto& section : current) previousPositions.emplace_back(section.rows.size());

  UnmatchedRows unmatched;
  for (auto s = int64_t(before.size()); s-- > 0;) {
    auto& rows = before[size_t(s)].rows;
    UnchangedEnds unchanged;
    if (auto found = std::find(previousSections.begin(), previousSections.end(), s); found != previousSections.end()) {
      auto to = size_t(found - previousSections.begin());
      unchanged = UnchangedEnds(rows, current[to].rows);
      for (size_t r = 0; r < unchanged.first; ++r) previousPositions[to][r] = {s, int64_t(r)};
      for (size_t r = 1; r <= unchanged.last; ++r)
        previousPositions[to][previousPositions[to].size() - r] = {s, int64_t(rows.size() - r)};
    }
    for (auto r = rows.size() - unchanged.last; r-- > unchanged.first;)
      unmatched.add(before[size_t(s)], {s, int64_t(r)});
  }

  for (size_t s = 0; s < current.size(); ++s) {
    int64_t last = -1;  // previous index of the last row that kept its order
    for (size_t r = 0; r < current[s].rows.size(); ++r) {
      auto& previous = previousPositions[s][r];
      if (previous) continue;
      ItemIndex position{int64_t(s), int64_t(r)};
      previous = unmatched.takePosition(current[s], current[s].rows[r]);
      if (previous && previous.section == previousSections[s] && previous.item > last)
        last = previous.item;
      else if (previous)
        movedRows.push_back({previous, position});
      else if (previousSections[s] >= 0)
        insertedRows.push_back(position);
    }
  }

  auto isRemoved = [&](int64_t section) {
    return std::binary_search(removedSections.begin(), removedSections.end(), section);
  };
  unmatched.visitRemaining([&](ItemIndex position) {
    if (!isRemoved(position.section)) removedRows.push_back(position);
  });
  std::sort(removedRows.begin(), removedRows.end());
}
