// An animation from the previous image of a layer and its sublayers to the present one.
#pragma once
#include "platform/CoreAnimation/CAAnimation.h"

class CGImage;
class LayerPainter;

inline constexpr char kCATransition[] = "transition";  // the usual key when a transition is added to a layer

inline constexpr char kCATransitionFade[] = "fade";
inline constexpr char kCATransitionMoveIn[] = "moveIn";  // the new image slides in over the old one
inline constexpr char kCATransitionPush[] = "push";      // the new image pushes the old one out
inline constexpr char kCATransitionReveal[] = "reveal";  // the old image slides away and reveals the new one
inline constexpr char kCATransitionFlip[] = "flip";      // turns over like a card

// Values of `subtype`: the side from which the new image comes.
inline constexpr char kCATransitionFromRight[] = "fromRight";
inline constexpr char kCATransitionFromLeft[] = "fromLeft";
inline constexpr char kCATransitionFromTop[] = "fromTop";
inline constexpr char kCATransitionFromBottom[] = "fromBottom";

class CATransition : public CAAnimation {
  OBJECT(CATransition, CAAnimation)
  CATransition();
  PROPERTY(String, type, setType, Copy)
  PROPERTY(String, subtype, setSubtype, Copy)

  void beginOnLayer(const CALayer& layer) override;
  void applyToLayerProgress(CALayer& layer, double progress) const override;
  // Draws the transition at `progress`. `now` is the present image of the layer. Its size differs from that of the
  // previous one if the layer has been resized since the start.
  void draw(LayerPainter& painter, const Ref<CGImage>& now, double progress) const;

 private:
  Ref<CGImage> previousImage_;
};
