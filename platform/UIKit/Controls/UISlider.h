// A slider: the user chooses a value by moving a thumb along a track.
#pragma once
#include <map>

#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Views/UIImageView.h"

class UISlider : public UIControl {
  OBJECT(UISlider, UIControl)
  UISlider();
  void init(CGRect frame) override;

  // `value` is clamped to `minimumValue`...`maximumValue`. Setting it sends no event.
  ACCESSORS(float, value, setValue)
  ACCESSORS(float, minimumValue, setMinimumValue)
  ACCESSORS(float, maximumValue, setMaximumValue)
  void setValueAnimated(float value, bool animated);
  // If true, the slider sends an event for each change during a drag, otherwise a single one at its end.
  PROPERTY(bool, continuous, setContinuous)

  // If a state has no image of its own, the image of the normal state is used.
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
  Ref<UIImage> imageFor(Ref<UIImage> StateImages::*part, UIControlState state) const;
  CGSize thumbSize() const;
  // The distance that the thumb can move.
  CGFloat thumbTravel() const { return bounds().size.width - thumbSize().width; }

  float value_ = 0, minimumValue_ = 0, maximumValue_ = 1;
  std::map<uint64_t, StateImages> images_;
  Ref<UIView> partsContainer_;  // contains the tracks and the thumb, so that they fade as a unit
  Ref<UIImageView> minimumTrack_, maximumTrack_, thumb_;
  CGFloat touchOffset_ = 0;  // distance from the thumb's left edge to the touch
};
