#include "app/Classes/QVDFeaturedViewController.h"

#include "app/Classes/Classes-iPad/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/QVDDocument.h"
#include "app/Classes/QVDFilmView.h"
#include "app/Classes/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "platform/Foundation/NSNotificationCenter.h"

IMPLEMENT(QVDFeaturedViewController)

static constexpr uint64_t most = 7;

void QVDFeaturedViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (!films_) {
    films_ = QVDWebService::sourceForFeaturedMovies();
    QVDDocument::sharedDocument()->addObserverForKey(this, objectsKey(*films_));
    NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
        this, "networkChanged:", kNetworkReachabilityChangedNotification,
        ZUVOdeDelegateMessageHandler::sharedMessageHandler()->reachability());
  }
  if (!items(films_)->count()) fetchNextItems(films_, most);
  showFilms();  // a changed sheet brings new views
}
void QVDFeaturedViewController::networkChanged(const Object&) {
  auto reachability = ZUVOdeDelegateMessageHandler::sharedMessageHandler()->reachability();
  if (reachability->currentReachabilityStatus() == NotReachable || items(films_)->count()) return;
  films_->cancelFetch();  // it may have been put off when the network went
  fetchNextItems(films_, most);
}
void QVDFeaturedViewController::dealloc() {
  if (films_) QVDDocument::sharedDocument()->removeObserverForKey(this, objectsKey(*films_));
  super::dealloc();
}

void QVDFeaturedViewController::observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&,
                                                                            const void*) {
  showFilms();
}
void QVDFeaturedViewController::showFilms() {
  auto films = items(films_);
  for (size_t i = 0; i < most; ++i) {
    auto place = as<QVDFilmView>(viewWithName(view(), format("film%ld", i + 1)));
    auto film = i < films->count() ? as<QVDMovie>(films[i]) : nullptr;
    if (place && place->movie() != film) place->setMovie(film);
  }
}
