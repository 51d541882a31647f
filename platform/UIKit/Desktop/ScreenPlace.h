// Where the device's screen lies in the window of the desktop: all over it, but for what is left at two sides.
#pragma once
#include <QRectF>

#include "platform/Graphics/CGGeometry.h"

struct ScreenPlace {
  CGSize screen;  // in its own points
  QRectF inWindow;

  double zoom() const { return inWindow.width() / screen.width; }
  CGPoint onScreen(QPointF point) const {
    auto at = (point - inWindow.topLeft()) / zoom();
    return {at.x(), at.y()};
  }
};
