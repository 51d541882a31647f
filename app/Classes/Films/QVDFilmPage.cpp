#include "app/Classes/Films/QVDFilmPage.h"

#include <algorithm>
#include <cmath>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Films/FilmPlayback.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Films/QVDChannelView.h"
#include "app/Classes/Films/QVDFilmView.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "app/Classes/Library/FilmDownload.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDWebService.h"
#include "app/Classes/Records/QVDPartner.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"

IMPLEMENT(QVDFilmPage)

using Page = QVDFilmPage;

static constexpr const char* buttonNames[] = {"main", "trailer", "download", "keep", "again"};

Ref<Page> Page::pageFor(const Ref<UIViewController>& screen) {
  auto page = inflatePartFromStyleWithId<Page>("FilmPage");
  page->screen_ = screen;
  page->bindButtonActions();
  page->observeNetworkAndLanguage();
  return page;
}
void Page::dealloc() {
  releaseRelatedFilms();
  removeAllBindingsForContext(detailsContext());
  clearBindingsContext(this);
  super::dealloc();
}
template <class V>
Ref<V> Page::part(const char* name) {
  return requiredViewWithName<V>(this, name);
}

// ---- the film

Ref<QVDMovie> Page::movie() const { return movie_; }
void Page::setMovie(Ref<QVDMovie> movie) {
  if (movie == movie_) return;
  write<Retain>(movie_, movie, "movie");
  downloadObserver_ = movie ? make<FilmDownloadObserver>(movie, [this] { updateButtonsAndNote(); }) : nullptr;
  partner_ = nullptr;
  hasDetailsFailed_ = false;
  removeAllBindingsForContext(detailsContext());
  setRelatedSource(movie && movie->identifier() ? QVDWebService::sourceForRelatedMovies(movie->identifier()) : nullptr);
  setContentOffset({});
  displayFilmData();
  if (window()) fetchDetailsAndRelatedFilms();
}
// Returns the library's record if the film is downloaded, since only that one knows the local file.
Ref<QVDMovie> Page::downloadedCopyOrMovie() const {
  auto downloaded = movie_ ? QVDDocument::sharedDocument()->downloadedMovie(movie_) : nullptr;
  return downloaded ? downloaded : movie_;
}
void Page::didMoveToWindow() {
  super::didMoveToWindow();
  if (!window() || !movie_) return;
  displayFilmData();
  fetchDetailsAndRelatedFilms();
}
void Page::observeNetworkAndLanguage() {
  QWBindingsContext context(this);
  auto refresh = [this] {
    if (!window() || !movie_) return;
    displayFilmData();
    fetchDetailsAndRelatedFilms();
  };
  // Requests wait while there is no network, and the film's signed URLs may expire in the background.
  for (auto notification : {kNetworkReachabilityChangedNotification, kApplicationBecameActiveNotification})
    bindNotificationNameWithBlock(notification, [refresh](auto&) { refresh(); });
  bindNotificationNameWithBlock(QVDMoviesLanguageDidChangeNotification, [this, refresh](auto&) {
    partner_ = nullptr;
    refresh();
  });
  bindNotificationNameWithBlock(QVDMyRentalsUpdateNotification, [this](auto&) {
    if (!movie_) return;
    displayFilmData();
    if (window() && !hasToBeRented(downloadedCopyOrMovie()))
      fetchDetails();  // the catalogue may not have returned the stream before
  });
}

// ---- content

// Limits the picture's height, so that the first buttons are visible on a phone in landscape orientation.
void Page::layoutSubviews() {
  auto& film = layoutBox(part<QVDFilmView>("film"));
  if (!pictureHeight_) pictureHeight_ = film.fixedHeight();
  if (auto height = std::min(pictureHeight_, std::floor(0.7 * bounds().size.height)); height != film.fixedHeight())
    film.setFixedHeight(height);
  super::layoutSubviews();
}

// Returns the number before a unit: for "1H52M", 1 before 'H' and 52 before 'M'. Returns 0 if there is none.
static int numberBefore(const std::string& duration, char unit) {
  auto end = std::min(duration.find(unit), duration.size());
  auto begin = end;
  while (begin && std::isdigit(duration[begin - 1])) --begin;
  return end < duration.size() ? std::atoi(duration.c_str() + begin) : 0;
}
// Returns "1998 · 1 h 52 min", without the parts that are unknown.
static String factsOf(const Ref<QVDMovie>& film) {
  auto duration = film->duration() ? film->duration()->utf8() : "";
  std::string year = film->year() ? std::to_string(film->year()) : "", time;
  for (auto [unit, word] : {std::pair{'H', " h "}, std::pair{'M', " min"}})
    if (int count = numberBefore(duration, unit)) time += std::to_string(count) + word;
  return year + (year.empty() || time.empty() ? "" : " · ") + time;
}

void Page::displayFilmData() {
  auto film = downloadedCopyOrMovie();
  if (!film) return;
  part<QVDFilmView>("film")->setMovie(film);
  showText("facts", factsOf(film));
  showText("story", film->summary());
  showText("credits", film->director());
  part<QVDChannelView>("partner")->setHidden(!partner_);
  updateButtonsAndNote();
}
// Updates the buttons and the note below them. This is called often during a download.
void Page::updateButtonsAndNote() {
  if (part<QVDFilmView>("film")->movie() != downloadedCopyOrMovie()) {  // the download was added or removed
    displayFilmData();
    if (window()) fetchDetailsAndRelatedFilms();
    return;
  }
  showText("note", noteText());
  actions_ = actionsFor(downloadedCopyOrMovie());
  for (auto name : buttonNames) {
    auto button = part<UIButton>(name);
    auto action = std::find_if(actions_.begin(), actions_.end(), [&](auto& a) { return a.isFor(name); });
    button->setHidden(action == actions_.end());
    if (button->hidden()) continue;
    auto title = QWLocalizedStringWithString(action->title);
    auto icon = action->icon ? UIImage::imageNamed(action->icon) : nullptr;
    if (!equal(button->titleForState(UIControlStateNormal), title))
      button->setTitleForState(title, UIControlStateNormal);
    if (button->imageForState(UIControlStateNormal) != icon) button->setImageForState(icon, UIControlStateNormal);
  }
}
void Page::showText(const char* name, const String& text) {
  auto label = part<UILabel>(name);
  if (!equal(label->text(), text)) label->setText(text);
  label->setHidden(!text || !text->length());
}
// Returns the text below the buttons: the state of the download, the terms of the rental, or why the film can't be
// watched.
String Page::noteText() const {
  auto film = downloadedCopyOrMovie();
  if (auto state = downloadStateOfFilm(film)) return state;
  if (hasToBeRented(film)) return partner_ ? partner_->rentalDescription() : nullptr;
  auto details = film->feedSourceForDetails();
  if (hasStream(film) || (details && details->isFetching())) return {};
  return QWLocalizedStringWithString(ZUVOdeDelegateMessageHandler::isOnline() ? "kNotToBeWatched"
                                                                              : "No Internet Connection");
}

void Page::bindButtonActions() {
  for (auto name : {"main", "trailer"})
    bindEventWithBlock(part<UIButton>(name), UIControlEventTouchDown, [this] {
      if (auto screen = screen_.get()) FilmPlayback::prepare(screen);
    });
  for (auto name : buttonNames)
    bindEventWithBlock(part<UIButton>(name), UIControlEventTouchUpInside, [this, name] {
      auto screen = screen_.get();
      if (!screen) return;
      for (auto& action : std::vector(actions_))
        if (action.isFor(name)) action.perform(downloadedCopyOrMovie(), screen);
      updateButtonsAndNote();
    });
}

// ---- requests

// Does nothing without a network, since a request would show the alert for a missing connection.
void Page::fetchDetailsAndRelatedFilms() {
  if (!ZUVOdeDelegateMessageHandler::isOnline()) return;
  fetchDetails();
  relatedFetcher_->resumeFetching();
}
void Page::fetchDetails() {
  auto film = downloadedCopyOrMovie();
  if (!film->feedSourceForDetails()) film->setFeedSourceForDetails(QVDWebService::sourceForMovieDetails(film));
  auto source = film->feedSourceForDetails();
  {
    QWBindingsContext context(detailsContext());
    bindWithBlock(source, "isFetching", [this](auto& isFetching) {
      displayFilmData();
      if (!unboxed<bool>(isFetching)) fetchPartner();
    });
  }
  as<QWWebSource>(source)->setCompletionBlock(
      [page = Weak<Page>(this), film = Weak<QVDMovie>(film)](auto&, auto& error) {
        if (auto self = page.get(); self && self->movie_ && self->downloadedCopyOrMovie() == film.get())
          self->handleDetailsResult(error);
      });
  source->fetchRange({0, 1});
}
// The source reports an error even if the details have arrived, because it expects a list and gets a dictionary.
void Page::handleDetailsResult(const Ref<NSError>& error) {
  hasDetailsFailed_ = error && !is<NSDictionary>(error->userInfo()[QWWebSourceErrorResultKey]);
  if (hasDetailsFailed_) relatedFetcher_->retryAfterFailure(nullptr);
}
void Page::fetchPartner() {
  auto slug = downloadedCopyOrMovie()->partner_slug();
  if (partner_ || !slug) return;
  auto onSuccess = [page = Weak<Page>(this), slug](const Object& answer) {
    auto self = page.get();
    auto partner = as<NSDictionary>(answer);
    if (!self || !partner || !self->movie_ || !equal(self->downloadedCopyOrMovie()->partner_slug(), slug)) return;
    self->partner_ = make<QVDPartner>(partner);
    self->part<QVDChannelView>("partner")->setItem(self->partner_);
    self->displayFilmData();
  };
  WebDataSingleton::getPartnerWithSlugAndCompletionAndFailure(slug, onSuccess, nullptr);
}

// ---- related films

static constexpr size_t maxRelatedFilms = 8;

void Page::setRelatedSource(const Ref<QWFeedSource>& source) {
  releaseRelatedFilms();
  if (!relatedFetcher_) relatedFetcher_ = make<QVDFeedFetcher>(Ref<QVDFeedScreen>(this));
  relatedFetcher_->observeSource(source);
  if (source) feedDocument(*source)->retainObjectsForKey(objectsKey(*source));
  relatedFilmsSource_ = source;
  updateRelatedFilms();
}
void Page::releaseRelatedFilms() {
  if (relatedFetcher_) relatedFetcher_->observeSource(nullptr);
  if (auto document = relatedFilmsSource_ ? feedDocument(*relatedFilmsSource_) : nullptr)
    document->releaseObjectsForKey(objectsKey(*relatedFilmsSource_));
  relatedFilmsSource_ = nullptr;
}
void Page::fetchItemsIfNeeded() {
  if (!ZUVOdeDelegateMessageHandler::isOnline()) return;
  if (!items(relatedFilmsSource_)->count()) fetchNextItems(relatedFilmsSource_, maxRelatedFilms);
  if (hasDetailsFailed_) fetchDetails();
}
void Page::updateRelatedFilms() {
  auto listed = relatedFilmsSource_ ? items(relatedFilmsSource_) : make<NSArray>();
  auto films = listed->subarrayWithRange({0, std::min(listed->count(), maxRelatedFilms)});
  if (relatedFilms_ && relatedFilms_->isEqual(films)) return;
  relatedFilms_ = films;
  showText("relatedTitle", films->count() ? QWLocalizedStringWithString("kRelatedFilms") : nullptr);
  auto box = layoutBoxOf(layoutBox(*this).layoutWithName("related"));
  if (!box) return NSLog("QVDFilmPage contains no layout called 'related', so related films are left out");
  box->removeAllLayoutBoxes();
  for (auto& film : films) {
    auto view = inflatePartFromStyleWithId<QVDFilmView>("Film");
    view->setMovie(as<QVDMovie>(film));
    openFilmWhenTapped(view, screen_.get(), [source = relatedFilmsSource_] { return source; });
    box->addLayoutBox(view);
  }
}
