// The download of a film, as the document lists it. It is found by its film, too.
#pragma once
#include "app/Classes/QVDMovie.h"

class QVDMovieDownloader : public NSObject {
  OBJECT(QVDMovieDownloader, NSObject)
  static Ref<QVDMovieDownloader> downloaderWithMovie(const Ref<QVDMovie>& movie);
  PROPERTY(Weak<QVDMovie>, movie, setMovie)  // the list of downloaded films holds it
  void cancel() {}

  bool isEqual(const Object& other) const override;
};
