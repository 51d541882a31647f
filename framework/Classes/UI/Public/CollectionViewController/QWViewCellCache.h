// Caches views that are only used for measuring and never shown. All items with the same identifier are measured in the
// same view. A memory warning clears the cache.
#pragma once
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UIView.h"

class QWViewCellCache : public NSObject {
  OBJECT(QWViewCellCache, NSObject)
  static Ref<QWViewCellCache> sharedInstance();
  void init() override;
  void dealloc() override;

  Ref<UIView> reusableViewWithIdentifier(const String& identifier) const;  // null if there is none
  void setReusableViewForIdentifier(const Ref<UIView>& view, const String& identifier);
  void removeViewsOfItemsNamed(const String& name);  // removes all views whose identifier contains `name`
  void clearCache();
  OPERATION("clearCache", clearCache)

 private:
  MutableDictionary views_ = make<NSMutableDictionary>();
};
