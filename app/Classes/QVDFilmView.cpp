#include "app/Classes/QVDFilmView.h"

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(QVDFilmView)

Ref<QVDMovie> QVDFilmView::movie() const { return movie_; }
void QVDFilmView::setMovie(Ref<QVDMovie> movie) {
  write<Retain>(movie_, movie, "movie");
  for (auto& [name, text] :
       {std::pair{"title", movie ? movie->title() : nullptr}, std::pair{"about", movie ? movie->excerpt() : nullptr}})
    if (auto label = as<UILabel>(viewWithName(this, name))) label->setText(text);
  if (auto still = as<UIImageView>(viewWithName(this, "still"))) still->setImage(nullptr);
  loadMissingPicture();
}
void QVDFilmView::loadMissingPicture() {
  auto still = as<UIImageView>(viewWithName(this, "still"));
  if (still && still->image()) return;
  loader_ = make<QWImageLoader>(this);
  if (movie_) loader_->loadImageWithContentOfURL(movie_->bigThumbnailURL()->url());
}

void QVDFilmView::imageLoaderDidLoadImageCached(const Ref<QWImageLoader>&, const Ref<UIImage>& image, bool) {
  if (auto still = as<UIImageView>(viewWithName(this, "still"))) still->setImage(image);
}
