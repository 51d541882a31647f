#include "platform/Runtime/Values/HashedList.h"

#include <algorithm>
#include <bit>

#include "platform/Runtime/Peek.h"
#include "platform/Runtime/Values/NSString.h"

static constexpr size_t longestWithoutPlaces = 8;

// Where to look first. It differs from run to run, so that nobody can choose keys that all meet in one place.
static size_t firstPlace(size_t hash, size_t mask) {
  static const char inThisRun = 0;
  return hash * (reinterpret_cast<size_t>(&inThisRun) * 0x9E3779B97F4A7C15 | 1) >> 32 & mask;
}

template <class Same>
const HashedList::Entry* HashedList::find(size_t hash, Same same) const {
  if (table_.empty()) {
    for (auto& e : entries_)
      if (e.hash == hash && e.key && same(e.key)) return &e;
    return nullptr;
  }
  size_t mask = table_.size() - 1;
  for (size_t at = firstPlace(hash, mask); table_[at]; at = (at + 1) & mask)
    if (auto& e = entries_[table_[at] - 1]; e.hash == hash && e.key && same(e.key)) return &e;
  return nullptr;
}
const HashedList::Entry* HashedList::find(const Object& key) const {
  return key && !entries_.empty() ? find(key, key->hash()) : nullptr;
}
const HashedList::Entry* HashedList::find(const Object& key, size_t hash) const {
  return find(hash, [&](const Object& k) { return equal(k, key); });
}
const HashedList::Entry* HashedList::find(std::string_view text) const {
  return text.data() && !entries_.empty() ? find(text, hashOf(text)) : nullptr;
}
const HashedList::Entry* HashedList::find(std::string_view text, size_t hash) const {
  return find(hash, [&](const Object& k) {
    auto key = peek<NSString>(k);
    return key && key->utf8() == text;
  });
}

// Stops at the first key that comes again: thousands of one key would each look for a place behind all others.
HashedList::HashedList(std::vector<Entry> entries) {
  rebuildTable(entries.size());  // makes room for their places
  entries_ = std::move(entries);
  auto isNew = [&](auto& e) {
    auto known = find(e.key, e.hash);
    return !known || known == &e;
  };
  uint32_t placed = 0;
  for (; placed < entries_.size() && isNew(entries_[placed]); ++placed)
    if (!table_.empty()) addToTable(placed + 1);
  if (placed == entries_.size()) return;
  auto all = std::exchange(entries_, {});
  rebuildTable(all.size());
  for (auto& e : all) set(std::move(e.key), std::move(e.value), e.hash);
}

void HashedList::set(Object key, Object value) {
  size_t hash = key->hash();
  set(std::move(key), std::move(value), hash);
}
void HashedList::set(Object key, Object value, size_t hash) {
  if (auto e = const_cast<Entry*>(find(key, hash))) {
    std::swap(e->value, value);  // the old value goes after the new one is in place
    return;
  }
  if (!table_.empty() ? entries_.size() * 2 >= table_.size() : entries_.size() >= longestWithoutPlaces)
    rebuildTable(count() + 1);
  entries_.push_back({std::move(key), std::move(value), hash});
  if (!table_.empty()) addToTable(uint32_t(entries_.size()));
}
void HashedList::remove(const Entry* entry) {
  if (!entry) return;
  auto gone = std::exchange(*const_cast<Entry*>(entry), {{}, {}, 0});
  ++gaps_;
  if (count() == 0) {
    entries_.clear();
    table_.clear();
    gaps_ = 0;
  }
}
void HashedList::reserve(size_t count) {
  entries_.reserve(count);
  if (count > longestWithoutPlaces && table_.size() < count * 2) rebuildTable(count);
}

void HashedList::addToTable(uint32_t place) {
  size_t mask = table_.size() - 1, at = firstPlace(entries_[place - 1].hash, mask);
  while (table_[at]) at = (at + 1) & mask;
  table_[at] = place;
}
void HashedList::rebuildTable(size_t room) {
  if (gaps_) std::erase_if(entries_, [](auto& e) { return !e.key; });
  gaps_ = 0;
  table_.assign(room > longestWithoutPlaces ? std::bit_ceil(room * 3) : 0, 0);
  if (!table_.empty())
    for (uint32_t i = 1; i <= entries_.size(); ++i) addToTable(i);
}
