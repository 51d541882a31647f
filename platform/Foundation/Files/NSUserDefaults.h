// Settings that are stored in a file, so they are still there when the program starts again.
#pragma once
#include <mutex>

#include "platform/Runtime/Values/Values.h"

class NSUserDefaults : public NSObject {
  OBJECT(NSUserDefaults, NSObject)
  static Ref<NSUserDefaults> standardUserDefaults();  // stored in the home directory
  void init(const String& path);                      // stored in the file at `path`
  void dealloc() override { synchronize(); }

  // `value` may be a string, a number, a date, data, a list, or a dictionary with strings as keys. Other values are
  // refused. Null removes the key.
  void setObjectForKey(const Object& value, const String& key);
  void removeObjectForKey(const String& key);
  Object objectForKey(Key key) const;
  String stringForKey(Key key) const;
  int64_t integerForKey(Key key) const;
  bool boolForKey(Key key) const;
  Dictionary dictionaryRepresentation() const;

  // Writes all changes to the file. Returns false if that fails; the existing file then remains unchanged.
  bool synchronize();

 private:
  bool readFile() const;
  void storeValue(const Object& value, const String& key) const;
  void recordChange(const Object& value, const String& key);

  String path_;
  mutable std::recursive_mutex lock_;
  Ref<NSMutableDictionary> values_;
  // Changes that were made while the file couldn't be opened.
  mutable std::vector<std::pair<String, Object>> changesBeforeRead_;
  mutable bool isRead_ = false;
  bool changed_ = false;
};
