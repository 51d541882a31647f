// Chooses a value between two others with a thumb on a track.
#pragma once
#include <map>

#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Views/UIImageView.h"

class UISlider : public UIControl {
  OBJECT(UISlider, UIControl)
  UISlider();
  void init(CGRect frame) override;

  // It stays between the other two. Setting it sends no event.
  ACCESSORS(float, value, setValue)
  ACCESSORS(float, minimumValue, setMinimumValue)
  ACCESSORS(float, maximumValue, setMaximumValue)
  void setValueAnimated(float value, bool animated);
  PROPERTY(bool, continuous, setContinuous)  // tells every step of a drag, not only its end

  // What a state lacks is the normal state's.
  Ref<UIImage> thumbImageForState(UIControlState state) const { return imageFor(&StateImages::thumb, state); }
  void setThumbImageForState(const Ref<UIImage>& image, UIControlState state);
  Ref<UIImage> minimumTrackImageForState(UIControlState state) const {
    return imageFor(&StateImages::minimumTrack, state);
  }
  void setMinimumTrackImageForState(const Ref<UIImage>& image, UIControlState state);
  Ref<UIImage> maximumTrackImageForState(UIControlState state) const {
    return imageFor(&StateImages::maximumTrack, state);
  }
  void setMaximumTrackImageForState(const Ref<UIImage>& image, UIControlState state);

  CGSize sizeThatFits(CGSize size) const override;
  void layoutSubviews() override;
  void tintColorDidChange() override { updateAppearance(); }
  bool beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  bool continueTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;
  void endTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) override;

 protected:
  bool usesHorizontalDrags() const override { return true; }

 private:
  struct StateImages {
    Ref<UIImage> thumb, minimumTrack, maximumTrack;
  };
  Ref<UIImage> imageFor(Ref<UIImage> Look::*part, UIControlState state) const;
  CGSize thumbSize() const;
  CGFloat thumbTravel() const { return bounds().size.width - thumbSize().width; }  // of the thumb

  float value_ = 0, minimumValue_ = 0, maximumValue_ = 1;
  std::map<uint64_t, StateImages> images_;
  Ref<UIView> parts_;  // fades as one
  Ref<UIImageView> minimumTrack_, maximumTrack_, thumb_;
  CGFloat touchOffset_ = 0;  // from the thumb's left to the finger
};
