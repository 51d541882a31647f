// The image that a screen shows. Each update performs pending layout, and redraws only the areas that have changed.
#pragma once
#include <QImage>
#include <QRegion>

#include "platform/CoreAnimation/CALayer.h"

class ScreenPicture {
 public:
  // `root` contains the layers of all windows.
  ScreenPicture(const Ref<CALayer>& root, CGFloat scale);

  QRegion update();  // returns the area that was redrawn
  const QImage& pixels() const { return pixels_; }
  CGFloat scale() const { return scale_; }
  bool fits(CGSize size, CGFloat scale) const { return size == size_ && scale == scale_; }

 private:
  void layoutAndDisplay();
  CGRect updateScreenAreaOfLayer(CALayer& layer, const QTransform& superspace, bool moved);
  void addDamage(const QRectF& area);
  void mergeDamage(QRect area);
  void markBlursForRedraw(const CALayer& layer);

  Ref<CALayer> root_;
  CGSize size_;
  CGFloat scale_;
  QTransform space_;
  QImage pixels_;
  std::vector<QRect> damage_;
};
