// A set of names that stores only a hash of their lengths and last letters. This is enough to exclude most other names
// without a search.
#pragma once
#include "platform/Runtime/Key.h"

class NameFilter {
 public:
  void add(Key name) { bits_ |= bit(name); }
  bool mayContain(Key name) const { return bits_ & bit(name); }

 private:
  static uint64_t bit(Key name) {
    return name.empty() ? 0 : uint64_t(1) << ((name.size() * 7 + uint8_t(name.back())) & 63);
  }
  uint64_t bits_ = 0;
};
