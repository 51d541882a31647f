#include "app/Classes/QVDMovieDownloader.h"

IMPLEMENT(QVDMovieDownloader)

Ref<QVDMovieDownloader> QVDMovieDownloader::downloaderWithMovie(const Ref<QVDMovie>& movie) {
  auto downloader = make<QVDMovieDownloader>();
  downloader->setMovie(movie);
  return downloader;
}
bool QVDMovieDownloader::isEqual(const Object& other) const {
  auto downloader = as<QVDMovieDownloader>(other);
  auto theirs = downloader ? downloader->movie() : as<QVDMovie>(other);
  return theirs && movie() && theirs->isEqual(movie());
}
