// The application's document: the viewer's library (favourites, downloaded films and current downloads) and the lists
// of the catalogue, one for each feed.
#pragma once
#include "app/Classes/Framework/QVDPersistentDocument.h"
#include "app/Classes/Library/DateWatch.h"
#include "app/Classes/Records/QVDMovie.h"

class NSTimer;

inline constexpr char QVDFavoritesKey[] = "favorites";      // films; archived
inline constexpr char QVDDownloadedKey[] = "downloaded";    // films, with a date once they are complete; archived
inline constexpr char QVDDownloadersKey[] = "downloaders";  // film downloaders, which can also be found by film

class QVDDocument : public QVDPersistentDocument, public QVDPersistentDocumentDelegate {
  OBJECT(QVDDocument, QVDPersistentDocument)
  static Ref<QVDDocument> sharedDocument();
  void init() override;

  // removeObjectsForKey also deletes the files of a film in the library, unless another film there still needs them.
  // Removing a downloaded film deletes the download, even if the film is also a favourite. removeAllObjectsForKey keeps
  // the files.
  void addObjectsForKey(const Array& objects, const String& key) override;
  void removeObjectsForKey(const Array& objects, const String& key) override;
  void removeAllObjectsForKey(const String& key) override;

  // A downloaded film has a record of its own, which its pages show and play. downloadMovie returns the existing record
  // if the film is already in the list.
  Ref<QVDMovie> downloadedMovie(const Ref<QVDMovie>& movie);  // null if it isn't in the list
  Ref<QVDMovie> downloadMovie(const Ref<QVDMovie>& movie);

  void setCurrentLanguage(String language) override;  // reloads the catalogue's lists
  // Returns the films of the library whose texts are in another language. When new texts have been fetched,
  // movieWasDescribed saves them.
  Array moviesInOtherLanguages();
  void movieWasDescribed(const Ref<QVDMovie>& movie, const String& language);

  // Downloaded films expire after 48 hours, or together with their rental. They never expire while they are playing or
  // while the device's date may be wrong.
  PROPERTY(Ref<QVDMovie>, currentlyPlayingMovie, setCurrentlyPlayingMovie)
  PROPERTY(Ref<NSTimer>, cleanDownloadsTimer, setCleanDownloadsTimer)
  void cleanDownloadedMovies(bool restart);  // restart: also resumes unfinished downloads
  void cleanDownloads(const Object& timer);
  OPERATION("cleanDownloads:", cleanDownloads)
  static String timeValidityDescriptionForMovie(const Ref<QVDMovie>& movie);
  static String unitValidityDescriptionForMovie(const Ref<QVDMovie>& movie);
  static String timeValidityDescriptionForMovieUnit(const Ref<QVDMovie>& movie, bool unit);

  READONLY(Dictionary, userInfo)

  void documentDidLoadObjectsForKey(const Ref<QVDPersistentDocument>& document, const Array& objects,
                                    const String& key) override;
  void documentDidSaveObjectsForKey(const Ref<QVDPersistentDocument>&, const Array&, const String& key) override;
  void documentCouldNotSaveObjectsForKey(const Ref<QVDPersistentDocument>&, const String& key) override;

 protected:
  void removeList(const String& key) override;

 private:
  void reloadCatalogueLists();
  void removeDownloadersOfMovies(const Array& movies);
  bool updateRemainingTimeAndCheckExpiry(const Ref<QVDMovie>& movie);

  DateWatch dateWatch_;
  int64_t earliestExpiry_ = 0;         // uptime; no film expires before, since the rentals are being fetched
  std::set<std::string> unsavedKeys_;  // their last save has failed
  bool isSaveScheduled_ = false;
  bool isDownloadedClosed_ = false;  // unused, but kept until all downloads have ended
};
