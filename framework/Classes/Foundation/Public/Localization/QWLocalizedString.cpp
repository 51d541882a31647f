#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"

#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"

IMPLEMENT(QWLocalizedString)

String QWLocalizedString::translationFor(const String& language) const {
  if (localizedStrings_) return as<NSString>(language ? localizedStrings_[language] : Object());
  return key_ ? QWLocalizationManager::sharedManager()->localizedStringForKeyValue(key_, key_) : currentValue_;
}
String QWLocalizedString::localizedString() const {
  auto manager = QWLocalizationManager::sharedManager();
  auto language = manager->language();
  {
    std::lock_guard guard(lock_);
    if (currentLanguage_ && equal(currentLanguage_, language) && !manager->needsLiveUpdateRefresh())
      return currentValue_;
  }
  auto value = translationFor(language);
  std::lock_guard guard(lock_);
  auto& self = const_cast<QWLocalizedString&>(*this);  // only the cached translation changes, so this can be const
  self.currentLanguage_ = language;
  return self.currentValue_ = value;
}

size_t QWLocalizedString::length() const {
  auto text = localizedString();
  return text ? text->length() : 0;
}
char16_t QWLocalizedString::characterAtIndex(size_t index) const {
  auto text = localizedString();
  return (text ? text : "")->characterAtIndex(index);
}
String QWLocalizedString::description() const {
  auto text = localizedString();
  return text ? text : "";
}

Object QWLocalizedString::copy() const {
  auto copy = make<QWLocalizedString>();
  copy->setKey(key_);
  copy->setLocalizedStrings(localizedStrings_);
  return copy;
}

String QWLocalizedStringWithString(const String& string) {
  return !string || is<QWLocalizedString>(string) ? string : make<QWLocalizedString>(string);
}
