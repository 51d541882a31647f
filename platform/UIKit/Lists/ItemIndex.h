// The section and the number of an item in a list. Lists use it internally, while their public functions use
// `NSIndexPath`.
#pragma once
#include <compare>

#include "platform/Runtime/Values/NSIndexPath.h"

struct ItemIndex {
  int64_t section = -1, item = -1;  // -1 stands for no item

  static ItemIndex of(const IndexPath& path) {
    return path && path->length() == 2 ? ItemIndex{path->section(), path->item()} : ItemIndex();
  }
  IndexPath path() const { return *this ? NSIndexPath::indexPathForRowInSection(item, section) : nullptr; }
  explicit operator bool() const { return section >= 0 && item >= 0; }
  friend auto operator<=>(const ItemIndex&, const ItemIndex&) = default;
};
