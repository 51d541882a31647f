// The pixels that a screen shows. Each update lays out what has asked for it and draws only where something has
// changed.
#pragma once
#include <QImage>
#include <QRegion>

#include "platform/CoreAnimation/CALayer.h"

class ScreenPicture {
 public:
  // The root holds the layers of the windows.
  ScreenPicture(const Ref<CALayer>& root, CGFloat scale);

  QRegion update();  // the pixels that are new
  const QImage& pixels() const { return pixels_; }
  CGFloat scale() const { return scale_; }
  bool fits(CGSize size, CGFloat scale) const { return size == size_ && scale == scale_; }

 private:
  void layoutAndDisplay();
  CGRect updateScreenArea(CALayer& layer, const QTransform& superspace, bool moved);
  void addDamage(const QRectF& area);
  void mergeDamage(QRect area);
  void extendDamageToBlurs(const CALayer& layer);

  Ref<CALayer> root_;
  CGSize size_;
  CGFloat scale_;
  QTransform space_;
  QImage pixels_;
  std::vector<QRect> damage_;
};
