// Restores objects from an archive that `NSKeyedArchiver` has written.
#pragma once
#include <map>
#include <optional>

#include "platform/Foundation/Archives/JSONText.h"
#include "platform/Foundation/Archives/NSCoder.h"

class NSKeyedUnarchiver : public NSCoder {
  OBJECT(NSKeyedUnarchiver, NSCoder)
  // These return null and an error if any part of the archive is damaged. The next archive that is written to the same
  // path doesn't replace a damaged file, but renames it. A file that can't be opened gives a system error and doesn't
  // count as damaged, because a later attempt may succeed.
  static Object unarchiveObjectWithData(const Data& data, Ref<NSError>* error = nullptr);
  static Object unarchiveObjectWithFile(const String& path, Ref<NSError>* error = nullptr);

  bool allowsKeyedCoding() const override { return true; }
  Object decodeObjectForKey(Key key) override;
  bool containsValueForKey(Key key) const override { return findArchivedValue(key); }

 private:
  struct Entry {
    const JSONPart* description;
    const JSONPart* contents = nullptr;  // its values by key, or its items
    Object object;
    NSCoding* coding = nullptr;  // set if the object decodes its values itself
    const struct ArchivedValues* kind = nullptr;
    size_t listDepth = 0;  // how many levels of lists are nested in it
    size_t step = 0;       // its position in the path of `unarchiveObjectGraph`, counted from 1; 0 if it isn't there
    bool isCreated = false, isFilled = false;
  };
  Object unarchiveRoot();
  const JSONPart* findArchivedValue(Key key) const;
  Object readValue(const JSONPart& value);
  std::optional<size_t> referencedObjectIndex(const JSONPart& value) const;  // no value if `value` isn't a reference
  void unarchiveObjectGraph(size_t root);
  void createObject(Entry& entry);
  void initObject(Entry& entry);
  void callInitWithCoder(Entry& entry);
  void fillCollection(Entry& entry);
  void discardObject(Entry& entry);

  JSONText archive_;
  std::vector<Entry> objects_;
  const JSONPart* currentValues_ = nullptr;                 // of the object that is being initialized
  mutable const JSONPart* lastKey_ = nullptr;               // the key that was found last, where the next search starts
  std::map<std::string_view, const JSONPart*> keysByName_;  // only used for objects with very many keys
};
