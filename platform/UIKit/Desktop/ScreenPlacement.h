// The position of the device's screen in the desktop's window. The screen is centred and keeps its proportions, so
// there may be bars on two sides.
#pragma once
#include <QRectF>

#include "platform/Graphics/CGGeometry.h"

struct ScreenPlacement {
  CGSize screen;  // in points of the device
  QRectF frameInWindow;

  double zoom() const { return frameInWindow.width() / screen.width; }
  CGPoint pointOnScreen(QPointF point) const {
    auto at = (point - frameInWindow.topLeft()) / zoom();
    return {at.x(), at.y()};
  }
};
