// The position of an item in a list. Lists use it internally, while their public functions use `NSIndexPath`.
#pragma once
#include <compare>

#include "platform/Runtime/Values/NSIndexPath.h"

struct ListPlace {
  int64_t section = -1, item = -1;  // -1 stands for no item

  static ListPlace of(const IndexPath& path) {
    return path && path->length() == 2 ? ListPlace{path->section(), path->item()} : ListPlace();
  }
  IndexPath path() const { return *this ? NSIndexPath::indexPathForRowInSection(item, section) : nullptr; }
  explicit operator bool() const { return section >= 0 && item >= 0; }
  friend auto operator<=>(const ListPlace&, const ListPlace&) = default;
};
