// A channel of the catalogue, which is a named list of films. Two channels are equal if both name() and isPartner()
// are.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Foundation/Web/NSURL.h"

class QVDChannel : public QWObject {
  OBJECT(QVDChannel, QWObject)
  void init(const Dictionary& channel);  // from the catalogue's description

  PROPERTY(String, identifier, setIdentifier, Copy)
  PROPERTY(String, summary, setSummary, Copy)
  PROPERTY(Ref<NSURL>, thumbnailURL, setThumbnailURL)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, slug, setSlug, Copy)
  PROPERTY(String, descriptionText, setDescriptionText, Copy)
  PROPERTY(Date, createdAt, setCreatedAt, Copy)
  PROPERTY(Date, lastUpdated, setLastUpdated, Copy)
  PROPERTY(String, language, setLanguage, Copy)
  PROPERTY(Ref<NSURL>, thumbnail, setThumbnail, Copy)
  PROPERTY(bool, isPartner, setIsPartner)                      // a partner that is shown among the channels
  String name() const { return slug_ ? slug_ : identifier_; }  // used to request its films

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
};
