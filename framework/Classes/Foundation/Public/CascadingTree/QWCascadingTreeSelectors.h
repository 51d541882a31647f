// The selectors of a node's children, by class or property name. Selectors with more conditions come first. They are
// linked to the selectors of the node's parent, so a search can skip ancestors without a matching selector.
#pragma once
#include <unordered_map>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeItemFormat.h"

class QWCascadingTreeSelectors : public NSMutableDictionary {
  OBJECT(QWCascadingTreeSelectors, NSMutableDictionary)
  void init() override {}
  void reset(const Ref<QWCascadingTreeSelectors>& parent, const Weak<NSMutableDictionary>& node);

  void insert(const Ref<QWCascadingTreeItemFormat>& format);

  const Ref<QWCascadingTreeSelectors>& parentSelectors() const { return parentSelectors_; }
  MutableDictionary node() const { return node_; }

  // Called when a reloaded tree replaces the one with this root. Nodes of the old tree then continue their lookups in
  // the new root.
  void setSuccessor(const Ref<QWCascadingTreeSelectors>& next);
  const QWCascadingTreeSelectors& latest() const;

  // Returns the first entry that a selector finds for the object or property. `entry` must return the value of a key,
  // or null.
  MutableDictionary findEntry(const Object& object, const String& propertyName,
                              FunctionRef<NSObject*(Key)> entry) const;

 private:
  const NSArray* selectorsForProperty(const String& name) const;
  const NSArray* selectorsForClass(const Class* c) const;

  Ref<QWCascadingTreeSelectors> parentSelectors_;
  Weak<NSMutableDictionary> node_;
  Ref<QWCascadingTreeSelectors> ownedSuccessor_;               // retains `successor_`
  std::atomic<QWCascadingTreeSelectors*> successor_{nullptr};  // the same object, for reading in any thread
  // Contains the same lists as the entries, but finds the list for a class faster.
  std::unordered_map<const Class*, const NSArray*> formatsByClass_;
};
