// A film of the catalogue, or another item among its featured ones. It is told by its identifier.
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
  void init(const Dictionary& film);  // as the catalogue's interface describes one
  void postInit() override;
  bool initWithCoder(NSCoder& coder) override;
  Dictionary dictionaryRepresentation();

  PROPERTY(QVDFeatureType, type, setType)
  PROPERTY(Ref<NSURL>, featureContentURL, setFeatureContentURL, Copy)
  PROPERTY(Ref<NSURL>, featureIconURL, setFeatureIconURL, Copy)
  // A copy of a film has resources of its own: it alone may be downloaded, say.
  PROPERTY(Ref<QVDStreamUrlResource>, streamURL, setStreamURL, DeepCopy)
  ACCESSORS(String, identifier, setIdentifier, Copy)  // its name in the catalogue's addresses
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, subtitle, setSubtitle, Copy)
  PROPERTY(String, excerpt, setExcerpt, Copy)
  PROPERTY(String, summary, setSummary, Copy)
  PROPERTY(String, director, setDirector, Copy)
  PROPERTY(String, language, setLanguage, Copy)   // of these texts, where it is known
  ACCESSORS(String, duration, setDuration, Copy)  // 1H32M, whether it was given with the PT before it or without
  PROPERTY(int64_t, year, setYear)
  PROPERTY(Ref<QVDImageResource>, bigThumbnailURL, setBigThumbnailURL, Creatable, DeepCopy)
  PROPERTY(Ref<QVDImageResource>, thumbnailURL, setThumbnailURL, Creatable, DeepCopy)
  PROPERTY(Dictionary, captionsURLs, setCaptionsURLs)  // by language
  PROPERTY(Ref<NSURL>, featureImageURL, setFeatureImageURL)
  PROPERTY(Date, downloadedDate, setDownloadedDate)  // its 48 hours begin here; none until the download is complete
  PROPERTY(Date, rentalDate, setRentalDate)  // the one that lets it expire with the rental that its download began with
  PROPERTY(double, timeIntervalBeforeDying, setTimeIntervalBeforeDying)
  PROPERTY(uint64_t, expectedLength, setExpectedLength)  // of the stream's file
  PROPERTY(int64_t, downloading, setDownloading)         // 1 while a downloader of it is listed
  PROPERTY(bool, is_free, setIs_free)
  PROPERTY(Ref<NSURL>, jacket, setJacket)
  PROPERTY(String, partner_slug, setPartner_slug, Copy)
  PROPERTY(Ref<NSURL>, trailer, setTrailer, Copy)
  READONLY(Ref<QWFeedSource>, feedSourceForDetails, Transient)
  void setFeedSourceForDetails(const Ref<QWFeedSource>& source);

  String yearAndDuration();  // 1952 - 1H32M, or what is known of it
  bool canBeOpened() const;  // there is a page of it: in the catalogue or, for a featured item, at its own address

  bool isEqual(const Object& other) const override;
  size_t hash() const override;

 private:
  String identifier_, duration_;
  Ref<QWFeedSource> feedSourceForDetails_;
};
