#include "app/Classes/Classes-iPhone/QVDiPhoneMovieViewController.h"

#include "app/Classes/QVDFilmPage.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"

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
  QWBindingsContext context(this);
  bindWithBlock(movie_, "title", [this](auto&) { setTitle(movie_->title()); });  // in another language
}
