// A film as its picture with a few words. What of it is shown, and where, is up to the sheet, which makes the views in
// here: an image view called "still", labels called "title" and "about", a "shade" under these, and a "ground" for a
// blurred copy of the picture where that doesn't fill the place.
#pragma once
#include "app/Classes/QVDMovie.h"
#include "framework/Classes/UI/Public/Views/QWImageView.h"

class QVDFilmView : public UIView, public QWImageViewDelegate {
  OBJECT(QVDFilmView, UIView)
  void init(CGRect frame) override;
  ACCESSORS(Ref<QVDMovie>, movie, setMovie)
  void loadMissingPicture();  // happens by itself when there is a network again
  OPERATION("loadMissingPicture", loadMissingPicture)

  void imageViewDidLoadImageCached(const Ref<QWImageView>& still, const Ref<UIImage>& image, bool cached) override;

 private:
  template <class V>
  Ref<V> named(const char* name);
  Ref<QVDMovie> movie_;
};

// Fetches the picture of a film that the viewer may turn to next, so that it is there at once.
void fetchPictureInAdvance(const Ref<QVDMovie>& movie);
