// A film as its picture with a few words. What of it is shown, and where, is up to the sheet, which makes the views in
// here: an image view called "still", and labels called "title" and "about".
#pragma once
#include "app/Classes/QVDMovie.h"
#include "framework/Classes/Network/QWImageLoader.h"
#include "platform/UIKit/Views/UIView.h"

class QVDFilmView : public UIView, public QWImageLoaderDelegate {
  OBJECT(QVDFilmView, UIView)
  ACCESSORS(Ref<QVDMovie>, movie, setMovie)
  void loadMissingPicture();  // again, where it has not come

  void imageLoaderDidLoadImageCached(const Ref<QWImageLoader>& loader, const Ref<UIImage>& image, bool cached) override;

 private:
  Ref<QVDMovie> movie_;
  Ref<QWImageLoader> loader_;
};
