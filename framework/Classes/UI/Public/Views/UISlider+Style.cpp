#include "framework/Classes/UI/Public/Views/UISlider+Style.h"

template <const auto&... images>
static bool addImageProperties() {
  return UISlider::theClass().extend({property<images>()...});
}
#define IMAGES(state) addImageProperties<state##ThumbImage, state##MinimumTrackImage, state##MaximumTrackImage>()
[[maybe_unused]] static const bool extended =
    IMAGES(default) && IMAGES(highlighted) && IMAGES(disabled) && IMAGES(selected);
