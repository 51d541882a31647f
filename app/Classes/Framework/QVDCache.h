// Caches images by key until the system reports low memory.
#pragma once
#include "platform/Graphics/UIImage.h"
#include "platform/Runtime/Values/Values.h"

class QVDCache : public NSObject {
  OBJECT(QVDCache, NSObject)
  static Ref<QVDCache> sharedCache();
  void init() override;

  PROPERTY(MutableDictionary, cachedObjects, setCachedObjects)
  void setImageForKey(const Ref<UIImage>& image, const Object& key);
  Ref<UIImage> imageForKey(const Object& key) const;

  void applicationDidReceiveMemoryWarningNotification(const Object& notification);
  OPERATION("applicationDidReceiveMemoryWarningNotification:", applicationDidReceiveMemoryWarningNotification)
};
