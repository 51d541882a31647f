// Returns the attributes of a text that has a single font and color.
#pragma once
#include "platform/Graphics/TextLayout.h"
#include "platform/Runtime/Values/NSDictionary.h"

inline Dictionary textAttributes(const Ref<UIFont>& font, const Ref<UIColor>& color) {
  auto attributes = make<NSMutableDictionary>();
  if (font) attributes->setObjectForKey(font, NSFontAttributeName);
  if (color) attributes->setObjectForKey(color, NSForegroundColorAttributeName);
  return attributes;
}
