// Parses numbers as they are written in a locale, such as "3,5" in French.
#pragma once
#include "platform/Foundation/Time/NSLocale.h"

class NSNumberFormatter : public NSObject {
  OBJECT(NSNumberFormatter, NSObject)
  void init() override { locale_ = NSLocale::currentLocale(); }

  PROPERTY(Ref<NSLocale>, locale, setLocale)

  Ref<NSNumber> numberFromString(const String& text);  // null unless the whole string is a number

 private:
  struct CachedFormat;
  std::shared_ptr<CachedFormat> cachedFormat_;  // cached until the locale changes, because creating it is slow
};
