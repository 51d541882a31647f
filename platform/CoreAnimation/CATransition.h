// Leads from what a layer showed last to what it shows by now, with all that lies in it.
#pragma once
#include "platform/CoreAnimation/CAAnimation.h"

class CGImage;
class LayerPainter;

inline constexpr char kCATransition[] = "transition";  // the usual key of one on its layer

inline constexpr char kCATransitionFade[] = "fade";
inline constexpr char kCATransitionMoveIn[] = "moveIn";  // over what was there
inline constexpr char kCATransitionPush[] = "push";      // what was there moves out
inline constexpr char kCATransitionReveal[] = "reveal";  // what was there moves off it
inline constexpr char kCATransitionFlip[] = "flip";      // like a card

// The side from which it moves.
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
  // On the way. The picture is what the layer shows by now, and covers the same pixels as the former one.
  void draw(LayerPainter& painter, const Ref<CGImage>& now, double progress) const;

 private:
  Ref<CGImage> previousImage_;
};
