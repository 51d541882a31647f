// A QWProperty with a path such as "owner.name" keeps the owner that it found when it was created. A row that edits a
// property therefore has a FollowedPath, which sets a new QWProperty as the row's value when the path leads to another
// owner.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"

class QWTableViewCellController;

class PropertyPathObserver {
 public:
  FollowedPath() = default;
  FollowedPath(const PropertyPathObserver&) = delete;
  ~FollowedPath();
  void observe(const Ref<QWProperty>& property, QWTableViewCellController* row);  // replaces the previous one

 private:
  String context_;  // of the binding; null before the first one
};
