// Draws layers with Qt's painter. For the sources of layers only.
#pragma once
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/Qt.h"

class LayerPainter {
 public:
  // On the screen layers look as their animations have them just now, and it is known which pixels each touches.
  // Elsewhere they have their final look. Nothing changes outside of the visible pixels.
  LayerPainter(QPainter& painter, const QRect& visible, bool onScreen);

  // Of a layer: all of it, what it shows itself, or the layers that lie in it.
  enum class Part { Whole, WithoutSublayers, OnlySublayers };

  // Spaces lead from a layer's coordinates to pixels.
  static QTransform layerToPixels(const CALayer& layer, const QTransform& superspace);
  void draw(const CALayer& layer, const QTransform& superspace, Part part = Part::Whole);
  bool coversVisiblePixels(const CALayer& layer, const QTransform& superspace) const;  // all of the visible pixels
  // Without its transform, opacity, shadow and mask.
  void drawWithoutEffects(const CALayer& layer, const QTransform& space, Part part = Part::Whole);
  // What the layer showed in the last frame: those that have come into it since are missing. Empty if it wasn't there.
  static CGImageRef lastFrameOf(const CALayer& layer);
  static inline double screenScale = 1;  // of that frame
  // How many pixels a layer draws for each of the device's. What won't be stretched has those of the window, whatever
  // its size: letters stay sharp.
  static double contentsZoom(const CALayer& layer);
  static inline double windowZoom = 1;  // of the window for which layers are drawn just now
  static QImage drawIntoImage(const QRect& area, bool onScreen, Passing<void(LayerPainter&)> draw);

  // The pixels that a layer may touch by itself, and those where the shadow of an area may fall too.
  static QRectF touchedArea(const CALayer& layer, const QTransform& space);
  static double backgroundBlurRadius(const CALayer& layer);  // how far what lies behind it is blurred
  static QRectF areaWithShadow(const CALayer& layer, const QTransform& space, const QRectF& area);

  // For layers that draw their own surface, in their own space.
  QPainter& painter() { return painter_; }
  void fillBounds(const CALayer& layer, const QBrush& brush);  // as far as its rounded bounds go

 private:
  class Clip;
  static bool snapsToPixels(const QTransform& space, bool onScreen);
  QRectF drawnBounds(const CALayer& layer) const;  // as they are drawn
  bool drawsSingleElement(const CALayer& layer) const;
  const CALayer& shownLayer(const CALayer& layer) const;
  QRectF areaWithSublayers(const CALayer& layer, const QTransform& space) const;
  QImage renderShadow(const CALayer& layer, const QTransform& space, const QRect& area) const;
  void drawTransition(const CALayer& layer, const QTransform& space);
  void drawWithoutTransition(const CALayer& layer, const QTransform& space, Part part);
  void drawGroup(const CALayer& layer, const QTransform& space, Part part);
  void drawSurface(const CALayer& layer, const QTransform& space);
  void drawShadow(const CALayer& layer, const QTransform& space);
  void drawBlurredBackground(const CALayer& layer, const QTransform& space);
  void drawContents(const CALayer& layer, const QTransform& space);
  bool liesBehindContents(const CALayer& sublayer, const CALayer& layer) const;
  const Ref<CALayer>* frontmostCoveringSublayer(const CALayer& layer, const QTransform& space) const;
  void drawSublayers(const CALayer& layer, const QTransform& space, const Ref<CALayer>* from);
  void drawBorder(const CALayer& layer);

  QPainter& painter_;
  QRect visible_;
  bool onScreen_;
  bool clippedToShape_ = false;
};
