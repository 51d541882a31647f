// What all bars are made of: their background, and the views for their items. For the sources of bars only.
#pragma once
#include "platform/UIKit/Bars/UIBarButtonItem.h"

struct BarLook {
  UIBarStyle style;
  bool translucent;
  Ref<UIColor> color;             // in place of the style's
  Ref<UIImage> image;             // in place of any colour
  bool lineAtTop;                 // towards the content
  Ref<UIImage> shadow = nullptr;  // in place of the line at the lower edge
  void draw(CGRect bounds) const;

  static Ref<UIColor> textColor(UIBarStyle style);
};

// What lies under a translucent bar shows through it, blurred.
void setBackgroundBlur(UIView& bar, bool translucent);

// A sign of the system, or any image, in one colour.
Ref<UIImage> systemItemIcon(UIBarButtonSystemItem item, const Ref<UIColor>& color);  // empty for those that are words
Ref<UIImage> backIcon(const Ref<UIColor>& color);
Ref<UIImage> tintedImage(const Ref<UIImage>& image, const Ref<UIColor>& color);

bool isSpace(const UIBarButtonItem& item);

// Shows items beside each other in the parent, and answers where they end. Spaces that are flexible share what is left.
// A button with a longer title than the widest shortens it.
CGFloat layOutBarItems(UIView& parent, const Array& items, CGRect room, bool fromTheRight,
                       const Ref<UIBarItemOwner>& owner, CGFloat widest);
