// What an object tells when it is archived, and reads when it comes back.
#pragma once
#include "platform/Runtime/Values/Values.h"

class NSCoder : public NSObject {
  OBJECT(NSCoder, NSObject)
  virtual bool allowsKeyedCoding() const { return false; }

  // Numbers and structures travel boxed. Nothing is a value too: its key is contained, and decodes to nothing.
  virtual void encodeObjectForKey(const Object& object, Key key);
  virtual Object decodeObjectForKey(Key key);
  virtual bool containsValueForKey(Key key) const;
};

// An object that can be archived. Texts, numbers, boxed structures, dates, data, URLs and collections need none of it.
class NSCoding {
 public:
  virtual void encodeWithCoder(NSCoder& coder) = 0;
  // Called in place of init. False: nothing usable was archived, and the object is dropped.
  virtual bool initWithCoder(NSCoder& coder) = 0;

 protected:
  ~NSCoding() = default;
};
