// A set of list indexes in ascending order. It is stored as ranges of consecutive indexes, called runs.
#pragma once
#include "platform/Runtime/Values/NSRange.h"
#include "platform/Runtime/Values/NSString.h"

class NSIndexSet : public NSObject {
  OBJECT(NSIndexSet, NSObject)
  void init() override {}
  void init(uint64_t index) { init(NSRange{index, 1}); }
  void init(NSRange range);
  void init(std::initializer_list<uint64_t> indexes);
  void init(const std::vector<uint64_t>& indexes);

  size_t count() const;
  uint64_t firstIndex() const { return first_.length ? first_.location : NSNotFound; }
  uint64_t lastIndex() const;
  uint64_t indexGreaterThanIndex(uint64_t index) const;

  // Visits all indexes in ascending order: for (auto index : *indexes)
  class Iterator {
   public:
    using iterator_category = std::input_iterator_tag;
    using value_type = uint64_t;
    using difference_type = ptrdiff_t;
    using pointer = const uint64_t*;
    using reference = uint64_t;

    uint64_t operator*() const { return set_->rangeAt(run_).location + step_; }
    Iterator& operator++() {
      if (++step_ == set_->rangeAt(run_).length) step_ = 0, ++run_;
      return *this;
    }
    friend bool operator==(const Iterator&, const Iterator&) = default;

   private:
    friend class NSIndexSet;
    Iterator(const NSIndexSet* set, size_t run) : set_(set), run_(run) {}
    const NSIndexSet* set_;
    size_t run_;
    uint64_t step_ = 0;
  };
  Iterator begin() const { return {this, 0}; }
  Iterator end() const { return {this, rangeCount()}; }

  size_t rangeCount() const { return first_.length ? 1 + more_.size() : 0; }
  const NSRange& rangeAt(size_t i) const { return i ? more_[i - 1] : first_; }

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return count() * 31 + firstIndex(); }
  String description() const override;
  Object copy() const override { return self(); }
  Object mutableCopy() const override;

 protected:
  void add(NSRange range);  // adds a range anywhere, and joins runs that touch
  void remove(NSRange range);
  void setRuns(std::vector<NSRange> runs);

  NSRange first_;  // stored apart from `more_`, because most sets have only one run and then need no vector
  std::vector<NSRange> more_;
};

class NSMutableIndexSet : public NSIndexSet {
  OBJECT(NSMutableIndexSet, NSIndexSet)
  void addIndex(uint64_t index) { add({index, 1}); }
  void addIndexesInRange(NSRange range) { add(range); }
  void addIndexes(const IndexSet& indexes);
  void removeAllIndexes() { setRuns({}); }
  // Adds `by` to `from` and all higher indexes. If `by` is negative, indexes that would be overwritten are removed
  // first.
  void shiftIndexesStartingAtIndexBy(uint64_t from, int64_t by);
  Object copy() const override;
};
