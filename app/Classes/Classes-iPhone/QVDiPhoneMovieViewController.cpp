#include "app/Classes/Classes-iPhone/QVDiPhoneMovieViewController.h"

#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Films/QVDFilmPage.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"

IMPLEMENT(QVDiPhoneMovieViewController)

[[maybe_unused]] static const FilmPageFunction known =
    makePhoneFilmPage = [](auto& film, auto&) -> Ref<UIViewController> {
  auto page = make<QVDiPhoneMovieViewController>(film);
  page->setTitle(film->title());
  return page;
};

void QVDiPhoneMovieViewController::init(const Ref<QVDMovie>& movie) {
  movie_ = movie;
  super::init();
  setEdgesForExtendedLayout(UIRectEdgeNone);
}
void QVDiPhoneMovieViewController::loadView() {
  auto page = QVDFilmPage::pageFor(this);
  page->setMovie(movie_);
  setView(page);
  // The page may show the library's own record of the film instead, whose title can be in another language.
  QWBindingsContext context(this);
  bindWithBlock(viewWithName(page, "film"), "movie", [this](auto& film) {
    if (film) setTitle(as<QVDMovie>(film)->title());
  });
}
