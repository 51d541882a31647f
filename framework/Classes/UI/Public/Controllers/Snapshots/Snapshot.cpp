#include "framework/Classes/UI/Public/Controllers/Snapshots/Snapshot.h"

#include "platform/Graphics/UIGraphics.h"

static Ref<UIImage> drawLayer(const Ref<CALayer>& layer) {
  auto bounds = layer->bounds();
  UIGraphicsBeginImageContextWithOptions(bounds.size, false, 0);
  if (auto context = UIGraphicsGetCurrentContext()) {
    CGContextTranslateCTM(context, -bounds.origin.x, -bounds.origin.y);
    layer->renderInContext(context);
  }
  auto image = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return image;
}
Ref<UIImage> snapshot(UIView& view) { return drawLayer(view.layer()); }
Ref<UIImage> snapshot(UIScreen& screen) { return drawLayer(screen.stage()); }

[[maybe_unused]] static const bool extended =
    UIView::theClass().extend({operation<static_cast<Ref<UIImage> (*)(UIView&)>(snapshot)>("snapshot")}) &&
    UIScreen::theClass().extend({operation<static_cast<Ref<UIImage> (*)(UIScreen&)>(snapshot)>("snapshot")});
