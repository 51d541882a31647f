// A folder of resources with an Info.plist. Resources that depend on the language are in subfolders such as fr.lproj.
#pragma once
#include <map>
#include <mutex>

#include "platform/Runtime/Values/Values.h"

class NSBundle : public NSObject {
  OBJECT(NSBundle, NSObject)
  static Ref<NSBundle> mainBundle();  // the program's folder, unless another one was set
  static void setMainBundle(const Ref<NSBundle>& bundle);
  static Ref<NSBundle> bundleWithPath(const String& path);  // null if there is no such folder

  String bundlePath() const { return path_; }
  String bundleIdentifier() const;
  Object objectForInfoDictionaryKey(Key key) const { return info_[key]; }

  // Searches the bundle's top folder, then its subfolder "pictures", then those of the preferred languages. `type` can
  // be null if `name` contains the extension.
  String pathForResourceOfType(const String& name, const String& type) const;
  // These return the files of a type in a subfolder, or in the top folder if `folder` is null. The first function adds
  // the files for the preferred languages, the second one those for `localization`.
  Array pathsForResourcesOfTypeInDirectory(const String& type, const String& folder) const;
  Array pathsForResourcesOfTypeInDirectoryForLocalization(const String& type, const String& folder,
                                                          const String& localization) const;

  Array localizations() const;  // the languages that the bundle has subfolders for
  // Returns those of them that the user prefers, in this order. If there are none, returns the bundle's default
  // language.
  Array preferredLocalizations() const;
  // Returns the translation of `key`. If there is none, returns `value`, or `key` if `value` is empty. The default
  // table is "Localizable".
  String localizedStringForKeyValueTable(const String& key, const String& value, const String& table) const;

 private:
  Array pathsOfType(const String& type, const String& folder, const Array& languages) const;
  Dictionary stringTable(const std::string& name) const;

  String path_;
  Dictionary info_;
  mutable std::mutex lock_;
  mutable std::map<std::string, Dictionary> tables_;
};
