// Stores an object's values in an archive, and reads them again.
#pragma once
#include "platform/Runtime/Values/Values.h"

class NSCoder : public NSObject {
  OBJECT(NSCoder, NSObject)
  virtual bool allowsKeyedCoding() const { return false; }

  // Numbers and structures must be boxed. Null can be stored, too: `containsValueForKey` then returns true.
  virtual void encodeObjectForKey(const Object& object, Key key);
  virtual Object decodeObjectForKey(Key key);
  virtual bool containsValueForKey(Key key) const;
};

// Makes a class archivable. Strings, numbers, boxed structures, dates, data, URLs and collections already are.
class NSCoding {
 public:
  virtual void encodeWithCoder(NSCoder& coder) = 0;
  // Called instead of `init`. Returns false if the archived values can't be used; the object is then replaced by null.
  virtual bool initWithCoder(NSCoder& coder) = 0;

 protected:
  ~NSCoding() = default;
};
