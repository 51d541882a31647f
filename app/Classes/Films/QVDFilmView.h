// Shows a film: its picture and a few texts. In addition to the views of QVDPictureView, the style sheet may contain a
// view called "shade" behind the texts, and labels called "director" and "state" (of the film's download).
#pragma once
#include "app/Classes/Films/QVDPictureView.h"
#include "app/Classes/Records/QVDMovie.h"

class FilmDownloadObserver;

class QVDFilmView : public QVDPictureView {
  OBJECT(QVDFilmView, QVDPictureView)
  ACCESSORS(Ref<QVDMovie>, movie, setMovie)
  PROPERTY(bool, showsThumbnail, setShowsThumbnail)  // the small picture instead of the large one

  // Fetches the picture of the film that the viewer will probably see next, but only after this film's picture has
  // arrived, so that the two don't share a slow connection.
  void prefetchPictureOf(const Ref<QVDMovie>& next);
  void imageViewDidLoadImageCached(const Ref<QWImageView>& still, const Ref<UIImage>& image, bool cached) override;

 private:
  void showTexts();
  Ref<NSURL> pictureURL() const;
  void observeDownload();
  Ref<QVDMovie> movie_, movieToPrefetch_;
  Ref<FilmDownloadObserver> downloadObserver_;
};

Ref<QVDMovie> movieAfter(const Ref<QVDMovie>& movie, const Array& movies);  // null after the last one
