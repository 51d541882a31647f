// A string that always reads as its translation to the current language, even if the language changes later.
#pragma once
#include <mutex>

#include "platform/Runtime/Values/Values.h"

class QWLocalizedString : public NSString {
  OBJECT(QWLocalizedString, NSString)
  void init(const String& localizedKey) { key_ = localizedKey; }
  void init(const Dictionary& localizedStrings) { localizedStrings_ = localizedStrings; }

  String localizedString() const;

  size_t length() const override;
  char16_t characterAtIndex(size_t index) const override;
  String description() const override;
  Object copy() const override;

  PROPERTY(String, key, setKey)
  PROPERTY(Dictionary, localizedStrings, setLocalizedStrings)  // translations by language, instead of a key
  PROPERTY(String, currentLanguage, setCurrentLanguage)        // the language of `currentValue`
  PROPERTY(String, currentValue, setCurrentValue)

 private:
  String translationFor(const String& language) const;
  mutable std::mutex lock_;  // protects `currentLanguage_` and `currentValue_`, because strings are read on any thread
};

// Uses the string as a key, unless it is localized already.
String QWLocalizedStringWithString(const String& string);
inline String stringWithLocalizedKey(const String& key) { return QWLocalizedStringWithString(key); }
inline String stringWithLocalizedStrings(const Dictionary& strings) { return make<QWLocalizedString>(strings); }
