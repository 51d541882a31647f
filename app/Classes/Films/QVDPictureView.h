// One thing of the catalogue as its picture with a few words. What is shown of it, and where, is up to the sheet, which
// makes the views in here: an image view called "still", and labels called "title" and "about". With a "ground" above
// the still, the picture fills the view as far as it can, and fades into its own colours where it ends.
#pragma once
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/UI/Public/Views/QWImageView.h"

class QVDPictureView : public UIView, public QWImageViewDelegate {
  OBJECT(QVDPictureView, UIView)
  void init(CGRect frame) override;
  void loadMissingPicture();  // happens by itself when there is a network again
  OPERATION("loadMissingPicture", loadMissingPicture)

  void layoutSubviews() override;
  void imageViewDidLoadImageCached(const Ref<QWImageView>& still, const Ref<UIImage>& image, bool cached) override;

 protected:
  void showPicture(const Ref<NSURL>& picture);  // the one that is there already stays
  void showText(const char* label, const String& text);
  template <class V>
  Ref<V> named(const char* name) {
    return as<V>(viewWithName(this, name));
  }

 private:
  void loadPicture(QWImageView& still);
  void showSeenPicture(QWImageView& still);
  void showGround(bool atOnce);
  void fillRoom(QWImageView& still, UIImageView& ground);
  Ref<NSURL> picture_;
  CGSize filledRoom_;        // by this one:
  Ref<UIImage> filledWith_;  // nothing as long as it hasn't come
};
