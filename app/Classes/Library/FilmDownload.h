// What viewers are told of a film that they download: how far it has come, or why it doesn't come, then how long it
// stays.
#pragma once
#include "app/Classes/Records/QVDMovie.h"

class QVDDocument;
class QVDMovieDownloader;

String downloadStateOfFilm(const Ref<QVDMovie>& film);  // nothing where it isn't downloaded
Ref<QVDMovieDownloader> downloaderOfFilm(const Ref<QVDMovie>& film);

// Tells of each change of that for as long as it lives, whichever record of the film it was given.
class FilmDownloadFollower : public NSObject {
  OBJECT(FilmDownloadFollower, NSObject)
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
