// Updates a row that edits a property with a path, such as "owner.name". A QWProperty keeps the owner that it found
// when it was created. When the path leads to another owner, the observer therefore sets a new QWProperty as the row's
// value.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"

class QWTableViewCellController;

class PropertyPathObserver {
 public:
  PropertyPathObserver() = default;
  PropertyPathObserver(const PropertyPathObserver&) = delete;
  ~PropertyPathObserver();
  void observe(const Ref<QWProperty>& property, QWTableViewCellController* row);  // replaces the observed property

 private:
  String context_;  // the binding context; null before the first binding
};
