// The position of an item in nested lists. Most paths have two indexes: a section and a row.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSIndexPath : public NSObject {
  OBJECT(NSIndexPath, NSObject)
  void init() override {}
  void init(std::vector<int64_t> indexes) { indexes_ = std::move(indexes); }
  static Ref<NSIndexPath> indexPathForRowInSection(int64_t row, int64_t section);

  size_t length() const { return indexes_.size(); }
  int64_t indexAtPosition(size_t position) const;  // returns NSNotFound if the path is shorter
  int64_t section() const { return indexAtPosition(0); }
  int64_t row() const { return indexAtPosition(1); }
  int64_t item() const { return row(); }
  int compare(const Ref<NSIndexPath>& other) const;

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override { return self(); }

 private:
  std::vector<int64_t> indexes_;
};
using IndexPath = Ref<NSIndexPath>;
