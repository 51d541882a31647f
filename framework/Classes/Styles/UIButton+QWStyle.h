// Makes the images, colors and titles of a button's states properties that style sheets can set by name.
//
//   "UIButton" : { "defaultTitle" : "kPlay", "highlightedTextColor" : "0xFFCC66", "fontSize" : 17 }
//   highlightedImage.set(*button, image);
#pragma once
#include "framework/Classes/Styles/ControlStateProperty.h"
#include "platform/UIKit/Controls/UIButton.h"

// Makes the button wide enough for its content, but never narrower than before. The height only changes if it was zero.
void resizeToContent(UIButton& button);

#define STATE_PROPERTY(state, value, Type, Part, getter, setter, then)                                      \
  inline constexpr ControlStateProperty<UIButton, Type> state##Part{#state #Part, value, &UIButton::getter, \
                                                                    &UIButton::setter, then};
#define STATE_PROPERTIES(state, value)                                                                               \
  STATE_PROPERTY(state, value, Ref<UIImage>, BackgroundImage, backgroundImageForState, setBackgroundImageForState,   \
                 nullptr)                                                                                            \
  STATE_PROPERTY(state, value, Ref<UIImage>, Image, imageForState, setImageForState, resizeToContent)                \
  STATE_PROPERTY(state, value, Ref<UIColor>, TextColor, titleColorForState, setTitleColorForState, nullptr)          \
  STATE_PROPERTY(state, value, Ref<UIColor>, TextShadowColor, titleShadowColorForState, setTitleShadowColorForState, \
                 nullptr)                                                                                            \
  STATE_PROPERTY(state, value, String, Title, titleForState, setTitleForState, resizeToContent)

STATE_PROPERTIES(default, UIControlStateNormal)
STATE_PROPERTIES(highlighted, UIControlStateHighlighted)
STATE_PROPERTIES(disabled, UIControlStateDisabled)
STATE_PROPERTIES(selected, UIControlStateSelected)
#undef STATE_PROPERTIES
#undef STATE_PROPERTY

Ref<UIFont> fontOfButton(const UIButton& button);
void setFontOfButton(UIButton& button, const Ref<UIFont>& font);
