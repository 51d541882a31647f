// Views that are never shown: all items of one kind measure themselves in the same one. They go when memory runs low.
#pragma once
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UIView.h"

class QWViewCellCache : public NSObject {
  OBJECT(QWViewCellCache, NSObject)
  static Ref<QWViewCellCache> sharedInstance();
  void init() override;
  void dealloc() override;

  Ref<UIView> reusableViewWithIdentifier(const String& identifier) const;  // nothing when there is none
  void setReusableViewForIdentifier(const Ref<UIView>& view, const String& identifier);
  void removeViewsOfItemsNamed(const String& name);  // which their identifiers contain
  void clearCache();
  OPERATION("clearCache", clearCache)

 private:
  MutableDictionary views_ = make<NSMutableDictionary>();
};
