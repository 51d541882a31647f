// A film of the catalogue, or another featured item. Films with the same identifier are equal.
#pragma once
#include "app/Classes/Records/QVDImageResource.h"
#include "app/Classes/Records/QVDStreamUrlResource.h"
#include "platform/Foundation/Time/NSDate.h"

class QWFeedSource;

enum QVDFeatureType : int32_t {
  QVDFeatureTypeFilm,
  QVDFeatureTypeApplication,
  QVDFeatureTypeBoxSet,
  QVDFeatureTypeHyperlink,
  QVDFeatureTypeITunes
};

class QVDMovie : public QWObject {
  OBJECT(QVDMovie, QWObject)
  void init(const Dictionary& film);  // from the catalogue's description
  void postInit() override;
  bool initWithCoder(NSCoder& coder) override;
  Dictionary dictionaryRepresentation();

  PROPERTY(QVDFeatureType, type, setType)
  PROPERTY(Ref<NSURL>, featureContentURL, setFeatureContentURL, Copy)
  PROPERTY(Ref<NSURL>, featureIconURL, setFeatureIconURL, Copy)
  // A copy of a film gets its own resources, because only one of the two may be downloaded.
  PROPERTY(Ref<QVDStreamUrlResource>, streamURL, setStreamURL, DeepCopy)
  ACCESSORS(String, identifier, setIdentifier, Copy)  // the film's name in the catalogue's URLs
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, subtitle, setSubtitle, Copy)
  PROPERTY(String, excerpt, setExcerpt, Copy)
  PROPERTY(String, summary, setSummary, Copy)
  PROPERTY(String, director, setDirector, Copy)
  PROPERTY(String, language, setLanguage, Copy)   // of these texts; null if unknown
  ACCESSORS(String, duration, setDuration, Copy)  // like 1H32M; a leading PT is removed
  PROPERTY(int64_t, year, setYear)
  PROPERTY(Ref<QVDImageResource>, bigThumbnailURL, setBigThumbnailURL, Creatable, DeepCopy)
  PROPERTY(Ref<QVDImageResource>, thumbnailURL, setThumbnailURL, Creatable, DeepCopy)
  PROPERTY(Dictionary, captionsURLs, setCaptionsURLs)  // by language
  PROPERTY(Ref<NSURL>, featureImageURL, setFeatureImageURL)
  PROPERTY(Date, downloadedDate, setDownloadedDate)  // start of the 48 hours until it expires; null while incomplete
  PROPERTY(Date, rentalDate, setRentalDate)          // makes a rented film expire together with its rental
  PROPERTY(bool, awaitsRentalDate, setAwaitsRentalDate)  // downloaded before the end of its rental was known
  PROPERTY(double, timeIntervalBeforeDying, setTimeIntervalBeforeDying)
  PROPERTY(uint64_t, expectedLength, setExpectedLength)  // size of the stream's file
  PROPERTY(int64_t, downloading, setDownloading)         // 1 while it has a downloader
  PROPERTY(bool, is_free, setIs_free)
  PROPERTY(Ref<NSURL>, jacket, setJacket)
  PROPERTY(String, partner_slug, setPartner_slug, Copy)
  PROPERTY(Ref<NSURL>, trailer, setTrailer, Copy)
  READONLY(Ref<QWFeedSource>, feedSourceForDetails, Transient)
  void setFeedSourceForDetails(const Ref<QWFeedSource>& source);

  String yearAndDuration();  // like 1952 - 1H32M; unknown parts are left out
  bool canBeOpened() const;  // it has a page in the catalogue or, if featured, a URL of its own

  bool isEqual(const Object& other) const override;
  size_t hash() const override;

 private:
  String identifier_, duration_;
  Ref<QWFeedSource> feedSourceForDetails_;
};
