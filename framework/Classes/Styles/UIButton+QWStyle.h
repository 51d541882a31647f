// Makes the images, colors and titles of a button's states properties that style sheets can set by name.
//
//   "UIButton" : { "defaultTitle" : "kPlay", "highlightedTextColor" : "0xFFCC66", "fontSize" : 17 }
//   highlightedImage.set(*button, image);
#pragma once
#include "framework/Classes/Styles/ControlLook.h"
#include "platform/UIKit/Controls/UIButton.h"

// Makes the button wide enough for its content, but never narrower than before. The height only changes if it was zero.
void resizeToContent(UIButton& button);

#define LOOK(state, value, Type, Part, getter, setter, then)                                                          \
  inline constexpr ControlLook<UIButton, Type> state##Part{#state #Part, value, &UIButton::getter, &UIButton::setter, \
                                                           then};
#define LOOKS(state, value)                                                                                         \
  LOOK(state, value, Ref<UIImage>, BackgroundImage, backgroundImageForState, setBackgroundImageForState, nullptr)   \
  LOOK(state, value, Ref<UIImage>, Image, imageForState, setImageForState, resizeToContent)                         \
  LOOK(state, value, Ref<UIColor>, TextColor, titleColorForState, setTitleColorForState, nullptr)                   \
  LOOK(state, value, Ref<UIColor>, TextShadowColor, titleShadowColorForState, setTitleShadowColorForState, nullptr) \
  LOOK(state, value, String, Title, titleForState, setTitleForState, resizeToContent)

LOOKS(default, UIControlStateNormal)
LOOKS(highlighted, UIControlStateHighlighted)
LOOKS(disabled, UIControlStateDisabled)
LOOKS(selected, UIControlStateSelected)
#undef LOOKS
#undef LOOK

Ref<UIFont> fontOfButton(const UIButton& button);
void setFontOfButton(UIButton& button, const Ref<UIFont>& font);
