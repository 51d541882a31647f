#include "app/Classes/Library/FilmDownload.h"

#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDMovieDownloader.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"

IMPLEMENT(FilmDownloadObserver)

static constexpr const char* lists[] = {QVDDownloadedKey, QVDDownloadersKey};

Ref<QVDMovieDownloader> downloaderOfFilm(const Ref<QVDMovie>& film) {
  auto downloaders = QVDDocument::sharedDocument()->objectsForKey(QVDDownloadersKey);
  auto index = downloaders->indexOfObject(film);
  return index == NSNotFound ? nullptr : as<QVDMovieDownloader>(downloaders[index]);
}
String downloadStateOfFilm(const Ref<QVDMovie>& film) {
  auto downloaded = film ? QVDDocument::sharedDocument()->downloadedMovie(film) : nullptr;
  if (!downloaded) return {};
  if (downloaded->downloadedDate()) {
    auto time = QVDDocument::timeValidityDescriptionForMovie(downloaded);
    if (!time->length()) return {};
    return format(Key(QWLocalizedStringWithString("kTimeLeft")), time,
                  QVDDocument::unitValidityDescriptionForMovie(downloaded));
  }
  auto downloader = downloaderOfFilm(film);
  if (auto obstacle = downloader ? downloader->obstacle() : nullptr) return QWLocalizedStringWithString(obstacle);
  auto progress = downloader && downloader->progress() ? downloader->progress()->doubleValue() : 0;
  return format(Key(QWLocalizedStringWithString("kDownloadProgress")), int32_t(100 * progress));
}

void FilmDownloadObserver::init(const Ref<QVDMovie>& film, const Block& changed) {
  film_ = film;
  onChange_ = changed;
  auto document = QVDDocument::sharedDocument();
  document_ = document;
  for (auto key : lists) document->addObserverForKey(this, key);
  observeDownload();
}
void FilmDownloadObserver::dealloc() {
  if (auto document = document_.get())
    for (auto key : lists) document->removeObserverForKey(this, key);
  clearBindingsContext(this);
  super::dealloc();
}
void FilmDownloadObserver::observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&,
                                                                       const void*) {
  observeDownload();
  onChange_();
}
void FilmDownloadObserver::observeDownload() {
  QWBindingsContext context(this);
  auto notify = [this](auto&) { onChange_(); };
  if (auto downloaded = document_.get()->downloadedMovie(film_))
    for (auto key : {"timeIntervalBeforeDying", "downloadedDate"}) bindWithBlock(downloaded, key, notify);
  if (auto downloader = downloaderOfFilm(film_))
    for (auto key : {"progress", "obstacle"}) bindWithBlock(downloader, key, notify);
}
