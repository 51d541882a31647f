// The selectors of a node's children, by class or property name. Those with more conditions come first. Each node's
// selectors are linked to those of its parent, so a search only visits nodes that have a matching selector.
#pragma once
#include <unordered_map>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeItemFormat.h"

class QWCascadingTreeSelectors : public NSMutableDictionary {
  OBJECT(QWCascadingTreeSelectors, NSMutableDictionary)
  void init() override {}
  void reset(const Ref<QWCascadingTreeSelectors>& around, const Weak<NSMutableDictionary>& node);

  void insert(const Ref<QWCascadingTreeItemFormat>& format);

  const Ref<QWCascadingTreeSelectors>& parentSelectors() const { return parentSelectors_; }
  MutableDictionary node() const { return node_; }

  // Called when a new root replaces this one. Lookups from nodes inside the old root then continue in the new one.
  void setSuccessor(const Ref<QWCascadingTreeSelectors>& next);
  const QWCascadingTreeSelectors& latest() const;

  // Returns the first entry that a selector finds for the object or property. `entry` returns the value of a key, or
  // null.
  MutableDictionary findEntry(const Object& object, const String& propertyName,
                              FunctionRef<NSObject*(Key)> entry) const;

 private:
  const NSArray* selectorFormatsForProperty(const String& name) const;
  const NSArray* selectorFormatsForClass(const Class* c) const;

  Ref<QWCascadingTreeSelectors> parentSelectors_;
  Weak<NSMutableDictionary> node_;
  Ref<QWCascadingTreeSelectors> ownedSuccessor_;                     // keeps `successor_` alive
  std::atomic<QWCascadingTreeSelectors*> successor_{nullptr};        // the same object, which any thread may read
  std::unordered_map<const Class*, const NSArray*> formatsByClass_;  // the same lists, for faster lookups
};
