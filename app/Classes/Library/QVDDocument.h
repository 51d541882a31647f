// The application's document: the viewer's library (favourites, downloaded films, downloads under way) and the lists of
// the catalogue, one for each feed.
#pragma once
#include "app/Classes/Framework/QVDPersistentDocument.h"
#include "app/Classes/Library/DateWatch.h"
#include "app/Classes/Records/QVDMovie.h"

class NSTimer;

inline constexpr char QVDFavoritesKey[] = "favorites";      // films; they stay
inline constexpr char QVDDownloadedKey[] = "downloaded";    // films, dated once they are complete; they stay
inline constexpr char QVDDownloadersKey[] = "downloaders";  // film downloaders; found by their films, too

class QVDDocument : public QVDPersistentDocument, public QVDPersistentDocumentDelegate {
  OBJECT(QVDDocument, QVDPersistentDocument)
  static Ref<QVDDocument> sharedDocument();
  void init() override;

  // A film that leaves the library takes its files along, unless another one there still needs them. What was
  // downloaded goes with the downloaded film, also where it is a favourite.
  void addObjectsForKey(const Array& objects, const String& key) override;
  void removeObjectsForKey(const Array& objects, const String& key) override;
  void removeAllObjectsForKey(const String& key) override;

  // A downloaded film has a record of its own, which its pages show and play. Asked for again, it is the same one.
  Ref<QVDMovie> downloadedMovie(const Ref<QVDMovie>& movie);  // empty where it isn't listed
  Ref<QVDMovie> downloadMovie(const Ref<QVDMovie>& movie);

  void setCurrentLanguage(String language) override;  // the catalogue's lists begin anew with another one
  // The viewer's own films stay, and are described anew. What comes is saved.
  Array moviesInOtherLanguages();
  void movieWasDescribed(const Ref<QVDMovie>& movie, const String& language);

  // Downloaded films expire after 48 hours, though never while they play, nor while the device's date may be wrong.
  PROPERTY(Ref<QVDMovie>, currentlyPlayingMovie, setCurrentlyPlayingMovie)
  PROPERTY(Ref<NSTimer>, cleanDownloadsTimer, setCleanDownloadsTimer)
  void cleanDownloadedMovies(bool restart);  // restart: unfinished downloads go on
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
  bool updateExpiration(const Ref<QVDMovie>& movie);

  DateWatch dateWatch_;
  std::set<std::string> unsavedKeys_;  // keys whose last save has failed
  bool isSaveScheduled_ = false;
  bool isDownloadedClosed_ = false;  // and would be gone already if nothing were on its way into it
};
