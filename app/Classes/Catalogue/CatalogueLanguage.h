// The languages in which the catalogue describes its films, with everything of the site that differs between them.
#pragma once
#include <span>

#include "platform/Runtime/Values/Values.h"

struct CatalogueLanguage {
  const char* code;                          // used by the catalogue and the settings
  const char* name;                          // key of its translated name
  const char *hostKey, *plainHostKey;        // of the hosts in Info.plist, for https and http
  const char *mostPopular, *forKids;         // names of two channels
  const char* newsletter;                    // name of the mailing list
  const char *registration, *passwordReset;  // paths of pages
  const char *receipts, *unsubscription;

  static std::span<const CatalogueLanguage> all();
  static const CatalogueLanguage* find(const String& language);  // "fr-CA" finds "fr"; null if there is none
  static const CatalogueLanguage& of(const String& language);    // the first one if `find` returns null
  static const CatalogueLanguage& ofInterface();  // the interface uses `moviesLanguage`, not the device's language
};
