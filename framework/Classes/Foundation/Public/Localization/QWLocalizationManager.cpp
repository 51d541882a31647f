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
void QWLocalizationManager::init() { language_ = as<NSString>(NSLocale::preferredLanguages()->firstObject()); }

// Any thread reads texts and images. The lock is held for a few instructions.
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
    if (answers(*view, "invalidateLayoutsInView")) send(*view, "invalidateLayoutsInView");
    view->refreshTree();
  }
  reloadUI();
  cancelPeformBlock(self());
  performBlockAfterDelay(
      self(), [this] { setNeedsLiveUpdateRefresh(false); }, 2);
}

// ---- the string tables of one language

namespace {
struct Texts {
  Dictionary all;  // what the tables hold together; nothing while they have to be read anew
  String language;
  Ref<NSBundle> program;  // another main bundle has other tables
  int resets = 0;
};
}  // namespace
static auto& texts() {
  static auto& one = *new Texts;
  return one;
}

void QWResetLanguageFileCache() {
  Dictionary former;  // goes when the lock is free again
  std::lock_guard guard(lock);
  former = std::exchange(texts().all, nullptr);
  ++texts().resets;
}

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

static Dictionary loadTexts(const String& localization) {
  auto program = NSBundle::mainBundle();
  int resets;
  {
    std::lock_guard guard(lock);
    if (texts().all && texts().program == program && equal(localization, texts().language)) return texts().all;
    resets = texts().resets;
  }
  observeStringTables();
  auto paths =
      QWResourceManager::pathsForResourcesWithExtensionLocalization("strings", languageWithFolder(localization));
  Dictionary read = paths ? readTables(paths) : make<NSDictionary>(), former;
  std::lock_guard guard(lock);
  if (resets != texts().resets) return read;  // it may be out of date already
  former = std::exchange(texts().all, read);
  texts().language = localization;
  std::swap(texts().program, program);
  return read;
}

String QWGetLocalizedString(const String& localization, const String& key, const String& value) {
  auto known = loadTexts(localization);
  auto text = key ? as<NSString>(known[key]) : String();
  return text ? text : value;
}
