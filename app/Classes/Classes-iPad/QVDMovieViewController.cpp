#include "app/Classes/Classes-iPad/QVDMovieViewController.h"

#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Films/QVDFilmPage.h"
#include "app/Classes/Films/QVDFilmView.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QVDMovieViewController)
IMPLEMENT(QVDPartnerMovieViewController)

[[maybe_unused]] static const FilmPageFunction known = makeTabletFilmPage =
    [](auto& film, auto& list) -> Ref<UIViewController> { return make<QVDMovieViewController>(list, film); };

void QVDMovieViewController::init(const FeedSourceCreationBlock& list, const Ref<QVDMovie>& film) {
  list_ = list;
  film_ = film;
  super::init();
}
void QVDMovieViewController::setupGrid() {
  setGridSize({1, 1});
  setNumberOfPagesToPrefetch(2);
  setIsLanguageDependent(false);
  setFeedSourceCreationBlock([this] { return createFilmSource(); });
  pageTemplate_ = make<QVDViewTemplate>();
  pageTemplate_->setViewCreationBlock([this] { return QVDFilmPage::pageFor(this); });
  pageTemplate_->setViewSetupBlock([this](auto& view, auto& film, auto&) {
    as<QVDFilmPage>(view)->setMovie(as<QVDMovie>(film));
    if (auto shown = as<QVDFilmView>(viewWithName(view, "film")))
      shown->prefetchPictureOf(movieAfter(as<QVDMovie>(film), items(dataSource())));
  });
}

// ---- films. The pages show a copy of the list, so they stay when the original list changes. More films are added as
// long as the original list still contains the last film of the copy at the same position.

static void addNewFilms(const Ref<QWFeedSource>& source, const Ref<QWFeedSource>& list) {
  if (!source || !source->isFetching() || awaitsItems(*list)) return;
  auto known = items(source), all = items(list);
  bool continues = all->count() > known->count() && equal(all[known->count() - 1], known->lastObject());
  source->addItems(continues ? all->subarrayWithRange({known->count(), all->count() - known->count()})
                             : make<NSArray>());
}
static void observeList(const Ref<QWFeedSource>& source, const Ref<QWFeedSource>& list) {
  QWBindingsContext context(source);
  for (auto key : {"currentIndex", "isFetching"})
    bindWithBlock(list, key, [source = Weak<QWFeedSource>(source), list = Weak<QWFeedSource>(list)](auto&) {
      addNewFilms(source.get(), list.get());
    });
  source->setFetchBlock([list](auto& source, NSRange range) {
    if (items(list)->count() <= range.location) fetchNextItems(list, range.length);
    addNewFilms(source, list);
  });
}
Ref<QWFeedSource> QVDMovieViewController::createFilmSource() {
  films_ = make<QVDPersistentDocument>();
  auto source = feedSourceWithDocumentForKey(films_, "films");
  auto list = list_ ? list_() : nullptr;
  bool isInList = list && items(list)->containsObject(film_);
  films_->addObjectsForKey(isInList ? items(list)->copied() : arrayOf(film_), objectsKey(*source));
  if (isInList) observeList(source, list);
  source->setHasMore(isInList);
  return source;
}

// ---- the screen

void QVDMovieViewController::viewDidLoad() {
  super::viewDidLoad();
  registerOnSelectedPageChangeSelector(this, "showTitleOfPage:");
}
// Called for each page change, and also when the screen appears again.
void QVDMovieViewController::showTitleOfPage(const Ref<NSNumber>& page) {
  auto films = items(dataSource());
  auto index = uint64_t(page->longLongValue());
  if (index >= films->count()) return;
  auto film = as<QVDMovie>(films[index]);
  setTitle(film->title());
  scrollListToFilm(film);
}
// Scrolls the previous screen to the current film, so that it is visible when the viewer goes back.
void QVDMovieViewController::scrollListToFilm(const Ref<QVDMovie>& film) {
  auto screens = navigationController() ? navigationController()->viewControllers() : make<NSArray>();
  auto position = screens->indexOfObject(this);
  auto below = position && position != NSNotFound ? as<QVDGridTableViewController>(screens[position - 1]) : nullptr;
  if (!below || !list_ || below->dataSource() != list_()) return;
  auto index = items(below->dataSource())->indexOfObject(film);
  if (index != NSNotFound) below->scrollToModelObjectAtIndexAnimated(int64_t(index), false);
}
void QVDMovieViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  auto index = film_ ? items(dataSource())->indexOfObject(film_) : NSNotFound;
  if (index == NSNotFound) return;
  tableView()->layoutIfNeeded();
  scrollToModelObjectAtIndexAnimated(int64_t(index), false);
  onSelectedPageChange()->send(arrayOf(pageIndexForModelIndex(int64_t(index))));
  film_ = nullptr;  // only the first appearance scrolls to this film
}

Ref<QVDPartnerMovieViewController> QVDPartnerMovieViewController::controllerForDataSourceFocusOn(
    const FeedSourceCreationBlock& list, const Ref<QVDMovie>& film) {
  return make<QVDPartnerMovieViewController>(list, film);
}
