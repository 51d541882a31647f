// A text that stands for its translation: it says the same thing in whatever language is current when it is read.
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
  PROPERTY(Dictionary, localizedStrings, setLocalizedStrings)  // language to text, in place of a key
  PROPERTY(String, currentLanguage, setCurrentLanguage)        // the one that the value was looked up for
  PROPERTY(String, currentValue, setCurrentValue)

 private:
  String translationFor(const String& language) const;
  mutable std::mutex lock_;  // of the current language and value: a text is read on any thread
};

String QWLocalizedStringWithString(const String& string);  // itself where it is localized already, else by that key
inline String stringWithLocalizedKey(const String& key) { return QWLocalizedStringWithString(key); }
inline String stringWithLocalizedStrings(const Dictionary& strings) { return make<QWLocalizedString>(strings); }
