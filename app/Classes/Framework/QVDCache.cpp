#include "app/Classes/Framework/QVDCache.h"

#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Log.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QVDCache)

Ref<QVDCache> QVDCache::sharedCache() {
  static auto& one = *new Ref<QVDCache>(make<QVDCache>());
  return one;
}
void QVDCache::init() {
  setCachedObjects(make<NSMutableDictionary>());
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "applicationDidReceiveMemoryWarningNotification:", UIApplicationDidReceiveMemoryWarningNotification,
      nullptr);
}

void QVDCache::setImageForKey(const Ref<UIImage>& image, const Object& key) {
  if (!image) return assertionFailure("UIImage is nil.");
  cachedObjects()->setObjectForKey(image, key);
}
Ref<UIImage> QVDCache::imageForKey(const Object& key) const { return as<UIImage>(cachedObjects()[key]); }
void QVDCache::applicationDidReceiveMemoryWarningNotification(const Object&) { cachedObjects()->removeAllObjects(); }
