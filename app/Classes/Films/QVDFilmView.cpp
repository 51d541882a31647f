#include "app/Classes/Films/QVDFilmView.h"

#include "app/Classes/Films/KeptPictures.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Library/FilmDownload.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"

IMPLEMENT(QVDFilmView)

Ref<QVDMovie> QVDFilmView::movie() const { return movie_; }
void QVDFilmView::setMovie(Ref<QVDMovie> movie) {
  write<Retain>(movie_, movie, "movie");
  showTexts();
  showPicture(picture());
  followDownload();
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
// A film that was made from a few fields has only one of the two.
Ref<NSURL> QVDFilmView::picture() const {
  if (!movie_) return {};
  auto small = movie_->thumbnailURL()->url(), big = movie_->bigThumbnailURL()->url();
  return small && (showsThumbnail() || !big) ? small : big;
}
void QVDFilmView::followDownload() {
  if (!named<UIView>("state")) return;
  auto show = [this] { showText("state", downloadStateOfFilm(movie_)); };
  download_ = movie_ ? make<FilmDownloadFollower>(movie_, show) : nullptr;
  show();
}

// One for all: what was fetched for a page that the viewer has left makes room for what he sees.
static QWImageLoader& advance() {
  static auto& one = *new Ref<QWImageLoader>([] {
    auto loader = make<QWImageLoader>();
    loader->setCompletionBlock([](auto& self, auto& picture, bool) { KeptPictures::keep(picture, self->imageURL()); });
    return loader;
  }());
  return *one;
}
static void fetchPictureInAdvance(const Ref<QVDMovie>& movie) {
  if (movie && ZUVOdeDelegateMessageHandler::isOnline())
    advance().loadImageWithContentOfURL(movie->bigThumbnailURL()->url());
}
void QVDFilmView::thenFetchPictureOf(const Ref<QVDMovie>& next) {
  next_ = next;
  auto still = named<QWImageView>("still");
  still && still->image() ? fetchPictureInAdvance(std::exchange(next_, nullptr)) : advance().cancel();
}
void QVDFilmView::imageViewDidLoadImageCached(const Ref<QWImageView>& still, const Ref<UIImage>& image, bool cached) {
  super::imageViewDidLoadImageCached(still, image, cached);
  fetchPictureInAdvance(std::exchange(next_, nullptr));
}
Ref<QVDMovie> movieAfter(const Ref<QVDMovie>& movie, const Array& movies) {
  auto next = movies->indexOfObjectIdenticalTo(movie) + 1;
  return next < movies->count() ? as<QVDMovie>(movies[next]) : nullptr;
}
