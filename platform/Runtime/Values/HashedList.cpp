#include "platform/Runtime/Values/HashedList.h"

#include <algorithm>
#include <bit>

#include "platform/Runtime/Peek.h"
#include "platform/Runtime/Values/NSString.h"

static constexpr size_t maxCountWithoutTable = 8;

// Returns the slot where the search for a hash starts. It is different each time the program runs, so nobody can
// prepare keys with different hashes that all start at the same slot.
static size_t firstSlot(size_t hash, size_t mask) {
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
  for (size_t slot = firstSlot(hash, mask); table_[slot]; slot = (slot + 1) & mask)
    if (auto& e = entries_[table_[slot] - 1]; e.hash == hash && e.key && same(e.key)) return &e;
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

// Adds the entries to the table until a key occurs twice. Then it starts again and merges equal keys. Adding the rest
// first would be slow, because thousands of equal keys would all compete for the same slot.
HashedList::HashedList(std::vector<Entry> entries) {
  rebuildTable(entries.size());  // allocates the table
  entries_ = std::move(entries);
  auto isFirstOfItsKey = [&](auto& e) {
    auto found = find(e.key, e.hash);
    return !found || found == &e;
  };
  uint32_t indexed = 0;
  for (; indexed < entries_.size() && isFirstOfItsKey(entries_[indexed]); ++indexed)
    if (!table_.empty()) addToTable(indexed + 1);
  if (indexed == entries_.size()) return;
  auto unindexed = std::exchange(entries_, {});
  rebuildTable(unindexed.size());
  for (auto& e : unindexed) set(std::move(e.key), std::move(e.value), e.hash);
}

void HashedList::set(Object key, Object value) {
  size_t hash = key->hash();
  set(std::move(key), std::move(value), hash);
}
void HashedList::set(Object key, Object value, size_t hash) {
  if (auto e = const_cast<Entry*>(find(key, hash))) {
    std::swap(e->value, value);  // the old value is destroyed only after the new one is stored
    return;
  }
  if (!table_.empty() ? entries_.size() * 2 >= table_.size() : entries_.size() >= maxCountWithoutTable)
    rebuildTable(count() + 1);
  entries_.push_back({std::move(key), std::move(value), hash});
  if (!table_.empty()) addToTable(uint32_t(entries_.size()));
}
void HashedList::remove(const Entry* entry) {
  if (!entry) return;
  auto removed = std::exchange(*const_cast<Entry*>(entry), {{}, {}, 0});
  ++gaps_;
  if (count() == 0) {
    entries_.clear();
    table_.clear();
    gaps_ = 0;
  }
}
void HashedList::reserve(size_t count) {
  entries_.reserve(count);
  if (count > maxCountWithoutTable && table_.size() < count * 2) rebuildTable(count);
}

void HashedList::addToTable(uint32_t entryNumber) {
  size_t mask = table_.size() - 1, slot = firstSlot(entries_[entryNumber - 1].hash, mask);
  while (table_[slot]) slot = (slot + 1) & mask;
  table_[slot] = entryNumber;
}
void HashedList::rebuildTable(size_t capacity) {
  if (gaps_) std::erase_if(entries_, [](auto& e) { return !e.key; });
  gaps_ = 0;
  table_.assign(capacity > maxCountWithoutTable ? std::bit_ceil(capacity * 3) : 0, 0);
  if (!table_.empty())
    for (uint32_t i = 1; i <= entries_.size(); ++i) addToTable(i);
}
