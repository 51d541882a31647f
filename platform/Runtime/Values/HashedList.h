// The storage of dictionaries and sets: entries in the order of their insertion, with a hash table to find them. A key
// must not change while it is stored, or it can't be found any more.
#pragma once
#include "platform/Runtime/Runtime.h"

class HashedList {
 public:
  struct Entry {
    Object key, value;
    size_t hash;
  };

  HashedList() = default;
  explicit HashedList(std::vector<Entry> entries);  // if a key occurs twice, the later value is used

  size_t count() const { return entries_.size() - gaps_; }
  const Entry* find(const Object& key) const;
  const Entry* find(const Object& key, size_t hash) const;  // for a key whose hash is known
  const Entry* find(std::string_view text) const;           // finds a string by its UTF-8 bytes
  const Entry* find(std::string_view text, size_t hash) const;
  void set(Object key, Object value);  // if the key is already there, only its value changes
  void set(Object key, Object value, size_t hash);
  void remove(const Entry* entry);
  void reserve(size_t count);

  // Skips the empty entries that `remove` leaves.
  class Iterator {
   public:
    Iterator(const Entry* at, const Entry* end) : at_(at), end_(end) { skip(); }
    const Entry& operator*() const { return *at_; }
    const Entry* operator->() const { return at_; }
    Iterator& operator++() {
      ++at_;
      skip();
      return *this;
    }
    friend bool operator==(const Iterator& a, const Iterator& b) { return a.at_ == b.at_; }

   private:
    void skip() {
      while (at_ != end_ && !at_->key) ++at_;
    }
    const Entry *at_, *end_;
  };
  Iterator begin() const { return {entries_.data(), entries_.data() + entries_.size()}; }
  Iterator end() const { return {entries_.data() + entries_.size(), entries_.data() + entries_.size()}; }

 private:
  template <class Same>
  const Entry* find(size_t hash, Same same) const;
  void addToTable(uint32_t entryNumber);
  void rebuildTable(size_t capacity);

  std::vector<Entry> entries_;  // removed entries are empty until the table is rebuilt
  // Entry numbers, starting with 1, at slots that depend on the hash. Empty for short lists.
  std::vector<uint32_t> table_;
  size_t gaps_ = 0;
};
