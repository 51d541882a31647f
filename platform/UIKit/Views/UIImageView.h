// Shows an image. `contentMode` determines its size and position in the view.
#pragma once
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Views/UIView.h"

class UIImageView : public UIView {
  OBJECT(UIImageView, UIView)
  void init(CGRect frame) override;
  void init(const Ref<UIImage>& image);  // the view gets the image's size

  ACCESSORS(Ref<UIImage>, image, setImage)
  PROPERTY(Ref<UIImage>, highlightedImage, setHighlightedImage)
  PROPERTY(bool, highlighted, setHighlighted)

  CGSize sizeThatFits(CGSize size) const override;
  void layoutSubviews() override;

 protected:
  void updateAppearance() override;

 private:
  Ref<UIImage> shownImage() const { return highlighted_ && highlightedImage_ ? highlightedImage_ : image_; }

  Ref<UIImage> image_;
};

EXCHANGEABLE(&UIImageView::setImage)
