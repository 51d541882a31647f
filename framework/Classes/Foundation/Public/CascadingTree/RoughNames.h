// A set of names that knows them by their length, their last letter and the case of their first alone: enough to tell
// at a glance that most others are not in it. Classes, whose names are many, leave those of properties apart.
#pragma once
#include "platform/Runtime/Key.h"

class RoughNames {
 public:
  void add(Key name) { bits_ |= bit(name); }
  void add(RoughNames others) { bits_ |= others.bits_; }
  bool mayHold(Key name) const { return bits_ & bit(name); }

 private:
  static uint32_t bit(Key name) {
    constexpr uint8_t lower = 'a' - 'A';
    return name.empty() ? 0 : uint32_t(1) << (((name.size() * 7 + uint8_t(name.back())) & 15) | (name[0] & lower) / 2);
  }
  uint32_t bits_ = 0;
};
