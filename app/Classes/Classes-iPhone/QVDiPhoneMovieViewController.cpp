#include "app/Classes/Classes-iPhone/QVDiPhoneMovieViewController.h"

#include "app/Classes/QVDFilmPage.h"

IMPLEMENT(QVDiPhoneMovieViewController)

void QVDiPhoneMovieViewController::init(const Ref<QVDMovie>& movie) {
  movie_ = movie;
  super::init();
  setEdgesForExtendedLayout(UIRectEdgeNone);
}
void QVDiPhoneMovieViewController::loadView() {
  auto page = QVDFilmPage::pageFor(this);
  page->setMovie(movie_);
  setView(page);
}
