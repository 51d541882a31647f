// The images of a slider for each of its states, as properties that style sheets can set by name.
//
//   "UISlider" : { "defaultThumbImage" : "scrobber-button", "defaultMinimumTrackImage" : ["scrobber-bg", "10 0"] }
//   highlightedThumbImage.set(*slider, image);
#pragma once
#include "framework/Classes/Styles/ControlStateProperty.h"
#include "platform/UIKit/Controls/UISlider.h"

#define IMAGE(state, value, Part, getter, setter)                                   \
  inline constexpr ControlStateProperty<UISlider, Ref<UIImage>> state##Part##Image{ \
      #state #Part "Image", value, &UISlider::getter, &UISlider::setter};
#define IMAGES(state, value)                                                                 \
  IMAGE(state, value, Thumb, thumbImageForState, setThumbImageForState)                      \
  IMAGE(state, value, MinimumTrack, minimumTrackImageForState, setMinimumTrackImageForState) \
  IMAGE(state, value, MaximumTrack, maximumTrackImageForState, setMaximumTrackImageForState)

IMAGES(default, UIControlStateNormal)
IMAGES(highlighted, UIControlStateHighlighted)
IMAGES(disabled, UIControlStateDisabled)
IMAGES(selected, UIControlStateSelected)
#undef IMAGES
#undef IMAGE
