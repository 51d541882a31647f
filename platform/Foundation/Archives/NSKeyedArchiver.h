// Writes an object, and all that it leads to, for another day. Each object is written once, however often it is met.
#pragma once
#include <unordered_map>

#include "platform/Foundation/Archives/NSCoder.h"
#include "platform/Foundation/Files/NSData.h"

class NSKeyedArchiver : public NSCoder {
  OBJECT(NSKeyedArchiver, NSCoder)
  // Empty, or false, with a log line when something can't be archived or written. The file that was there stays then.
  static Data archivedDataWithRootObject(const Object& root, Ref<NSError>* error = nullptr);
  static bool archiveRootObjectToFile(const Object& root, const String& path, Ref<NSError>* error = nullptr);

  bool allowsKeyedCoding() const override { return true; }
  void encodeObjectForKey(const Object& object, Key key) override;

 private:
  std::string archiveRoot(const Object& root);
  void writeValue(const Object& value);
  void writeObject(const Object& object);

  std::vector<Object> objects_;     // in the order in which they are met; an object is described after those before it
  std::vector<size_t> listDepths_;  // of lists that each was found in
  size_t currentDepth_ = 0;         // the next one's
  std::unordered_map<NSObject*, size_t> objectIndexes_;
  std::string text_;
};
