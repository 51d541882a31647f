// A film as its picture with a few words. Besides what every picture view has, the sheet may give it a "shade" under
// the texts, a label for the "director", and one for the "state" of the film's download, which follows it.
#pragma once
#include "app/Classes/Films/QVDPictureView.h"
#include "app/Classes/Records/QVDMovie.h"

class FilmDownloadFollower;

class QVDFilmView : public QVDPictureView {
  OBJECT(QVDFilmView, QVDPictureView)
  ACCESSORS(Ref<QVDMovie>, movie, setMovie)
  PROPERTY(bool, showsThumbnail, setShowsThumbnail)  // where many films are shown: their small pictures

  // The film that the viewer may turn to next: its picture is fetched as soon as this one's is there. On a slow line
  // the two would share it.
  void thenFetchPictureOf(const Ref<QVDMovie>& next);
  void imageViewDidLoadImageCached(const Ref<QWImageView>& still, const Ref<UIImage>& image, bool cached) override;

 private:
  void showTexts();
  Ref<NSURL> picture() const;
  void followDownload();
  Ref<QVDMovie> movie_, next_;
  Ref<FilmDownloadFollower> download_;
};

Ref<QVDMovie> movieAfter(const Ref<QVDMovie>& movie, const Array& movies);  // the next one among them
