// Archives an object and all objects that it refers to. An object is written only once, even if several others refer to
// it. Strings and numbers may be repeated.
#pragma once
#include <unordered_map>

#include "platform/Foundation/Archives/NSCoder.h"
#include "platform/Foundation/Files/NSData.h"

class NSKeyedArchiver : public NSCoder {
  OBJECT(NSKeyedArchiver, NSCoder)
  // These return null or false, and write a log line, if an object can't be archived or written. An existing file then
  // remains unchanged.
  static Data archivedDataWithRootObject(const Object& root, Ref<NSError>* error = nullptr);
  static bool archiveRootObjectToFile(const Object& root, const String& path, Ref<NSError>* error = nullptr);

  bool allowsKeyedCoding() const override { return true; }
  void encodeObjectForKey(const Object& object, Key key) override;

 private:
  std::string archiveRoot(const Object& root);
  void writeValue(const Object& value);
  void writeObject(const Object& object);

  std::vector<Object> objects_;     // in the order in which they are found and written
  std::vector<size_t> listDepths_;  // how many nested lists contain each object
  size_t currentDepth_ = 0;         // the depth for objects that are found now
  std::unordered_map<NSObject*, size_t> objectIndexes_;
  std::string text_;
};
