// Brings back what a keyed archiver has written.
#pragma once
#include "platform/Foundation/Archives/NSCoder.h"
#include "platform/Foundation/Files/NSData.h"

class NSKeyedUnarchiver : public NSCoder {
  OBJECT(NSKeyedUnarchiver, NSCoder)
  // Empty with an error for a damaged archive, as a whole. A damaged file is kept when a new archive is written there.
  static Object unarchiveObjectWithData(const Data& data, Ref<NSError>* error = nullptr);
  static Object unarchiveObjectWithFile(const String& path, Ref<NSError>* error = nullptr);

  bool allowsKeyedCoding() const override { return true; }
  Object decodeObjectForKey(Key key) override;
  bool containsValueForKey(Key key) const override { return bool(values_[key]); }

 private:
  Object unarchive(const Object& archive);
  Object read(const Object& value);
  Object objectAt(uint64_t place);
  void fill(Object& object, const Dictionary& description);

  Array descriptions_;
  std::vector<Object> objects_;
  std::vector<bool> begun_;
  Dictionary values_;  // of the object that is being read
  int depth_ = 0;
};
