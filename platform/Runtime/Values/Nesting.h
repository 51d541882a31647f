// Collections can contain each other in a cycle, or contain the same collection many times. These functions limit the
// work of comparing, hashing and describing all their contents.
#pragma once
#include "platform/Runtime/NSObject.h"

// Compares the contents of two collections by calling `compare`. Collections that are nested too deeply, for example in
// a cycle, aren't equal.
bool haveEqualContents(const NSObject& a, const NSObject& b, FunctionRef<bool()> compare);

// Describes the contents of a collection by calling `describe`. Returns three dots if the collection is nested too
// deeply, or if the whole text would be too long.
String describeContents(FunctionRef<std::string()> describe);

// Limits how many objects are hashed in nested collections. `size` is the number of objects to hash in this one. The
// collections inside them share the remaining budget equally, so equal collections always hash the same objects.
class HashedContents {
 public:
  explicit HashedContents(size_t count) : size_(count < budget ? count : budget), outerBudget_(budget) {
    budget /= size_ + 1;
  }
  ~HashedContents() { budget = outerBudget_; }
  HashedContents(const HashedContents&) = delete;
  size_t size() const { return size_; }

 private:
  static inline thread_local size_t budget = 4096;
  size_t size_, outerBudget_;
};
