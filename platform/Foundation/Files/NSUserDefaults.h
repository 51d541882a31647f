// Settings that stay from one start to the next.
#pragma once
#include <mutex>

#include "platform/Runtime/Values/Values.h"

class NSUserDefaults : public NSObject {
  OBJECT(NSUserDefaults, NSObject)
  static Ref<NSUserDefaults> standardUserDefaults();  // kept in the home directory
  void init(const String& path);                      // kept in a file of its own
  void dealloc() override { synchronize(); }

  // Texts, numbers, dates, data, lists, and dictionaries by texts; anything else is refused. Nothing removes the key.
  void setObjectForKey(const Object& value, const String& key);
  void removeObjectForKey(const String& key);
  Object objectForKey(Key key) const;
  String stringForKey(Key key) const;
  int64_t integerForKey(Key key) const;
  bool boolForKey(Key key) const;
  Dictionary dictionaryRepresentation() const;

  // Writes at once what has changed. False when that fails; the file that was there stays.
  bool synchronize();

 private:
  bool readFile() const;
  void storeValue(const Object& value, const String& key) const;
  void changeValue(const Object& value, const String& key);

  String path_;
  mutable std::recursive_mutex lock_;
  Ref<NSMutableDictionary> values_;
  mutable std::vector<std::pair<String, Object>> changesBeforeRead_;  // while the file can't be opened
  mutable bool isRead_ = false;
  bool changed_ = false;
};
