// Lists, sets and dictionaries may hold each other in a circle. Each that compares what it holds counts as a level, and
// those that go on without end are no equals.
#pragma once

class Comparing {
 public:
  Comparing() { ++levels; }
  ~Comparing() { --levels; }
  Comparing(const Comparing&) = delete;
  bool isTooDeep() const { return levels > 1000; }

 private:
  static inline thread_local int levels = 0;
};
