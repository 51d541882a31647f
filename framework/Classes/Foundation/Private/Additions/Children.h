// Operations that edit the subviews of a view, or the sublayers of a layer, like a list.
#pragma once
#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "platform/Runtime/Values/Values.h"

template <class T, auto list, auto add, auto insertAtIndex, auto removeFromParent>
struct Children {
  // Inserts one object after the other, so each index refers to a list that already contains the previous objects.
  static void insertObjectsAtIndexes(T& parent, const Array& objects, const IndexSet& indexes) {
    size_t next = 0;
    for (auto index : *indexes)
      if (auto child = requireChild(objects->objectAtIndex(next++))) (parent.*insertAtIndex)(child, index);
  }
  static void removeObjectsAtIndexes(T& parent, const IndexSet& indexes) {
    remove((parent.*list)()->objectsAtIndexes(indexes));
  }
  static void removeAllObjects(T& parent) { remove((parent.*list)()->copied()); }

  // Also accepts dictionaries, which are converted to children.
  static void replace(T& parent, const Array& children) {
    // Copied, because `children` may be the parent's own list.
    auto newChildren = children ? children->copied() : arrayOf();
    removeAllObjects(parent);
    for (auto& child : *newChildren) {
      auto description = as<NSDictionary>(child);
      auto made = description ? as<T>(objectFromDictionary(T::theClass(), description)) : requireChild(child);
      if (made) (parent.*add)(made);
    }
  }

 private:
  static Ref<T> requireChild(const Object& child) {
    auto fitting = as<T>(child);
    if (!fitting) assertionFailure("Non supported format");
    return fitting;
  }
  static void remove(const Array& children) {
    for (auto& child : *children) (*as<T>(child).*removeFromParent)();
  }
};
