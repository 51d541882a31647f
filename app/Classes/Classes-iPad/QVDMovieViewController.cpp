#include "app/Classes/Classes-iPad/QVDMovieViewController.h"

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/QVDDocument.h"
#include "app/Classes/QVDFilmPage.h"
#include "app/Classes/QVDFilmView.h"
#include "framework/Classes/Network/QWWebSource.h"

IMPLEMENT(QVDMovieViewController)
IMPLEMENT(QVDPartnerMovieViewController)

void QVDMovieViewController::init(const FeedSourceCreationBlock& list, const Ref<QVDMovie>& film) {
  list_ = list;
  film_ = film;
  super::init();
}
void QVDMovieViewController::setupGrid() {
  setGridSize({1, 1});
  setNumberOfPagesToPrefetch(2);
  setFeedSourceCreationBlock([this] { return sourceWithFilm(); });
  page_ = make<QVDViewTemplate>();
  page_->setViewCreationBlock([this] { return QVDFilmPage::pageFor(this); });
  page_->setViewSetupBlock([this](auto& view, auto& film, auto&) {
    as<QVDFilmPage>(view)->setMovie(as<QVDMovie>(film));
    fetchPictureAfter(as<QVDMovie>(film), items(dataSource()));
  });
}

// The viewer's own lists change under the pages: they show them as they were when the film was opened.
Ref<QWFeedSource> QVDMovieViewController::sourceWithFilm() {
  auto source = list_ ? list_() : nullptr;
  bool isThere = source && items(source)->containsObject(film_);
  if (isThere && is<QWWebSource>(source)) return source;
  auto document = QVDDocument::sharedDocument();
  auto own = feedSourceWithDocumentForKey(document, format("films of %p", this));
  document->addObjectsForKey(isThere ? as<NSArray>(items(source)->copy()) : arrayOf(film_), objectsKey(*own));
  own->setHasMore(false);
  return own;
}
void QVDMovieViewController::viewDidLoad() {
  super::viewDidLoad();
  setTitle(film_->title());
}
void QVDMovieViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  auto index = film_ ? items(dataSource())->indexOfObject(film_) : NSNotFound;
  if (index == NSNotFound) return;
  tableView()->layoutIfNeeded();
  scrollToModelObjectAtIndexAnimated(int64_t(index), false);
  onSelectedPageChange()->send(arrayOf(pageIndexForModelIndex(int64_t(index))));
  film_ = nullptr;  // from here on it is the viewer who turns the pages
}

Ref<QVDPartnerMovieViewController> QVDPartnerMovieViewController::controllerForDataSourceFocusOn(
    const FeedSourceCreationBlock& list, const Ref<QVDMovie>& film) {
  return make<QVDPartnerMovieViewController>(list, film);
}
