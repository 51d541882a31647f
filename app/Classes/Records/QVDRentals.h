// A film that the member has rented, with the date when the rental expires.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Foundation/Web/NSURL.h"

class QVDRentals : public QWObject {
  OBJECT(QVDRentals, QWObject)
  void initRentalWithDictionary(const Dictionary& rental);  // fills an existing record

  PROPERTY(String, filmSlug, setFilmSlug)
  PROPERTY(Date, expirationDate, setExpirationDate)
  PROPERTY(Ref<NSURL>, filmThumbnailURL, setFilmThumbnailURL)
  PROPERTY(String, filmTitle, setFilmTitle)
};
