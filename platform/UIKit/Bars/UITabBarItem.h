// The title, the images and the badge of a tab.
#pragma once
#include "platform/UIKit/Bars/UIBarItem.h"

class UITabBarItem : public UIBarItem {
  OBJECT(UITabBarItem, UIBarItem)
  void init(const String& title, const Ref<UIImage>& image, int64_t tag);
  PROPERTY(Ref<UIImage>, selectedImage, setSelectedImage)
  PROPERTY(String, badgeValue, setBadgeValue, Copy)
};
