// A button with a title and an image. Each control state can have a title, colours and images of its own.
#pragma once
#include <map>

#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"

enum UIButtonType : int64_t { UIButtonTypeCustom, UIButtonTypeSystem };

class UIButton : public UIControl {
  OBJECT(UIButton, UIControl)
  void init(CGRect frame) override;
  // By default, the title of a system button has the tint colour.
  static Ref<UIButton> buttonWithType(Class& receiver, UIButtonType type);
  static Ref<UIButton> buttonWithType(UIButtonType type) { return buttonWithType(theClass(), type); }
  READONLY(UIButtonType, buttonType)

  READONLY(Ref<UIImageView>, imageView)
  READONLY(Ref<UILabel>, titleLabel)

  // If a state has no value of its own, the value of the normal state is used.
  String titleForState(UIControlState state) const;
  void setTitleForState(const String& title, UIControlState state);
  Ref<UIColor> titleColorForState(UIControlState state) const;
  void setTitleColorForState(const Ref<UIColor>& color, UIControlState state);
  Ref<UIColor> titleShadowColorForState(UIControlState state) const;
  void setTitleShadowColorForState(const Ref<UIColor>& color, UIControlState state);
  Ref<UIImage> imageForState(UIControlState state) const;
  void setImageForState(const Ref<UIImage>& image, UIControlState state);
  Ref<UIImage> backgroundImageForState(UIControlState state) const;
  void setBackgroundImageForState(const Ref<UIImage>& image, UIControlState state);

  PROPERTY(UIEdgeInsets, contentEdgeInsets, setContentEdgeInsets)
  PROPERTY(UIEdgeInsets, titleEdgeInsets, setTitleEdgeInsets)
  PROPERTY(UIEdgeInsets, imageEdgeInsets, setImageEdgeInsets)

  void setContentMode(UIViewContentMode mode) override;  // also applies to the background image
  CGSize sizeThatFits(CGSize size) const override;
  void layoutSubviews() override;
  void tintColorDidChange() override { updateAppearance(); }

 protected:
  void updateAppearance() override;

 private:
  struct StateStyle {
    String title;
    Ref<UIColor> titleColor, titleShadowColor;
    Ref<UIImage> image, backgroundImage;
  };
  template <class T>
  T styleAttributeFor(T StateStyle::*part, UIControlState state) const;
  template <class T>
  void setStyleAttribute(T StateStyle::*part, const T& value, UIControlState state);

  CGSize titleSizeForWidth(CGFloat width) const;

  UIButtonType type_ = UIButtonTypeCustom;
  std::map<uint64_t, StateStyle> styles_;
  Ref<UIImageView> imageView_, backgroundView_;
  Ref<UILabel> titleLabel_;
};
