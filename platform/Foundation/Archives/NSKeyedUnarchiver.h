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
  bool containsValueForKey(Key key) const override { return archived(key); }

 private:
  struct Entry {
    const JSONPart* description;
    const JSONPart* contents = nullptr;  // its values by key, or its items
    Object object;
    NSCoding* coding = nullptr;  // when it reads its values itself
    const struct ArchivedValues* kind = nullptr;
    size_t levels = 0;  // of lists that it holds
    size_t step = 0;    // on the way to the object that is being made, while it lies there
    bool isBegun = false, isFilled = false;
  };
  Object unarchive();
  const JSONPart* archived(Key key) const;
  Object read(const JSONPart& value);
  std::optional<size_t> placeIn(const JSONPart& value) const;  // of the object that the value refers to
  void makeObjects(size_t root);
  void begin(Entry& entry);
  void fill(Entry& entry);
  void letRead(Entry& entry);
  void fillWithItems(Entry& entry);
  void giveUp(Entry& entry);

  JSONText archive_;
  std::vector<Entry> objects_;
  const JSONPart* values_ = nullptr;                  // of the object that is being read
  mutable const JSONPart* last_ = nullptr;            // the key among them that was found last
  std::map<std::string_view, const JSONPart*> keys_;  // when there are very many
};
