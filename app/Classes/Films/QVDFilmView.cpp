#include "app/Classes/Films/QVDFilmView.h"

#include "app/Classes/Films/PictureCache.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Library/FilmDownload.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"

IMPLEMENT(QVDFilmView)

Ref<QVDMovie> QVDFilmView::movie() const { return movie_; }
void QVDFilmView::setMovie(Ref<QVDMovie> movie) {
  write<Retain>(movie_, movie, "movie");
  showTexts();
  showPicture(pictureURL());
  observeDownload();
  QWBindingsContext context(this);
  if (!movie) return;
  for (auto text : {"title", "excerpt"}) bindWithBlock(movie, text, [this](auto&) { showTexts(); });
}
void QVDFilmView::showTexts() {
  showText("title", movie_ ? movie_->title() : nullptr);
  showText("about", movie_ ? movie_->excerpt() : nullptr);
  showText("director", movie_ ? movie_->director() : nullptr);
  if (auto shade = named<UIView>("shade")) shade->setHidden(!movie_ || !movie_->title());
}
// Falls back to the other size, since some films have only one of them.
Ref<NSURL> QVDFilmView::pictureURL() const {
  if (!movie_) return {};
  auto small = movie_->thumbnailURL()->url(), big = movie_->bigThumbnailURL()->url();
  return small && (showsThumbnail() || !big) ? small : big;
}
void QVDFilmView::observeDownload() {
  if (!named<UIView>("state")) return;
  auto showState = [this] { showText("state", downloadStateOfFilm(movie_)); };
  downloadObserver_ = movie_ ? make<FilmDownloadObserver>(movie_, showState) : nullptr;
  showState();
}

// Shared by all views, so that a new request cancels the one for a page that the viewer has left.
static QWImageLoader& prefetchLoader() {
  static auto& one = *new Ref<QWImageLoader>([] {
    auto loader = make<QWImageLoader>();
    loader->setCompletionBlock([](auto& self, auto& picture, bool) { PictureCache::store(picture, self->imageURL()); });
    return loader;
  }());
  return *one;
}
static void prefetchPicture(const Ref<QVDMovie>& movie) {
  if (movie && ZUVOdeDelegateMessageHandler::isOnline())
    prefetchLoader().loadImageWithContentOfURL(movie->bigThumbnailURL()->url());
}
void QVDFilmView::prefetchPictureOf(const Ref<QVDMovie>& next) {
  movieToPrefetch_ = next;
  auto still = named<QWImageView>("still");
  still && still->image() ? prefetchPicture(std::exchange(movieToPrefetch_, nullptr)) : prefetchLoader().cancel();
}
void QVDFilmView::imageViewDidLoadImageCached(const Ref<QWImageView>& still, const Ref<UIImage>& image, bool cached) {
  super::imageViewDidLoadImageCached(still, image, cached);
  prefetchPicture(std::exchange(movieToPrefetch_, nullptr));
}
Ref<QVDMovie> movieAfter(const Ref<QVDMovie>& movie, const Array& movies) {
  auto next = movies->indexOfObjectIdenticalTo(movie) + 1;
  return next < movies->count() ? as<QVDMovie>(movies[next]) : nullptr;
}
