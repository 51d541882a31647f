// A film as its picture with a few words. Besides what every picture view has, the sheet may give it a "shade" under
// the texts, a label for the "director", and one for the "state" of the film's download, which follows it.
#pragma once
#include "app/Classes/QVDMovie.h"
#include "app/Classes/QVDPictureView.h"

class FilmDownloadFollower;

class QVDFilmView : public QVDPictureView {
  OBJECT(QVDFilmView, QVDPictureView)
  ACCESSORS(Ref<QVDMovie>, movie, setMovie)
  PROPERTY(bool, showsThumbnail, setShowsThumbnail)  // where many films are shown: their small pictures

 private:
  void showTexts();
  Ref<NSURL> picture() const;
  void followDownload();
  Ref<QVDMovie> movie_;
  Ref<FilmDownloadFollower> download_;
};

// Fetches the picture of a film that the viewer may turn to next, so that it is there at once.
void fetchPictureInAdvance(const Ref<QVDMovie>& movie);
void fetchPictureAfter(const Ref<QVDMovie>& movie, const Array& movies);  // that of the next one among them
