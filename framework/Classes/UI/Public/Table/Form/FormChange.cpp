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
  explicit Places(const FormParts& parts) {
    for (size_t s = parts.size(); s-- > 0;)
      for (size_t r = parts[s].rows.size(); r-- > 0;)
        all_[key(parts[s], parts[s].rows[r])].push_back({int64_t(s), int64_t(r)});
  }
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
}  // namespace

FormChange::FormChange(const FormParts& before, const FormParts& now) {
  auto stay = sectionsThatStay(before, now);
  Places places(before);
  for (size_t s = 0; s < now.size(); ++s) {
    auto& part = now[s];
    auto& from = former.emplace_back();
    int64_t last = -1;  // of the rows that keep their order
    for (size_t r = 0; r < part.rows.size(); ++r) {
      ListPlace place{int64_t(s), int64_t(r)}, was = places.take(part, part.rows[r]);
      from.push_back(was);
      bool staysInOrder = was && was.section == stay[s] && was.item > last;
      if (staysInOrder)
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
