// A string that is translated when it is read, to the language that is current then.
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

String QWLocalizedStringWithString(const String& string);  // uses the string as a key, unless it is localized already
inline String stringWithLocalizedKey(const String& key) { return QWLocalizedStringWithString(key); }
inline String stringWithLocalizedStrings(const Dictionary& strings) { return make<QWLocalizedString>(strings); }
