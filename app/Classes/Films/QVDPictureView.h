// Shows a picture and a few texts. The style sheet creates the subviews and arranges them: an image view called "still"
// for the picture, and labels called "title" and "about". With an image view called "ground" above the still, the
// picture is enlarged to fill the view, and fades into a blurred copy of itself where it is too small.
#pragma once
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/UI/Public/Views/QWImageView.h"

class QVDPictureView : public UIView, public QWImageViewDelegate {
  OBJECT(QVDPictureView, UIView)
  void init(CGRect frame) override;
  void loadMissingPicture();  // called when the network returns or the application enters the foreground
  OPERATION("loadMissingPicture", loadMissingPicture)

  void layoutSubviews() override;
  void imageViewDidLoadImageCached(const Ref<QWImageView>& still, const Ref<UIImage>& image, bool cached) override;

 protected:
  void showPicture(const Ref<NSURL>& url);               // does nothing if it is shown or being loaded already
  void showText(const char* label, const String& text);  // hides the label if the text is empty
  template <class V>
  Ref<V> named(const char* name) {
    return as<V>(viewWithName(this, name));
  }

 private:
  void loadPicture(QWImageView& still);
  void showCachedPicture(QWImageView& still);
  void updateBlurredGround(bool atOnce);
  void resizePicture(QWImageView& still, UIImageView& ground);
  Ref<NSURL> pictureURL_;

  // The view's size and the picture of the last call of resizePicture, which does nothing if both are the same.
  CGSize lastSize_;
  Ref<UIImage> lastPicture_;
};
