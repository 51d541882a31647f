// What the viewer has chosen: languages, the quality of streams, the newsletter.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Settings/QWUserDefaults.h"

enum QVDMovieQuality : int32_t {
  QVDMovieQuality360p,
  QVDMovieQuality480p,
  QVDMovieQuality480pHQ,
  QVDMovieQuality720p,
  QVDMovieQuality1080p
};

// Posted when the films speak another language, and their lists have begun anew.
inline constexpr char QVDMoviesLanguageDidChangeNotification[] = "RESET";
inline constexpr char QVDMoviesQualityDidChangeNotification[] = "QVDMoviesQualityDidChangeNotification";

bool isFrench(const String& language);  // also that of Canada
bool isInterfaceFrench();               // as the viewer has chosen, whatever the device speaks

class QVDUserDefaults : public QWUserDefaults {
  OBJECT(QVDUserDefaults, QWUserDefaults)
  void postInit() override;

  // At every start: in the language that the viewer chose the last time, in this one while there was no choice. What
  // the command line asks for comes before both, and is forgotten when the application ends.
  void beginInLanguage(const String& language);
  static inline std::string languageOfThisRun;

  PROPERTY(String, moviesLanguage, setMoviesLanguage, Copy)  // en or fr, of the films and their descriptions
  PROPERTY(QVDMovieQuality, moviesWifiQuality, setMoviesWifiQuality)
  PROPERTY(QVDMovieQuality, movies3GQuality, setMovies3GQuality)
  PROPERTY(String, captionsLanguage, setCaptionsLanguage, Copy)  // an empty text for none
  READONLY(bool, captionsEnabled)
  PROPERTY(bool, newsLetterEnabled, setNewsLetterEnabled)
  PROPERTY(String, newsLetterEmail, setNewsLetterEmail, Copy)
  PROPERTY(bool, newsLetterPopupHasBeenDisplayed, setNewsLetterPopupHasBeenDisplayed)

  void moviesLanguageChanged();  // the catalogue's lists begin anew, and the interface follows
  OPERATION("moviesLanguageChanged", moviesLanguageChanged)
  void moviesWifiQualityChanged();  // the streams of all films are chosen anew
  OPERATION("moviesWifiQualityChanged", moviesWifiQualityChanged)
  void movies3GQualityChanged() { moviesWifiQualityChanged(); }
  OPERATION("movies3GQualityChanged", movies3GQualityChanged)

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
  bool isBeginning_ = false;
};
