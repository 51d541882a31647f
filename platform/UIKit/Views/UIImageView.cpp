#include "platform/UIKit/Views/UIImageView.h"

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Exchangeable.h"

IMPLEMENT(UIImageView)

void UIImageView::init(CGRect frame) {
  UIView::init(frame);
  setOpaque(false);
  setUserInteractionEnabled(false);
}
void UIImageView::init(const Ref<UIImage>& image) {
  init(CGRect{{}, image ? image->size() : CGSize()});
  setImage(image);
}

Ref<UIImage> UIImageView::image() const { return image_; }
void UIImageView::setImage(Ref<UIImage> image) {
  exchangeable<&UIImageView::setImage>(
      *this, [&](Ref<UIImage> image) { write<0>(image_, std::move(image), "image"); }, image);
}
CGSize UIImageView::sizeThatFits(CGSize size) const { return image_ ? image_->size() : size; }

// Returns the bitmap for the layer. The layer shows it exactly as it is stored, so a rotated or stretchable image has
// to be drawn into a new bitmap first.
static CGImageRef bitmapFor(const UIImage& image, CGSize size) {
  bool isStretchable = image.leftCapWidth() || image.topCapHeight();
  if (image.imageOrientation() == UIImageOrientationUp && !isStretchable) return image.CGImage();
  if (!isStretchable) size = image.size();
  UIGraphicsBeginImageContextWithOptions(size, false, image.scale());
  image.drawInRect({{}, size});
  auto drawn = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return drawn ? drawn->CGImage() : CGImageRef();
}

void UIImageView::updateAppearance() {
  auto shown = this->shownImage();
  if (shown) layer()->setContentsScale(shown->scale());
  layer()->setContents(shown ? bitmapFor(*shown, bounds().size) : CGImageRef());
}
void UIImageView::layoutSubviews() {
  UIView::layoutSubviews();
  auto image = shownImage();
  // A stretchable image is drawn again for each size.
  if (image && (image->leftCapWidth() || image->topCapHeight())) updateAppearance();
}
