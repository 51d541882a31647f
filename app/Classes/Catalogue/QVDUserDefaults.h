// The viewer's settings: languages, the quality of streams, the newsletter.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Settings/QWUserDefaults.h"

enum QVDMovieQuality : int32_t {
  QVDMovieQuality360p,
  QVDMovieQuality480p,
  QVDMovieQuality480pHQ,
  QVDMovieQuality720p,
  QVDMovieQuality1080p
};

// Posted after `moviesLanguage` has changed and the catalogue's lists have been emptied.
inline constexpr char QVDMoviesLanguageDidChangeNotification[] = "RESET";
inline constexpr char QVDMoviesQualityDidChangeNotification[] = "QVDMoviesQualityDidChangeNotification";

class QVDUserDefaults : public QWUserDefaults {
  OBJECT(QVDUserDefaults, QWUserDefaults)
  void postInit() override;

  // Sets `moviesLanguage` when the application starts: to the language of the command line, otherwise to the viewer's
  // last choice, otherwise to `fallback`.
  void restoreMoviesLanguage(const String& fallback);
  static inline std::string commandLineLanguage;  // for this run only; empty if none was given

  PROPERTY(String, moviesLanguage, setMoviesLanguage, Copy)  // en or fr, of the films and their descriptions
  PROPERTY(QVDMovieQuality, moviesWifiQuality, setMoviesWifiQuality)
  PROPERTY(QVDMovieQuality, movies3GQuality, setMovies3GQuality)
  PROPERTY(String, captionsLanguage, setCaptionsLanguage, Copy)  // empty: no captions
  READONLY(bool, captionsEnabled)
  PROPERTY(bool, newsLetterEnabled, setNewsLetterEnabled)
  PROPERTY(String, newsLetterEmail, setNewsLetterEmail, Copy)
  PROPERTY(bool, newsLetterPopupHasBeenDisplayed, setNewsLetterPopupHasBeenDisplayed)

  // Called after each change of a property.
  void moviesLanguageChanged();  // empties the catalogue's lists and switches the interface to the language
  OPERATION("moviesLanguageChanged", moviesLanguageChanged)
  void moviesWifiQualityChanged();  // notifies the films, which choose their streams again
  OPERATION("moviesWifiQualityChanged", moviesWifiQualityChanged)
  void movies3GQualityChanged() { moviesWifiQualityChanged(); }
  OPERATION("movies3GQualityChanged", movies3GQualityChanged)

  // Describe how the settings form offers a property: its values, their labels and order, its validation.
  void moviesLanguageExtendedAttributes(QWPropertyExtendedAttributes& attributes);
  OPERATION("moviesLanguageExtendedAttributes:", moviesLanguageExtendedAttributes)
  void captionsLanguageExtendedAttributes(QWPropertyExtendedAttributes& attributes);
  OPERATION("captionsLanguageExtendedAttributes:", captionsLanguageExtendedAttributes)
  void moviesWifiQualityExtendedAttributes(QWPropertyExtendedAttributes& attributes);
  OPERATION("moviesWifiQualityExtendedAttributes:", moviesWifiQualityExtendedAttributes)
  void movies3GQualityExtendedAttributes(QWPropertyExtendedAttributes& attributes);
  OPERATION("movies3GQualityExtendedAttributes:", movies3GQualityExtendedAttributes)
  void newsLetterEmailExtendedAttributes(QWPropertyExtendedAttributes& attributes);
  OPERATION("newsLetterEmailExtendedAttributes:", newsLetterEmailExtendedAttributes)

 private:
  bool isRestoringLanguage_ = false;
};
