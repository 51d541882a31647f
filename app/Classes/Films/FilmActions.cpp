#include "app/Classes/Films/FilmActions.h"

#include "app/Classes/Account/QVDLoginViewController.h"
#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Library/FilmDownload.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDMovieDownloader.h"

using Film = const Ref<QVDMovie>&;
using Screen = const Ref<UIViewController>&;

static Ref<QVDDocument> library() { return QVDDocument::sharedDocument(); }

static void showRentPage(Film film, Screen screen) {
  WebDataSingleton::postMobileSessionForMovieSlugWithViewController(film->identifier(), screen);
}
// Only members can rent, so this may present the log-in first. The rentals are fetched after it, since the member may
// have rented the film already.
static void rent(Film film, Screen screen) {
  if (CatalogueSite::memberToken()) return showRentPage(film, screen);
  auto continueRenting = [film, weakScreen = Weak<UIViewController>(screen)](auto&) {
    auto screen = weakScreen.get();
    bool isInFront = screen && screen->isShown() && !screen->presentedViewController();
    if (isInFront && hasToBeRented(film)) showRentPage(film, screen);
  };
  QVDLoginViewController::presentFrom(
      screen, [continueRenting] { WebDataSingleton::getMyRentalsWithCompletion(continueRenting); });
}

static void download(Film film, Screen) { library()->downloadMovie(film); }
static void removeDownload(Film film, Screen) { library()->removeObjectsForKey(arrayOf(film), QVDDownloadedKey); }

static void resumeDownload(Film film, Screen) {
  if (auto downloader = downloaderOfFilm(film)) downloader->resumeDownload();
}

static void addFavourite(Film film, Screen) {
  library()->addObjectsForKey(arrayOf(film), QVDFavoritesKey);
  library()->saveObjectsForKey(QVDFavoritesKey);
}
static void removeFavourite(Film film, Screen) { library()->removeObjectsForKey(arrayOf(film), QVDFavoritesKey); }

bool hasStream(Film film) { return film->streamURL() && film->streamURL()->url(); }
bool hasToBeRented(Film film) {
  bool isPlayableOffline = film->downloadedDate() && film->timeIntervalBeforeDying() > 0;
  return !film->is_free() && !isPlayableOffline && !WebDataSingleton::rentalOfFilm(film->identifier());
}
std::vector<FilmAction> actionsFor(Film film) {
  std::vector<FilmAction> actions;
  bool isDownloaded = bool(library()->downloadedMovie(film));
  if (hasToBeRented(film))
    actions.push_back({"main", "Rent", nullptr, rent});
  else if (hasStream(film))
    actions.push_back({"main", "Watch", nullptr, playFilm});
  if (film->trailer()) actions.push_back({"trailer", "Trailer", nullptr, playTrailer});
  if (isDownloaded)
    actions.push_back({"download", film->downloadedDate() ? "Remove Download" : "Cancel Download",
                       "icon-downloaded-selected", removeDownload});
  else if (hasStream(film) && !hasToBeRented(film))
    actions.push_back({"download", "Download", "icon-downloaded", download});
  if (auto downloader = downloaderOfFilm(film); downloader && downloader->obstacle())
    actions.push_back({"again", "Retry", nullptr, resumeDownload});
  if (library()->objectsForKey(QVDFavoritesKey)->containsObject(film))
    actions.push_back({"keep", "Favorite", "icon-favorites-selected", removeFavourite});
  else
    actions.push_back({"keep", "Favorite", "icon-favorites", addFavourite});
  return actions;
}
