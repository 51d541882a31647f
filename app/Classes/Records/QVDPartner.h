// A distributor whose films are offered in the application, with the logos and colors of its pages.
#pragma once
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Runtime/Values/Values.h"

class QVDPartner : public NSObject {
  OBJECT(QVDPartner, NSObject)
  void init(const Dictionary& partner);  // from the catalogue's description

  PROPERTY(String, backgroundColorLogo, setBackgroundColorLogo, Copy)
  PROPERTY(Date, createdAt, setCreatedAt, Copy)
  PROPERTY(String, descriptionText, setDescriptionText, Copy)
  PROPERTY(Date, lastUpdated, setLastUpdated, Copy)
  PROPERTY(Ref<NSURL>, thumbnail, setThumbnail, Copy)
  PROPERTY(Ref<NSURL>, logoCropInverse, setLogoCropInverse, Copy)  // for dark backgrounds
  PROPERTY(Ref<NSURL>, logoCropNormal, setLogoCropNormal, Copy)
  PROPERTY(String, name, setName, Copy)
  PROPERTY(String, rentalDescription, setRentalDescription, Copy)
  PROPERTY(Ref<NSURL>, siteURL, setSiteURL, Copy)
  PROPERTY(String, slug, setSlug, Copy)
  PROPERTY(String, textColor, setTextColor, Copy)
};
