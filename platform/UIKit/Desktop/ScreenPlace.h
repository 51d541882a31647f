// The position of the device's screen in the desktop's window. The screen is centred and keeps its proportions, so
// there may be bars on two sides.
#pragma once
#include <QRectF>

#include "platform/Graphics/CGGeometry.h"

struct ScreenPlace {
  CGSize screen;  // in points of the device
  QRectF inWindow;

  double zoom() const { return inWindow.width() / screen.width; }
  CGPoint onScreen(QPointF point) const {
    auto at = (point - inWindow.topLeft()) / zoom();
    return {at.x(), at.y()};
  }
};
