#include "framework/Classes/UI/Public/CollectionViewController/QWViewCellCache.h"

#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectNotifications.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QWViewCellCache)

Ref<QWViewCellCache> QWViewCellCache::sharedInstance() { return ::sharedInstance<QWViewCellCache>(); }
void QWViewCellCache::init() {
  super::init();
  observeNotificationNameSelector(this, UIApplicationDidReceiveMemoryWarningNotification, "clearCache");
}
void QWViewCellCache::dealloc() {
  unobserveNotifications(this);
  super::dealloc();
}

Ref<UIView> QWViewCellCache::reusableViewWithIdentifier(const String& identifier) const {
  return as<UIView>(views_->objectForKey(identifier));
}
void QWViewCellCache::setReusableViewForIdentifier(const Ref<UIView>& view, const String& identifier) {
  views_->setObjectForKey(view, identifier);
}
void QWViewCellCache::removeViewsOfItemsNamed(const String& name) {
  auto identifiers = views_->allKeys();
  for (auto& identifier : identifiers)
    if (as<NSString>(identifier)->containsString(Key(name))) views_->removeObjectForKey(identifier);
}
void QWViewCellCache::clearCache() { views_->removeAllObjects(); }
