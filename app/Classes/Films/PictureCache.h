// Keeps the latest pictures decoded in memory, since reading one from its file would take a few frames.
#pragma once
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Graphics/UIImage.h"

class PictureCache {
 public:
  static void store(const Ref<UIImage>& picture, const Ref<NSURL>& address);
  static Ref<UIImage> pictureFrom(const Ref<NSURL>& address);
};
