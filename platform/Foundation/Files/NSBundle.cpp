#include "platform/Foundation/Files/NSBundle.h"

#include <algorithm>
#include <filesystem>

#include "platform/Foundation/Archives/NSPropertyListSerialization.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSFileManager.h"

IMPLEMENT(NSBundle)

static constexpr char languageSuffix[] = ".lproj";

// ---- bundles

static Ref<NSBundle>& overriddenBundle() {
  static auto& bundle = *new Ref<NSBundle>;
  return bundle;
}
static const Ref<NSBundle>& programBundle() {
  static const auto& bundle = *new Ref<NSBundle>([] {
    std::error_code unknown;
    auto program = std::filesystem::read_symlink("/proc/self/exe", unknown);
    return NSBundle::bundleWithPath(program.parent_path().string());
  }());
  return bundle;
}
void NSBundle::setMainBundle(const Ref<NSBundle>& bundle) { overriddenBundle() = bundle; }
Ref<NSBundle> NSBundle::mainBundle() { return overriddenBundle() ? overriddenBundle() : programBundle(); }

static Dictionary readDictionary(const String& path) {
  if (!NSFileManager::defaultManager()->fileExistsAtPath(path)) return make<NSDictionary>();
  Ref<NSError> error;
  if (auto dictionary = dictionaryWithContentsOfFile(path, &error)) return dictionary;
  NSLog("%@ can't be read: %@", path, error->localizedDescription());
  return make<NSDictionary>();
}
Ref<NSBundle> NSBundle::bundleWithPath(const String& path) {
  if (!NSFileManager::defaultManager()->isDirectoryAtPath(path)) return {};
  auto bundle = make<NSBundle>();
  bundle->path_ = path;
  bundle->info_ = readDictionary(path->stringByAppendingPathComponent("Info.plist"));
  return bundle;
}
String NSBundle::bundleIdentifier() const { return as<NSString>(info_["CFBundleIdentifier"]); }

// ---- languages

Array NSBundle::localizations() const {
  auto names = NSFileManager::defaultManager()->contentsOfDirectoryAtPath(path_);
  if (!names) return arrayOf();  // the folder may have been deleted
  std::vector<Object> languages;
  for (auto& name : *names)
    if (auto text = as<NSString>(name); text->hasSuffix(languageSuffix))
      languages.push_back(text->stringByDeletingPathExtension());
  return make<NSArray>(std::move(languages));
}
Array NSBundle::preferredLocalizations() const {
  auto available = localizations();
  auto found = make<NSMutableArray>();
  for (String tag : DeviceProfile::current().languages)
    for (auto& candidate : {tag, as<NSString>(tag->componentsSeparatedByString("-")->firstObject())})  // "fr-CA", "fr"
      if (available->containsObject(candidate) && !found->containsObject(candidate)) found->addObject(candidate);
  if (found->count()) return found->copied();
  auto developmentLanguage = objectForInfoDictionaryKey("CFBundleDevelopmentRegion");
  return arrayOf(developmentLanguage  ? developmentLanguage
                 : available->count() ? available->firstObject()
                                      : Object("en"));
}

// ---- resources

// Returns the bundle's top folder (an empty string) and the subfolders of the given languages.
static std::vector<std::string> resourceFolders(const Array& languages) {
  std::vector<std::string> folders = {""};
  for (auto& language : *languages) folders.push_back(language->description()->utf8() + languageSuffix);
  return folders;
}

String NSBundle::pathForResourceOfType(const String& name, const String& type) const {
  if (!name || !name->length()) return {};
  String file = type && type->length() ? name->stringByAppendingPathExtension(type) : name;
  auto find = [&](const std::string& folder) {
    auto path = path_->stringByAppendingPathComponent(folder)->stringByAppendingPathComponent(file);
    return NSFileManager::defaultManager()->fileExistsAtPath(path) ? path : nullptr;
  };
  for (auto folder : {"", "pictures"})  // searched first, because determining the languages takes longer
    if (auto path = find(folder)) return path;
  for (auto& folder : resourceFolders(preferredLocalizations()))
    if (auto path = find(folder)) return path;
  return {};
}

Array NSBundle::pathsOfType(const String& type, const String& folder, const Array& languages) const {
  auto found = make<NSMutableArray>();
  for (auto& resourceFolder : resourceFolders(languages)) {
    String directory = path_->stringByAppendingPathComponent(resourceFolder);
    if (folder) directory = directory->stringByAppendingPathComponent(folder);
    if (!NSFileManager::defaultManager()->isDirectoryAtPath(directory)) continue;
    for (auto& name : NSFileManager::defaultManager()->contentsOfDirectoryAtPath(directory))
      if (!type || equal(as<NSString>(name)->pathExtension(), type))
        found->addObject(directory->stringByAppendingPathComponent(as<NSString>(name)));
  }
  return found->copied();
}
Array NSBundle::pathsForResourcesOfTypeInDirectory(const String& type, const String& folder) const {
  return pathsOfType(type, folder, preferredLocalizations());
}
Array NSBundle::pathsForResourcesOfTypeInDirectoryForLocalization(const String& type, const String& folder,
                                                                  const String& localization) const {
  return pathsOfType(type, folder, localization ? arrayOf(localization) : make<NSArray>());
}

// ---- string tables

Dictionary NSBundle::stringTable(const std::string& name) const {
  std::lock_guard guard(lock_);
  auto& table = tables_[name];
  if (!table) {
    auto path = pathForResourceOfType(name, "strings");
    table = path ? readDictionary(path) : make<NSDictionary>();
  }
  return table;
}
String NSBundle::localizedStringForKeyValueTable(const String& key, const String& value, const String& table) const {
  if (!key) return value ? value : "";
  auto found = as<NSString>(stringTable(table && table->length() ? table->utf8() : "Localizable")[key]);
  return found ? found : value && value->length() ? value : key;
}
