// What a button shows in each of its states, as plain properties: style sheets set them by name.
//
//   "UIButton" : { "defaultTitle" : "kPlay", "highlightedTextColor" : "0xFFCC66", "fontSize" : 17 }
//   highlightedImage.set(*button, image);
#pragma once
#include "platform/UIKit/Controls/UIButton.h"

// Grows the button until its content fits. It never gets narrower, and keeps a height that it has.
void resizeToContent(UIButton& button);

template <class T>
class ButtonLook {
 public:
  using Type = T;
  using Get = T (UIButton::*)(UIControlState) const;
  using Set = void (UIButton::*)(const T&, UIControlState);
  constexpr ButtonLook(const char* name, UIControlState state, Get get, Set set, bool resizes)
      : name_(name), state_(state), get_(get), set_(set), resizes_(resizes) {}

  T operator()(const NSObject& button) const { return (static_cast<const UIButton&>(button).*get_)(state_); }
  void set(NSObject& object, const T& value) const {
    auto& button = static_cast<UIButton&>(object);
    button.change(name_, [&] { (button.*set_)(value, state_); });
    if (resizes_) resizeToContent(button);
  }
  const char* name() const { return name_; }

 private:
  const char* name_;
  UIControlState state_;
  Get get_;
  Set set_;
  bool resizes_;
};

#define LOOK(state, value, Type, Part, getter, setter, resizes) \
  inline constexpr ButtonLook<Type> state##Part{#state #Part, value, &UIButton::getter, &UIButton::setter, resizes};
#define LOOKS(state, value)                                                                                       \
  LOOK(state, value, Ref<UIImage>, BackgroundImage, backgroundImageForState, setBackgroundImageForState, false)   \
  LOOK(state, value, Ref<UIImage>, Image, imageForState, setImageForState, true)                                  \
  LOOK(state, value, Ref<UIColor>, TextColor, titleColorForState, setTitleColorForState, false)                   \
  LOOK(state, value, Ref<UIColor>, TextShadowColor, titleShadowColorForState, setTitleShadowColorForState, false) \
  LOOK(state, value, String, Title, titleForState, setTitleForState, true)

LOOKS(default, UIControlStateNormal)
LOOKS(highlighted, UIControlStateHighlighted)
LOOKS(disabled, UIControlStateDisabled)
LOOKS(selected, UIControlStateSelected)
#undef LOOKS
#undef LOOK

Ref<UIFont> fontOfButton(const UIButton& button);
void setFontOfButton(UIButton& button, const Ref<UIFont>& font);
