#include "app/Classes/Films/QVDFilmPage.h"

#include <algorithm>
#include <cmath>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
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

static constexpr const char* buttons[] = {"main", "trailer", "download", "keep", "again"};

Ref<Page> Page::pageFor(const Ref<UIViewController>& screen) {
  auto page = inflatePartFromStyleWithId<Page>("FilmPage");
  page->screen_ = screen;
  page->bindButtons();
  page->followApplication();
  return page;
}
void Page::dealloc() {
  leaveRelated();
  removeAllBindingsForContext(detailsContext());
  clearBindingsContext(this);
  super::dealloc();
}
template <class V>
Ref<V> Page::part(const char* name) {
  return partWithName<V>(this, name);
}

// ---- the film

Ref<QVDMovie> Page::movie() const { return movie_; }
void Page::setMovie(Ref<QVDMovie> movie) {
  if (movie == movie_) return;
  write<Retain>(movie_, movie, "movie");
  download_ = movie ? make<FilmDownloadFollower>(movie, [this] { showOffers(); }) : nullptr;
  partner_ = nullptr;
  lacksDetails_ = false;
  removeAllBindingsForContext(detailsContext());
  followRelated(movie && movie->identifier() ? QVDWebService::sourceForRelatedMovies(movie->identifier()) : nullptr);
  setContentOffset({});
  show();
  if (window()) ask();
}
// The library has a record of its own for a film that is downloaded.
Ref<QVDMovie> Page::record() const {
  auto own = movie_ ? QVDDocument::sharedDocument()->downloadedMovie(movie_) : nullptr;
  return own ? own : movie_;
}
void Page::didMoveToWindow() {
  super::didMoveToWindow();
  if (!window() || !movie_) return;
  show();
  ask();
}
void Page::followApplication() {
  QWBindingsContext context(this);
  auto askAnew = [this] {
    if (!window() || !movie_) return;
    show();
    ask();
  };
  // After hours away, the addresses of a film may have ended.
  for (auto back : {kNetworkReachabilityChangedNotification, kApplicationBecameActiveNotification})
    bindNotificationNameWithBlock(back, [askAnew](auto&) { askAnew(); });
  bindNotificationNameWithBlock(QVDMoviesLanguageDidChangeNotification,
                                [this, askAnew](auto&) {  // the films speak another language
                                  partner_ = nullptr;
                                  askAnew();
                                });
  bindNotificationNameWithBlock(QVDMyRentalsUpdateNotification, [this](auto&) {
    if (!movie_) return;
    show();
    if (window() && !hasToBeRented(record())) askForDetails();  // its stream may be for members only
  });
}

// ---- what it shows

// On a phone that lies on its side, there is room for the first buttons, too.
void Page::layoutSubviews() {
  auto& film = layoutBox(part<QVDFilmView>("film"));
  if (!pictureHeight_) pictureHeight_ = film.fixedHeight();
  if (auto height = std::min(pictureHeight_, std::floor(0.7 * bounds().size.height)); height != film.fixedHeight())
    film.setFixedHeight(height);
  super::layoutSubviews();
}

// Of 1H52M, what stands before its H or M.
static int countOf(const std::string& duration, char unit) {
  auto end = std::min(duration.find(unit), duration.size());
  auto begin = end;
  while (begin && std::isdigit(duration[begin - 1])) --begin;
  return end < duration.size() ? std::atoi(duration.c_str() + begin) : 0;
}
// 1998 · 1 h 52 min, or what is known of it.
static String factsOf(const Ref<QVDMovie>& film) {
  auto duration = film->duration() ? film->duration()->utf8() : "";
  std::string year = film->year() ? std::to_string(film->year()) : "", time;
  for (auto [unit, word] : {std::pair{'H', " h "}, std::pair{'M', " min"}})
    if (int count = countOf(duration, unit)) time += std::to_string(count) + word;
  return year + (year.empty() || time.empty() ? "" : " · ") + time;
}

void Page::show() {
  auto film = record();
  if (!film) return;
  part<QVDFilmView>("film")->setMovie(film);
  showText("facts", factsOf(film));
  showText("story", film->summary());
  showText("credits", film->director());
  part<QVDChannelView>("partner")->setHidden(!partner_);
  showOffers();
}
// This alone changes with each part of a download that arrives.
void Page::showOffers() {
  if (part<QVDFilmView>("film")->movie() != record()) {  // its download has come or gone
    show();
    if (window()) ask();
    return;
  }
  showText("note", note());
  actions_ = actionsFor(record());
  for (auto name : buttons) {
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
// Below the buttons: how long a download takes and stays, what renting means, or why there is nothing to watch.
String Page::note() const {
  auto film = record();
  if (auto state = downloadStateOfFilm(film)) return state;
  if (hasToBeRented(film)) return partner_ ? partner_->rentalDescription() : nullptr;
  auto details = film->feedSourceForDetails();
  if (hasStream(film) || (details && details->isFetching())) return {};
  return QWLocalizedStringWithString(ZUVOdeDelegateMessageHandler::isOnline() ? "kNotToBeWatched"
                                                                              : "No Internet Connection");
}

void Page::bindButtons() {
  for (auto name : {"main", "trailer"})
    bindEventWithBlock(part<UIButton>(name), UIControlEventTouchDown, [this] {
      if (auto screen = screen_.get()) prepareToPlay(screen);
    });
  for (auto name : buttons)
    bindEventWithBlock(part<UIButton>(name), UIControlEventTouchUpInside, [this, name] {
      auto screen = screen_.get();
      if (!screen) return;
      for (auto& action : std::vector(actions_))
        if (action.isFor(name)) action.perform(record(), screen);
      showOffers();
    });
}

// ---- what it asks for

// Without a network each question would only bring up a message.
void Page::ask() {
  if (!ZUVOdeDelegateMessageHandler::isOnline()) return;
  askForDetails();
  follower_->screenAppears();
}
void Page::askForDetails() {
  auto film = record();
  if (!film->feedSourceForDetails()) film->setFeedSourceForDetails(QVDWebService::sourceForMovieDetails(film));
  auto source = film->feedSourceForDetails();
  {
    QWBindingsContext context(detailsContext());
    bindWithBlock(source, "isFetching", [this](auto& isFetching) {
      show();
      if (!unboxed<bool>(isFetching)) askForPartner();
    });
  }
  as<QWWebSource>(source)->setCompletionBlock(
      [page = Weak<Page>(this), film = Weak<QVDMovie>(film)](auto&, auto& error) {
        if (auto self = page.get(); self && self->movie_ && self->record() == film.get()) self->followAnswer(error);
      });
  source->fetchRange({0, 1});
}
// A description is no list, which its source reports as a failure, too.
void Page::followAnswer(const Ref<NSError>& error) {
  lacksDetails_ = error && !is<NSDictionary>(error->userInfo()[QWWebSourceErrorResultKey]);
  if (lacksDetails_) follower_->sourceHasFailed(nullptr);
}
void Page::askForPartner() {
  auto slug = record()->partner_slug();
  if (partner_ || !slug) return;
  auto take = [page = Weak<Page>(this), slug](const Object& answer) {
    auto self = page.get();
    auto partner = as<NSDictionary>(answer);
    if (!self || !partner || !self->movie_ || !equal(self->record()->partner_slug(), slug)) return;
    self->partner_ = make<QVDPartner>(partner);
    self->part<QVDChannelView>("partner")->setItem(self->partner_);
    self->show();
  };
  WebDataSingleton::getPartnerWithSlugAndCompletionAndFailure(slug, take, nullptr);
}

// ---- films like it

static constexpr size_t mostRelated = 8;

void Page::followRelated(const Ref<QWFeedSource>& source) {
  leaveRelated();
  if (!follower_) follower_ = make<QVDFeedFollower>(Ref<QVDFeedScreen>(this));
  follower_->follow(source);
  if (source) feedDocument(*source)->retainObjectsForKey(objectsKey(*source));
  related_ = source;
  showRelated();
}
void Page::leaveRelated() {
  if (follower_) follower_->follow(nullptr);
  if (auto document = related_ ? feedDocument(*related_) : nullptr)
    document->releaseObjectsForKey(objectsKey(*related_));
  related_ = nullptr;
}
void Page::askForMore() {
  if (!ZUVOdeDelegateMessageHandler::isOnline()) return;
  if (!items(related_)->count()) fetchNextItems(related_, mostRelated);
  if (lacksDetails_) askForDetails();
}
void Page::showRelated() {
  auto all = related_ ? items(related_) : make<NSArray>();
  auto films = all->subarrayWithRange({0, std::min(all->count(), mostRelated)});
  if (shownRelated_ && shownRelated_->isEqual(films)) return;
  shownRelated_ = films;
  showText("relatedTitle", films->count() ? QWLocalizedStringWithString("kRelatedFilms") : nullptr);
  auto box = layoutBoxOf(layoutBox(*this).layoutWithName("related"));
  if (!box) return NSLog("No layout called 'related' lies in this QVDFilmPage: films like it are left out");
  box->removeAllLayoutBoxes();
  for (auto& film : films) {
    auto view = inflatePartFromStyleWithId<QVDFilmView>("Film");
    view->setMovie(as<QVDMovie>(film));
    openFilmWhenTapped(view, screen_.get(), [source = related_] { return source; });
    box->addLayoutBox(view);
  }
}
