// Lists, sets and dictionaries may hold each other in a circle, or one of them in a great many places. Who compares,
// hashes or describes all that they hold comes to an end here, and soon.
#pragma once
#include "platform/Runtime/NSObject.h"

// Compares what two of them hold, each pair once. Those that go on without end are no equals.
bool haveEqualContents(const NSObject& a, const NSObject& b, Passing<bool()> compare);

// Describes what one holds. Three dots stand for what is too deep or too much to be read.
String describeContents(Passing<std::string()> describe);

// While one is hashed: how many of its objects have a say. Each of them then looks at its part of the rest, so that
// equal ones look at the same, wherever they stand. What is in a set, or is a key, has to stay as it is: it would not
// be found again.
class HashedContents {
 public:
  explicit HashedContents(size_t count) : size_(count < room ? count : room), former_(room) { room /= size_ + 1; }
  ~HashedContents() { room = former_; }
  HashedContents(const HashedContents&) = delete;
  size_t size() const { return size_; }

 private:
  static inline thread_local size_t room = 4096;
  size_t size_, former_;
};
