// A folder of resources with its Info list. What depends on the language stands in folders such as fr.lproj.
#pragma once
#include <map>
#include <mutex>

#include "platform/Runtime/Values/Values.h"

class NSBundle : public NSObject {
  OBJECT(NSBundle, NSObject)
  static Ref<NSBundle> mainBundle();  // the program's own
  static void setMainBundle(const Ref<NSBundle>& bundle);
  static Ref<NSBundle> bundleWithPath(const String& path);  // empty when there is no such folder

  String bundlePath() const { return path_; }
  String bundleIdentifier() const;
  Object objectForInfoDictionaryKey(Key key) const { return info_[key]; }

  // The bundle itself comes first, then its folder "pictures" and those of the preferred languages. A name may come
  // without a type.
  String pathForResourceOfType(const String& name, const String& type) const;
  // Files of a type in a sub-folder (or at the top, for none), with those of one language or of the preferred ones.
  Array pathsForResourcesOfTypeInDirectory(const String& type, const String& folder) const;
  Array pathsForResourcesOfTypeInDirectoryForLocalization(const String& type, const String& folder,
                                                          const String& localization) const;

  Array localizations() const;           // the languages that the bundle has folders for
  Array preferredLocalizations() const;  // those of them that the user reads, the best one first
  // The translation; else the value; else, when that is empty too, the key. Without a table it looks into Localizable.
  String localizedStringForKeyValueTable(const String& key, const String& value, const String& table) const;

 private:
  Array pathsOfType(const String& type, const String& folder, const Array& languages) const;
  Dictionary stringTable(const std::string& name) const;

  String path_;
  Dictionary info_;
  mutable std::mutex lock_;
  mutable std::map<std::string, Dictionary> tables_;
};
