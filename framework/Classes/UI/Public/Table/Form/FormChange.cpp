#include "framework/Classes/UI/Public/Table/Form/FormChange.h"

#include <algorithm>
#include <map>

// Those that stay keep their order. For each section of now its place before; -1 for those that come.
std::vector<int64_t> FormChange::sectionsThatStay(const FormParts& before, const FormParts& now) {
  std::vector<int64_t> stay(now.size(), -1);
  size_t next = 0;
  for (size_t s = 0; s < now.size(); ++s) {
    auto at = next;
    while (at < before.size() && before[at].section != now[s].section) ++at;
    if (at == before.size()) {
      freshSections.push_back(int64_t(s));
      continue;
    }
    stay[s] = int64_t(at);
    for (; next < at; ++next) goneSections.push_back(int64_t(next));
    ++next;
  }
  for (; next < before.size(); ++next) goneSections.push_back(int64_t(next));
  return stay;
}

namespace {
// Where the rows stood that haven't been found again yet.
class Places {
 public:
  void add(const FormPart& part, ListPlace place) { all_[key(part, part.rows[size_t(place.item)])].push_back(place); }
  ListPlace take(const FormPart& part, const FormRow& row) {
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
  static Key key(const FormPart& part, const FormRow& row) {
    return row.own ? Key{row.own.root(), nullptr} : Key{part.section.root(), row.object.root()};
  }
  std::map<Key, std::vector<ListPlace>> all_;
};

// Most changes are small: the rows at both ends of a section that are as they were.
struct Ends {
  Ends() = default;
  Ends(const std::vector<FormRow>& before, const std::vector<FormRow>& now) {
    auto shorter = std::min(before.size(), now.size());
    while (first < shorter && before[first] == now[first]) ++first;
    while (last < shorter - first && before[before.size() - 1 - last] == now[now.size() - 1 - last]) ++last;
  }
  size_t first = 0, last = 0;
};
}  // namespace

FormChange::FormChange(const FormParts& before, const FormParts& now) {
  auto stay = sectionsThatStay(before, now);
  for (auto& part : now) former.emplace_back(part.rows.size());

  Places places;
  for (auto s = int64_t(before.size()); s-- > 0;) {
    auto& rows = before[size_t(s)].rows;
    Ends same;
    if (auto found = std::find(stay.begin(), stay.end(), s); found != stay.end()) {
      auto to = size_t(found - stay.begin());
      same = Ends(rows, now[to].rows);
      for (size_t r = 0; r < same.first; ++r) former[to][r] = {s, int64_t(r)};
      for (size_t r = 1; r <= same.last; ++r) former[to][former[to].size() - r] = {s, int64_t(rows.size() - r)};
    }
    for (auto r = rows.size() - same.last; r-- > same.first;) places.add(before[size_t(s)], {s, int64_t(r)});
  }

  for (size_t s = 0; s < now.size(); ++s) {
    int64_t last = -1;  // of the rows that keep their order
    for (size_t r = 0; r < now[s].rows.size(); ++r) {
      auto& was = former[s][r];
      if (was) continue;
      ListPlace place{int64_t(s), int64_t(r)};
      was = places.take(now[s], now[s].rows[r]);
      if (was && was.section == stay[s] && was.item > last)
        last = was.item;
      else if (was)
        moved.push_back({was, place});
      else if (stay[s] >= 0)
        fresh.push_back(place);
    }
  }

  auto isGone = [&](int64_t section) { return std::binary_search(goneSections.begin(), goneSections.end(), section); };
  places.eachLeft([&](ListPlace place) {
    if (!isGone(place.section)) gone.push_back(place);
  });
  std::sort(gone.begin(), gone.end());
}
