// Blends colours from one edge to the other.
#pragma once
#include "platform/CoreAnimation/CALayer.h"

class CAGradientLayer : public CALayer {
  OBJECT(CAGradientLayer, CALayer)
  CAGradientLayer();
  PROPERTY(Array, colors, setColors, Copy)        // CGColors
  PROPERTY(Array, locations, setLocations, Copy)  // from 0 to 1, one for each colour; evenly spread without them
  PROPERTY(CGPoint, startPoint, setStartPoint)    // in fractions of the bounds
  PROPERTY(CGPoint, endPoint, setEndPoint)

 protected:
  void drawSurface(LayerPainter& painter) const override;
};
