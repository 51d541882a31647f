// Functions that draw the background of bars, and create the views of their items. Internal to this folder.
#pragma once
#include "platform/UIKit/Bars/UIBarButtonItem.h"

struct BarBackground {
  UIBarStyle style;
  bool translucent;
  Ref<UIColor> color;             // replaces the colour of `style`
  Ref<UIImage> image;             // replaces the colour
  bool lineAtTop;                 // true for bars at the bottom, whose upper edge touches the content
  Ref<UIImage> shadow = nullptr;  // drawn at the lower edge, instead of the line
  void draw(CGRect bounds) const;

  static Ref<UIColor> textColor(UIBarStyle style);
};

// Blurs the content behind a translucent bar.
void setBackgroundBlur(UIView& bar, bool translucent);

// Return icons in the given colour. `systemItemIcon` returns null for system items that are shown as a word, such as
// "Done".
Ref<UIImage> systemItemIcon(UIBarButtonSystemItem item, const Ref<UIColor>& color);
Ref<UIImage> backIcon(const Ref<UIColor>& color);

bool isSpace(const UIBarButtonItem& item);

// Adds the views of the items to `parent` in a row, and returns the x coordinate where the row ends. Flexible spaces
// share the remaining width. Buttons wider than `widest` truncate their titles.
CGFloat layOutBarItems(UIView& parent, const Array& items, CGRect area, bool fromTheRight,
                       const Ref<UIBarItemOwner>& owner, CGFloat widest);
