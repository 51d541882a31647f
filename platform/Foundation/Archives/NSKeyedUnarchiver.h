// Brings back what a keyed archiver has written.
#pragma once
#include <map>
#include <optional>

#include "platform/Foundation/Archives/JSONText.h"
#include "platform/Foundation/Archives/NSCoder.h"

class NSKeyedUnarchiver : public NSCoder {
  OBJECT(NSKeyedUnarchiver, NSCoder)
  // Empty with an error for a damaged archive, as a whole. A damaged file is kept when a new archive is written there.
  // One that can't be opened for the moment is none: its error is of the system.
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
    NSCoding* coding = nullptr;  // when it reads its values itself
    const struct ArchivedValues* kind = nullptr;
    size_t listDepth = 0;  // of lists that it holds
    size_t step = 0;       // on the way to the object that is being made, while it lies there
    bool isCreated = false, isFilled = false;
  };
  Object unarchiveRoot();
  const JSONPart* findArchivedValue(Key key) const;
  Object readValue(const JSONPart& value);
  std::optional<size_t> referencedObjectIndex(const JSONPart& value) const;  // of the object that the value refers to
  void unarchiveObjects(size_t root);
  void createObject(Entry& entry);
  void initObject(Entry& entry);
  void initWithValues(Entry& entry);
  void initWithItems(Entry& entry);
  void discardObject(Entry& entry);

  JSONText archive_;
  std::vector<Entry> objects_;
  const JSONPart* currentValues_ = nullptr;                 // of the object that is being read
  mutable const JSONPart* lastKey_ = nullptr;               // the key among them that was found last
  std::map<std::string_view, const JSONPart*> keysByName_;  // when there are very many
};
