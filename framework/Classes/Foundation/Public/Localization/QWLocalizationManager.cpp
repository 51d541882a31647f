#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"

#include <deque>
#include <mutex>

#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "platform/Foundation/Archives/NSPropertyListSerialization.h"
#include "platform/Foundation/Time/NSLocale.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Device/SystemWords.h"

IMPLEMENT(QWLocalizationManager)

// Returns the language if the program has a folder for it. Otherwise, returns the device's preferred language, or the
// one that the main bundle chooses.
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
void QWLocalizationManager::init() { language_ = as<NSString>(NSLocale::preferredLanguages()->firstObject()); }

// Texts and images are read on any thread, so the lock is only held briefly.
static std::mutex lock;
String QWLocalizationManager::language() const {
  std::lock_guard guard(lock);
  return language_;
}
void QWLocalizationManager::setLanguage(String language) {
  if (equal(language, language_)) return;
  NSLog("preferredLang: %@", language);
  QWResetLanguageFileCache();
  auto folder = NSBundle::mainBundle()->pathForResourceOfType(languageWithFolder(language), "lproj");
  setLocalizedBundle(folder ? NSBundle::bundleWithPath(folder) : nullptr);
  change("language", [&, next = String(as<NSString>(language ? language->copy() : Object()))]() mutable {
    std::lock_guard guard(lock);
    std::swap(language_, next);
  });
  updateUI();
}
Ref<NSBundle> QWLocalizationManager::localizedBundle() const {
  std::lock_guard guard(lock);
  return localizedBundle_ ? localizedBundle_ : NSBundle::mainBundle();
}
void QWLocalizationManager::setLocalizedBundle(Ref<NSBundle> bundle) {
  change("localizedBundle", [&] {
    std::lock_guard guard(lock);
    std::swap(localizedBundle_, bundle);
  });
}
bool QWLocalizationManager::needsLiveUpdateRefresh() const { return needsLiveUpdateRefresh_; }
void QWLocalizationManager::setNeedsLiveUpdateRefresh(bool needs) {
  change("needsLiveUpdateRefresh", [&] { needsLiveUpdateRefresh_ = needs; });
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
  for (auto& view : UIApplication::sharedApplication()->outermostViews()) {
    if (hasOperation(*view, "invalidateLayoutsInView")) send(*view, "invalidateLayoutsInView");
    view->refreshTree();
  }
  reloadUI();
  cancelPeformBlock(self());
  performBlockAfterDelay(
      self(), [this] { setNeedsLiveUpdateRefresh(false); }, 2);
}

// ---- the string tables of one language

namespace {
struct StringTables {
  Dictionary all;  // the content of all tables; null before they are read, and after a reset
  String language;
  Ref<NSBundle> mainBundle;  // the main bundle when the tables were read; another one has other tables
  int resets = 0;
};
}  // namespace
static auto& stringTables() {
  static auto& one = *new StringTables;
  return one;
}

void QWResetLanguageFileCache() {
  Dictionary previous;  // destroyed after the lock is released
  std::lock_guard guard(lock);
  previous = std::exchange(stringTables().all, nullptr);
  ++stringTables().resets;
}

// Returns the tables in order of precedence. The name of a table ends at the first dot: Main.iPad.strings belongs to
// Main.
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
    for (auto& entry : *table)  // if the value equals the key, it isn't translated yet
      if (!all[entry.key] && !equal(entry.key, entry.value)) all->setObjectForKey(entry.value, entry.key);
  }
  return all;
}

// If there is a live-reload tool, it reports when string tables change.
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

static Dictionary loadStringTables(const String& localization) {
  auto mainBundle = NSBundle::mainBundle();
  int resets;
  {
    std::lock_guard guard(lock);
    if (stringTables().all && stringTables().mainBundle == mainBundle && equal(localization, stringTables().language))
      return stringTables().all;
    resets = stringTables().resets;
  }
  observeStringTables();
  auto paths =
      QWResourceManager::pathsForResourcesWithExtensionLocalization("strings", languageWithFolder(localization));
  Dictionary read = paths ? readTables(paths) : make<NSDictionary>(), previous;
  std::lock_guard guard(lock);
  if (resets != stringTables().resets) return read;  // the tables were reset meanwhile, so the result may be outdated
  previous = std::exchange(stringTables().all, read);
  stringTables().language = localization;
  std::swap(stringTables().mainBundle, mainBundle);
  return read;
}

String QWGetLocalizedString(const String& localization, const String& key, const String& value) {
  auto known = loadStringTables(localization);
  auto text = key ? as<NSString>(known[key]) : String();
  return text ? text : value;
}
