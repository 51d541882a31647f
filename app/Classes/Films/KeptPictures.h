// The pictures that were seen last, or fetched in advance. They show at once when they come again: to read one from
// its file takes a few frames.
#pragma once
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Graphics/UIImage.h"

class KeptPictures {
 public:
  static void keep(const Ref<UIImage>& picture, const Ref<NSURL>& address);
  static Ref<UIImage> pictureFrom(const Ref<NSURL>& address);
};
