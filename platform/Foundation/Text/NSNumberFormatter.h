// Reads numbers as the people of a locale write them.
#pragma once
#include "platform/Foundation/Time/NSLocale.h"

class NSNumberFormatter : public NSObject {
  OBJECT(NSNumberFormatter, NSObject)
  void init() override { locale_ = NSLocale::currentLocale(); }

  PROPERTY(Ref<NSLocale>, locale, setLocale)

  Ref<NSNumber> numberFromString(const String& text);  // empty unless the whole text is a number

 private:
  struct CachedFormat;
  std::shared_ptr<CachedFormat> cachedFormat_;  // after the present locale; costly
};
