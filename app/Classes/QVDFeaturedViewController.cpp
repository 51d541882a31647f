#include "app/Classes/QVDFeaturedViewController.h"

#include "app/Classes/Classes-iPad/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/QVDDocument.h"
#include "app/Classes/QVDFilmView.h"
#include "app/Classes/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QVDFeaturedViewController)

static constexpr uint64_t most = 7;

void QVDFeaturedViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (!films_) followFilms();
  fetchFilms();
  showFilms();  // a changed sheet brings new views
}
void QVDFeaturedViewController::followFilms() {
  films_ = QVDWebService::sourceForFeaturedMovies();
  QVDDocument::sharedDocument()->addObserverForKey(this, objectsKey(*films_));
  auto center = NSNotificationCenter::defaultCenter();
  center->addObserverSelectorNameObject(this, "tryAgain:", kNetworkReachabilityChangedNotification,
                                        ZUVOdeDelegateMessageHandler::sharedMessageHandler()->reachability());
  center->addObserverSelectorNameObject(this, "tryAgain:", UIApplicationWillEnterForegroundNotification, nullptr);
}
void QVDFeaturedViewController::fetchFilms() {
  if (items(films_)->count()) return;
  films_->setHasMore(true);  // the catalogue may have had none the last time
  fetchNextItems(films_, most);
}
void QVDFeaturedViewController::tryAgain(const Object&) {
  auto reachability = ZUVOdeDelegateMessageHandler::sharedMessageHandler()->reachability();
  if (reachability->currentReachabilityStatus() == NotReachable) return;
  for (size_t i = 0; i < most; ++i)
    if (auto shown = place(i)) shown->loadMissingPicture();
  if (items(films_)->count()) return;
  films_->cancelFetch();  // it may have been put off when the network went
  fetchFilms();
}
void QVDFeaturedViewController::dealloc() {
  if (films_) QVDDocument::sharedDocument()->removeObserverForKey(this, objectsKey(*films_));
  super::dealloc();
}

void QVDFeaturedViewController::observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&,
                                                                            const void*) {
  showFilms();
}
Ref<QVDFilmView> QVDFeaturedViewController::place(size_t index) {
  return as<QVDFilmView>(viewWithName(view(), format("film%ld", index + 1)));
}
void QVDFeaturedViewController::showFilms() {
  auto films = items(films_);
  for (size_t i = 0; i < most; ++i) {
    auto place = this->place(i);
    auto film = i < films->count() ? as<QVDMovie>(films[i]) : nullptr;
    if (!place) continue;
    if (place->movie() != film) place->setMovie(film);
    place->setHidden(films->count() && !film);  // until they come, their places are seen
  }
}
