// Draws layers with Qt's painter. Internal to this folder.
#pragma once
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/Qt.h"

class LayerPainter {
 public:
  // Draws within the `visible` pixels only. If `onScreen` is true, layers are drawn as their running animations show
  // them at this moment, otherwise in their final state.
  LayerPainter(QPainter& painter, const QRect& visible, bool onScreen);

  // Selects what to draw of a layer: everything, the layer without its sublayers, or only the sublayers.
  enum class Part { Whole, WithoutSublayers, OnlySublayers };

  // Returns the transform from the layer's coordinates to pixels. Such a transform is called `space` here, that of the
  // superlayer `superspace`.
  static QTransform layerToPixels(const CALayer& layer, const QTransform& superspace);
  void draw(const CALayer& layer, const QTransform& superspace, Part part = Part::Whole);
  // Returns whether the layer hides everything behind it in the visible pixels.
  bool coversVisiblePixels(const CALayer& layer, const QTransform& superspace) const;
  // Draws the layer without its opacity, shadow and mask. `space` already includes its transform.
  void drawWithoutEffects(const CALayer& layer, const QTransform& space, Part part = Part::Whole);
  // Returns an image of the layer as it is currently drawn, without sublayers that were added since the last frame.
  // Returns null if the layer wasn't on the screen in that frame.
  static CGImageRef snapshotOf(const CALayer& layer);
  static inline double screenScale = 1;  // pixels per point on the screen
  // Returns how many pixels the layer draws for each pixel of the device. Contents that aren't stretched are drawn in
  // the window's actual resolution, so text stays sharp in a window of any size.
  static double contentsZoom(const CALayer& layer);
  // The scale of the window relative to the device's while the window's layers draw their contents, otherwise 1.
  static inline double windowZoom = 1;
  static QImage drawIntoImage(const QRect& area, bool onScreen, FunctionRef<void(LayerPainter&)> draw);

  // `touchedArea` returns the pixels that the layer itself may touch, without its sublayers. `areaWithShadow` adds the
  // pixels where the shadow of `area` falls.
  static QRectF touchedArea(const CALayer& layer, const QTransform& space);
  // Returns the radius of the blur that the layer applies to everything behind it, or 0 if there is no blur.
  static double backgroundBlurRadius(const CALayer& layer);
  static QRectF areaWithShadow(const CALayer& layer, const QTransform& space, const QRectF& area);

  // Used by transitions. The painter's coordinates are pixels, measured from the top left corner of the layer's area.
  QPainter& painter() { return painter_; }
  // Used by layers to draw their background. Respects rounded corners.
  void fillBounds(const CALayer& layer, const QBrush& brush);

 private:
  class Clip;
  static bool edgesSnapToPixels(const QTransform& space, bool onScreen);
  // Returns the bounds with their edges moved to whole pixels, unless the layer is slanted or being scaled.
  QRectF boundsOnWholePixels(const CALayer& layer) const;
  bool drawsSingleElement(const CALayer& layer) const;
  const CALayer& layerToDraw(const CALayer& layer) const;
  QRectF areaWithSublayers(const CALayer& layer, const QTransform& space) const;
  QImage renderShadow(const CALayer& layer, const QTransform& space, const QRect& area) const;
  void drawTransition(const CALayer& layer, const QTransform& space);
  void drawWithoutTransition(const CALayer& layer, const QTransform& space, Part part);
  void drawWithMaskAndOpacity(const CALayer& layer, const QTransform& space, Part part);
  void drawBackground(const CALayer& layer, const QTransform& space);
  void drawShadow(const CALayer& layer, const QTransform& space);
  void drawBlurredBackground(const CALayer& layer, const QTransform& space);
  void drawContents(const CALayer& layer, const QTransform& space);
  bool liesBehindContents(const CALayer& sublayer, const CALayer& layer) const;
  const Ref<CALayer>* frontmostCoveringSublayer(const CALayer& layer, const QTransform& space) const;
  void drawSublayers(const CALayer& layer, const QTransform& space, const Ref<CALayer>* from);
  void drawBorder(const CALayer& layer);

  QPainter& painter_;
  QRect visibleArea_;
  bool onScreen_;
  bool clippedToShape_ = false;
};
