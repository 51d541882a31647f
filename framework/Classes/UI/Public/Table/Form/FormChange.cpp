#include "framework/Classes/UI/Public/Table/Form/FormChange.h"

#include <algorithm>
#include <map>

// Those that stay keep their order. For each section of now its place before; -1 for those that come.
std::vector<int64_t> FormChange::matchSections(const FormSnapshot& before, const FormSnapshot& now) {
  std::vector<int64_t> stay(now.size(), -1);
  size_t next = 0;
  for (size_t s = 0; s < now.size(); ++s) {
    auto at = next;
    while (at < before.size() && before[at].section != now[s].section) ++at;
    if (at == before.size()) {
      insertedSections.push_back(int64_t(s));
      continue;
    }
    stay[s] = int64_t(at);
    for (; next < at; ++next) removedSections.push_back(int64_t(next));
    ++next;
  }
  for (; next < before.size(); ++next) removedSections.push_back(int64_t(next));
  return stay;
}

namespace {
// Where the rows stood that haven't been found again yet.
class Places {
 public:
  void add(const SectionSnapshot& part, ListPlace place) {
    all_[key(part, part.rows[size_t(place.item)])].push_back(place);
  }
  ListPlace take(const SectionSnapshot& part, const RowSnapshot& row) {
    auto found = all_.find(key(part, row));
    if (found == all_.end() || found->second.empty()) return {};
    auto place = found->second.back();  // the first one, of an object that stands there more than once
    found->second.pop_back();
    return place;
  }
  template <class Use>
  void eachLeft(Use use) const {
    for (auto& [key, places] : all_)
      for (auto place : places) use(place);
  }

 private:
  using Key = std::pair<const NSObject*, const NSObject*>;
  static Key key(const SectionSnapshot& part, const RowSnapshot& row) {
    return row.fixedController ? Key{row.fixedController.root(), nullptr} : Key{part.section.root(), row.object.root()};
  }
  std::map<Key, std::vector<ListPlace>> all_;
};

// Most changes are small: the rows at both ends of a section that are as they were.
struct Ends {
  Ends() = default;
  Ends(const std::vector<RowSnapshot>& before, const std::vector<RowSnapshot>& now) {
    auto shorter = std::min(before.size(), now.size());
    while (first < shorter && before[first] == now[first]) ++first;
    while (last < shorter - first && before[before.size() - 1 - last] == now[now.size() - 1 - last]) ++last;
  }
  size_t first = 0, last = 0;
};
}  // namespace

FormChange::FormChange(const FormSnapshot& before, const FormSnapshot& now) {
  auto stay = matchSections(before, now);
  for (auto& part : now) previousPositions.emplace_back(part.rows.size());

  Places places;
  for (auto s = int64_t(before.size()); s-- > 0;) {
    auto& rows = before[size_t(s)].rows;
    Ends same;
    if (auto found = std::find(stay.begin(), stay.end(), s); found != stay.end()) {
      auto to = size_t(found - stay.begin());
      same = Ends(rows, now[to].rows);
      for (size_t r = 0; r < same.first; ++r) previousPositions[to][r] = {s, int64_t(r)};
      for (size_t r = 1; r <= same.last; ++r)
        previousPositions[to][previousPositions[to].size() - r] = {s, int64_t(rows.size() - r)};
    }
    for (auto r = rows.size() - same.last; r-- > same.first;) places.add(before[size_t(s)], {s, int64_t(r)});
  }

  for (size_t s = 0; s < now.size(); ++s) {
    int64_t last = -1;  // of the rows that keep their order
    for (size_t r = 0; r < now[s].rows.size(); ++r) {
      auto& was = previousPositions[s][r];
      if (was) continue;
      ListPlace place{int64_t(s), int64_t(r)};
      was = places.take(now[s], now[s].rows[r]);
      if (was && was.section == stay[s] && was.item > last)
        last = was.item;
      else if (was)
        movedRows.push_back({was, place});
      else if (stay[s] >= 0)
        insertedRows.push_back(place);
    }
  }

  auto isGone = [&](int64_t section) {
    return std::binary_search(removedSections.begin(), removedSections.end(), section);
  };
  places.eachLeft([&](ListPlace place) {
    if (!isGone(place.section)) removedRows.push_back(place);
  });
  std::sort(removedRows.begin(), removedRows.end());
}
