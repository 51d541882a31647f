#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"

#include <deque>

#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/Foundation/Archives/NSPropertyListSerialization.h"
#include "platform/Foundation/Time/NSLocale.h"
#include "platform/UIKit/Application/SystemWords.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QWLocalizationManager)

// The language itself, or the next best one that the program has a folder for.
static String languageWithFolder(const String& language) {
  for (auto& candidate : {language, as<NSString>(NSLocale::preferredLanguages()->firstObject())})
    if (candidate && NSBundle::mainBundle()->pathForResourceOfType(candidate, "lproj")) return candidate;
  return QWLocalizationCurrentLocalization();
}
String QWLocalizationCurrentLocalization() {
  return as<NSString>(NSBundle::mainBundle()->preferredLocalizations()->firstObject());
}

// ---- the manager

Ref<QWLocalizationManager> QWLocalizationManager::sharedManager() {
  static auto& manager = *new auto(make<QWLocalizationManager>());
  return manager;
}
void QWLocalizationManager::init() {
  language_ = as<NSString>(NSLocale::preferredLanguages()->firstObject());
  localizedBundle_ = NSBundle::mainBundle();
}

String QWLocalizationManager::language() const { return language_; }
void QWLocalizationManager::setLanguage(String language) {
  if (equal(language, language_)) return;
  NSLog("preferredLang: %@", language);
  QWResetLanguageFileCache();
  auto folder = NSBundle::mainBundle()->pathForResourceOfType(languageWithFolder(language), "lproj");
  setLocalizedBundle(folder ? NSBundle::bundleWithPath(folder) : NSBundle::mainBundle());
  write<Copy>(language_, std::move(language), "language");
  updateUI();
}
void QWLocalizationManager::resetToSystemDefaultLanguage() {
  setLanguage(as<NSString>(NSLocale::preferredLanguages()->firstObject()));
}
void QWLocalizationManager::reloadBundleAtPath(const String& path) {
  setLocalizedBundle(NSBundle::bundleWithPath(path));
}
String QWLocalizationManager::localizedStringForKeyValue(const String& key, const String& value) const {
  return QWGetLocalizedString(language(), key, value);
}

void QWLocalizationManager::updateUI() {
  setNeedsLiveUpdateRefresh(true);
  setLanguageOfSystemWords(language_);
  for (auto& window : UIApplication::sharedApplication()->windows()->copied()) {
    invalidateLayoutsInView(*as<UIWindow>(window));
    as<UIWindow>(window)->showAnew();
  }
  reloadUI();
  cancelPeformBlock(self());
  performBlockAfterDelay(
      self(), [this] { setNeedsLiveUpdateRefresh(false); }, 2);
}

// ---- the string tables of one language

static Dictionary texts;  // what they all hold together; nothing while they have to be read anew
static String textsLanguage;

void QWResetLanguageFileCache() { texts = nullptr; }

// In the order in which they are consulted. Main.iPad.strings is the table Main.
static std::deque<String> tablesInOrder(const Array& paths) {
  std::deque<String> tables;
  for (auto& path : *paths) {
    auto file = as<NSString>(path)->lastPathComponent()->utf8(), name = file.substr(0, file.find('.'));
    if (name == "Localizable" || name == "Localization")
      tables.push_front(as<NSString>(path));
    else
      tables.push_back(as<NSString>(path));
  }
  return tables;
}
static Dictionary readTables(const Array& paths) {
  auto all = make<NSMutableDictionary>();
  for (auto& path : tablesInOrder(paths)) {
    Ref<NSError> error;
    auto table = dictionaryWithContentsOfFile(path, &error);
    if (!table) {
      NSLog("The string table %@ can't be read: %@", path, error);
      continue;
    }
    for (auto& entry : *table)  // a key that stands for itself isn't translated yet
      if (!all[entry.key] && !equal(entry.key, entry.value)) all->setObjectForKey(entry.value, entry.key);
  }
  return all;
}

// A live-reload tool tells when tables change.
static void observeStringTables() {
  static Class* observed = nullptr;
  auto tool = QWResourceManager::resourceManagerClass();
  if (!tool || tool == std::exchange(observed, tool)) return;
  QWResourceManager::addObserverForResourcesWithExtensionObjectUsingBlock(
      "strings", "QWGetLocalizedString", [](const Object&, const Object&) {
        QWResetLanguageFileCache();
        QWLocalizationManager::sharedManager()->updateUI();
      });
}

String QWGetLocalizedString(const String& localization, const String& key, const String& value) {
  if (!texts || !equal(localization, textsLanguage)) {
    observeStringTables();
    textsLanguage = localization;
    auto paths =
        QWResourceManager::pathsForResourcesWithExtensionLocalization("strings", languageWithFolder(localization));
    texts = paths ? readTables(paths) : make<NSDictionary>();
  }
  auto text = key ? as<NSString>(texts[key]) : String();
  return text ? text : value;
}
