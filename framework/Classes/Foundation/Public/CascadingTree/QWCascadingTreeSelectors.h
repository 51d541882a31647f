// The selectors that lead to the children of a node: lists by class or by property name, those with more conditions
// first. They lead on to the selectors around, so that a search passes by the nodes that have nothing for it.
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

  // When a root gives way to the next one, nodes that lie in it find that from here.
  void setSuccessor(const Ref<QWCascadingTreeSelectors>& next);
  const QWCascadingTreeSelectors& latest() const;

  // The first entry that a selector leads to. They are read through a function: entry(key) answers null for none.
  MutableDictionary findEntry(const Object& object, const String& propertyName, Passing<NSObject*(Key)> entry) const;

 private:
  const NSArray* formatsForProperty(const String& name) const;
  const NSArray* formatsForClass(const Class* c) const;

  Ref<QWCascadingTreeSelectors> parentSelectors_;
  Weak<NSMutableDictionary> node_;
  Ref<QWCascadingTreeSelectors> ownedSuccessor_;               // kept for as long as these are
  std::atomic<QWCascadingTreeSelectors*> successor_{nullptr};  // the same, once it can be read on every thread
  std::unordered_map<const Class*, const NSArray*>
      formatsByClass_;  // the same lists, found without an owning reference
};
