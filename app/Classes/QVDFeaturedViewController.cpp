#include "app/Classes/QVDFeaturedViewController.h"

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/QVDFilmView.h"
#include "app/Classes/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"

IMPLEMENT(QVDFeaturedViewController)

void QVDFeaturedViewController::postInit() {
  super::postInit();
  film_ = make<QVDViewTemplate>();
  film_->setViewCreationBlock([] { return inflateViewFromStyleWithId("FeaturedFilm"); });
  film_->setViewSetupBlock([this](auto& view, auto& film, auto&) {
    as<QVDFilmView>(view)->setMovie(as<QVDMovie>(film));
    auto films = items(dataSource());
    auto next = films->indexOfObjectIdenticalTo(film) + 1;
    if (next < films->count()) fetchPictureInAdvance(as<QVDMovie>(films[next]));
  });
}
void QVDFeaturedViewController::setupGrid() {
  setGridSize({1, 1});
  setNumberOfPagesToPrefetch(7);
  setEmptyContentMessage(QWLocalizedStringWithString("No films"));
  setFeedSourceCreationBlock([] { return QVDWebService::sourceForFeaturedMovies(); });
}
void QVDFeaturedViewController::viewDidLoad() {
  auto background = make<UIView>(view()->bounds());
  background->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  super::viewDidLoad();
  setBackgroundView(background);
  updatePlaceholderView();
}
