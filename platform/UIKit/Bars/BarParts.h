// What all bars are made of: their background, and the views for their items. For the sources of bars only.
#pragma once
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Controls/UIButton.h"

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

// A sign of the system, or any image, in one colour.
Ref<UIImage> barSign(UIBarButtonSystemItem item, const Ref<UIColor>& color);  // empty for those that are words
Ref<UIImage> backSign(const Ref<UIColor>& color);
Ref<UIImage> inOneColor(const Ref<UIImage>& image, const Ref<UIColor>& color);

// The button that stands for an item.
class BarButton : public UIButton {
  OBJECT(BarButton, UIButton)
  static Ref<BarButton> buttonFor(const Ref<UIBarButtonItem>& item);
  static Ref<BarButton> backButton(const String& title, const Object& target, Selector action);
  void tintColorDidChange() override;
  void press();
  OPERATION("press", press)

 private:
  void showSign();
  Ref<UIBarButtonItem> item_;  // none for the way back
};

bool isSpace(const UIBarButtonItem& item);

// Shows items beside each other in the parent, and answers where they end. Spaces that are flexible share what is left.
CGFloat layOutBarItems(UIView& parent, const Array& items, CGRect room, bool fromTheRight,
                       const Ref<UIBarItemOwner>& owner);
