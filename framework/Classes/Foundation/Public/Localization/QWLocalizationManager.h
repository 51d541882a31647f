// Manages the language of texts and images, which can be changed while the program runs.
#pragma once
#include "platform/Foundation/Files/NSBundle.h"

class QWLocalizationManager : public NSObject {
  OBJECT(QWLocalizationManager, NSObject)
  static Ref<QWLocalizationManager> sharedManager();
  void init() override;

  // Setting the language updates all texts on the screen. If the program has no folder for it, texts appear in the
  // device's language.
  ACCESSORS(String, language, setLanguage)
  void resetToSystemDefaultLanguage();

  String localizedStringForKeyValue(const String& key, const String& value) const;

  // The folder of the current language, or the main bundle until a language is set. Images are searched there first.
  ACCESSORS(Ref<NSBundle>, localizedBundle, setLocalizedBundle)
  void reloadBundleAtPath(const String& path);

  // True for 2 seconds after the language or a string table has changed. Meanwhile, localized strings look up their
  // translation each time they are read.
  ACCESSORS(bool, needsLiveUpdateRefresh, setNeedsLiveUpdateRefresh)
  void updateUI();

 private:
  String language_;
  Ref<NSBundle> localizedBundle_;
  std::atomic<bool> needsLiveUpdateRefresh_{false};
};

// Returns the key's translation in the string tables of the language, or `value` if there is none. The tables
// Localizable and Localization take precedence over all others.
String QWGetLocalizedString(const String& localization, const String& key, const String& value);
void QWResetLanguageFileCache();  // the string tables are read again when they are needed

String QWLocalizationCurrentLocalization();  // the language that results from the device's settings
