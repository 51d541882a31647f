// Describes the download of a film to the viewer: its progress or the reason why it has stopped, and afterwards the
// time until the film expires.
#pragma once
#include "app/Classes/Records/QVDMovie.h"

class QVDDocument;
class QVDMovieDownloader;

String downloadStateOfFilm(const Ref<QVDMovie>& film);  // null if it isn't downloaded
Ref<QVDMovieDownloader> downloaderOfFilm(const Ref<QVDMovie>& film);

// Calls a block whenever the text of downloadStateOfFilm may have changed. Any record of the film can be passed.
class FilmDownloadObserver : public NSObject {
  OBJECT(FilmDownloadObserver, NSObject)
  using Block = std::function<void()>;
  void init() override {}
  void init(const Ref<QVDMovie>& film, const Block& changed);
  void dealloc() override;
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override;

 private:
  void observeDownload();
  Ref<QVDMovie> film_;
  Block onChange_;
  Weak<QVDDocument> document_;
};
