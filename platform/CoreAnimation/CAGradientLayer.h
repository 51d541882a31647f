// A layer whose background is a linear colour gradient.
#pragma once
#include "platform/CoreAnimation/CALayer.h"

class CAGradientLayer : public CALayer {
  OBJECT(CAGradientLayer, CALayer)
  CAGradientLayer();
  PROPERTY(Array, colors, setColors, Copy)        // objects of type CGColor
  PROPERTY(Array, locations, setLocations, Copy)  // from 0 to 1, one for each colour; evenly spread if not set
  PROPERTY(CGPoint, startPoint, setStartPoint)    // in fractions of the bounds: (1, 1) is the bottom right corner
  PROPERTY(CGPoint, endPoint, setEndPoint)

 protected:
  void drawBackground(LayerPainter& painter) const override;
};
