// Holds the language that texts and images appear in, and switches it while the program runs.
#pragma once
#include "platform/Foundation/Files/NSBundle.h"

class QWLocalizationManager : public NSObject {
  OBJECT(QWLocalizationManager, NSObject)
  static Ref<QWLocalizationManager> sharedManager();
  void init() override;

  // Setting it looks up every text on the screen anew. A language that the program has no folder for shows its texts in
  // the device's language.
  ACCESSORS(String, language, setLanguage)
  void resetToSystemDefaultLanguage();

  String localizedStringForKeyValue(const String& key, const String& value) const;

  // The language's folder; the main bundle where there is none. Images are found there first.
  ACCESSORS(Ref<NSBundle>, localizedBundle, setLocalizedBundle)
  void reloadBundleAtPath(const String& path);

  // For 2 seconds after a switch. Localized texts are looked up at each reading meanwhile.
  ACCESSORS(bool, needsLiveUpdateRefresh, setNeedsLiveUpdateRefresh)
  void updateUI();

 private:
  String language_;
  Ref<NSBundle> localizedBundle_;
  std::atomic<bool> needsLiveUpdateRefresh_{false};
};

// The key's translation in the string tables of the language; else the value. The tables Localizable and Localization
// come before all others.
String QWGetLocalizedString(const String& localization, const String& key, const String& value);
void QWResetLanguageFileCache();  // the tables are read anew

String QWLocalizationCurrentLocalization();  // the language that the device's settings lead to, whatever is shown
