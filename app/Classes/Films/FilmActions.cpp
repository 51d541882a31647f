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

static void showShop(Film film, Screen screen) {
  WebDataSingleton::postMobileSessionForMovieSlugWithViewController(film->identifier(), screen);
}
// Only members can rent. Whoever logs in for it may have rented the film already, and mustn't pay again.
static void rent(Film film, Screen screen) {
  if (CatalogueSite::memberToken()) return showShop(film, screen);
  auto goOn = [film, on = Weak<UIViewController>(screen)](auto&) {
    auto screen = on.get();
    bool isInFront = screen && screen->isShown() && !screen->presentedViewController();
    if (isInFront && hasToBeRented(film)) showShop(film, screen);
  };
  QVDLoginViewController::presentFrom(screen, [goOn] { WebDataSingleton::getMyRentalsWithCompletion(goOn); });
}

static void download(Film film, Screen) { library()->downloadMovie(film); }
static void removeDownload(Film film, Screen) { library()->removeObjectsForKey(arrayOf(film), QVDDownloadedKey); }

static void goOn(Film film, Screen) {
  if (auto downloader = downloaderOfFilm(film)) downloader->goOn();
}

static void keep(Film film, Screen) {
  library()->addObjectsForKey(arrayOf(film), QVDFavoritesKey);
  library()->saveObjectsForKey(QVDFavoritesKey);
}
static void letGo(Film film, Screen) { library()->removeObjectsForKey(arrayOf(film), QVDFavoritesKey); }

bool hasStream(Film film) { return film->streamURL() && film->streamURL()->url(); }
bool hasToBeRented(Film film) {
  bool isHere = film->downloadedDate() && film->timeIntervalBeforeDying() > 0;
  return !film->is_free() && !isHere && !WebDataSingleton::rentalOfFilm(film->identifier());
}
std::vector<FilmAction> actionsFor(Film film) {
  std::vector<FilmAction> all;
  bool isDownloaded = bool(library()->downloadedMovie(film));
  if (hasToBeRented(film))
    all.push_back({"main", "Rent", nullptr, rent});
  else if (hasStream(film))
    all.push_back({"main", "Watch", nullptr, playFilm});
  if (film->trailer()) all.push_back({"trailer", "Trailer", nullptr, playTrailer});
  if (isDownloaded)
    all.push_back({"download", film->downloadedDate() ? "Remove Download" : "Cancel Download",
                   "icon-downloaded-selected", removeDownload});
  else if (hasStream(film) && !hasToBeRented(film))
    all.push_back({"download", "Download", "icon-downloaded", download});
  if (auto downloader = downloaderOfFilm(film); downloader && downloader->obstacle())
    all.push_back({"again", "Retry", nullptr, goOn});
  if (library()->objectsForKey(QVDFavoritesKey)->containsObject(film))
    all.push_back({"keep", "Favorite", "icon-favorites-selected", letGo});
  else
    all.push_back({"keep", "Favorite", "icon-favorites", keep});
  return all;
}
