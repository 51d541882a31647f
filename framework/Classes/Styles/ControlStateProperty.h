// A property for one state of a control, such as the image of a highlighted button. Style sheets can set it by name.
//
//   inline constexpr ControlStateProperty<UISlider, Ref<UIImage>> defaultThumbImage{...};
//   defaultThumbImage.set(*slider, image);
#pragma once
#include "platform/UIKit/Controls/UIControl.h"

template <class Control, class T>
class ControlStateProperty {
 public:
  using Type = T;
  using Get = T (Control::*)(UIControlState) const;
  using Set = void (Control::*)(const T&, UIControlState);
  constexpr ControlStateProperty(const char* name, UIControlState state, Get get, Set set,
                                 void (*afterSet)(Control&) = nullptr)
      : name_(name), state_(state), get_(get), set_(set), afterSet_(afterSet) {}

  T operator()(const NSObject& control) const { return (static_cast<const Control&>(control).*get_)(state_); }
  void set(NSObject& object, const T& value) const {
    auto& control = static_cast<Control&>(object);
    control.change(name_, [&] { (control.*set_)(value, state_); });
    if (afterSet_) afterSet_(control);
  }
  const char* name() const { return name_; }

 private:
  const char* name_;
  UIControlState state_;
  Get get_;
  Set set_;
  void (*afterSet_)(Control&);
};
