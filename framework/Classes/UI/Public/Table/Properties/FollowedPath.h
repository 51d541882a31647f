// A property stays with the object to which its path led when it was made. A row that edits one keeps a FollowedPath,
// which gives it the property anew whenever the path leads to another object, or to none.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"

class QWTableViewCellController;

class FollowedPath {
 public:
  FollowedPath() = default;
  FollowedPath(const FollowedPath&) = delete;
  ~FollowedPath();
  void observe(const Ref<QWProperty>& property, QWTableViewCellController* row);  // in place of the former one

 private:
  String context_;  // of the binding, when there was one
};
