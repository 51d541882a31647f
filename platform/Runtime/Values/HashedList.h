// The storage of dictionaries and sets: entries in their order of insertion, found by hash.
#pragma once
#include "platform/Runtime/Runtime.h"

class HashedList {
 public:
  struct Entry {
    Object key, value;
    size_t hash;
  };

  HashedList() = default;
  explicit HashedList(std::vector<Entry> entries);  // of two with one key, the later value holds

  size_t count() const { return entries_.size() - gaps_; }
  const Entry* find(const Object& key) const;
  const Entry* find(const Object& key, size_t hash) const;  // when the key's hash is known
  const Entry* find(std::string_view text) const;           // a text with these bytes
  const Entry* find(std::string_view text, size_t hash) const;
  void set(Object key, Object value);  // an entry that is there keeps its key and its place
  void set(Object key, Object value, size_t hash);
  void remove(const Entry* entry);
  void reserve(size_t count);

  // Skips the gaps that removed entries leave.
  class Iterator {
   public:
    Walk(const Entry* at, const Entry* end) : at_(at), end_(end) { skip(); }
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
  void addToTable(uint32_t place);
  void rebuildTable(size_t room);

  std::vector<Entry> entries_;   // removed ones are empty until the next rebuild
  std::vector<uint32_t> table_;  // entry number + 1 by hash; short lists have none
  size_t gaps_ = 0;
};
