// An object that contains a structure or a pointer, and the encoding of its type.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSValue : public NSObject {
  OBJECT(NSValue, NSObject)
  void init(const void* bytes, size_t size, const char* encoding);

  static Ref<NSValue> valueWithPointer(const void* pointer);
  // Refers to an object without retaining it. Two such values are equal if they refer to the same address, even after
  // the object has been destroyed.
  static Ref<NSValue> valueWithNonretainedObject(const Object& object);

  const char* encoding() const { return encoding_; }
  std::string_view bytes() const { return {size_ > sizeof small_ ? large_ : small_, size_}; }
  bool read(void* bytes, size_t size, std::string_view encoding) const;
  void* pointerValue() const;  // null if the value isn't a pointer
  // Returns null if the object has been destroyed, or if the value doesn't refer to an object.
  virtual Object nonretainedObjectValue() const { return {}; }

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override { return self(); }

 protected:
  ~NSValue() override;

  const char* encoding_ = "";  // a single letter for numbers, such as "d"
  union {
    int64_t integer_ = 0;
    double real_;
    char small_[8];
    char* large_;
  };

 private:
  size_t size_ = 0;
};

class NSNumber : public NSValue {
  OBJECT(NSNumber, NSValue)
  void init(int64_t value, const char* encoding) {
    integer_ = value;
    encoding_ = encoding;
  }
  void init(double value, const char* encoding) {
    real_ = value;
    encoding_ = encoding;
  }

  bool isBool() const { return encoding_[0] == 'B'; }
  bool isReal() const { return encoding_[0] == 'd' || encoding_[0] == 'f'; }
  int64_t integer() const;  // drops the fraction of a real number and clamps it to 64 bits
  double real() const { return isReal() ? real_ : encoding_[0] == 'Q' ? double(uint64_t(integer_)) : double(integer_); }

  bool boolValue() const { return isReal() ? real_ != 0 : integer_ != 0; }
  int intValue() const { return int(integer()); }
  int64_t integerValue() const { return integer(); }
  int64_t longLongValue() const { return integer(); }
  float floatValue() const { return float(real()); }
  double doubleValue() const { return real(); }

  // Writes whole numbers with all their digits. Writes others with the fewest digits that are read back as the same
  // value: 0.1 as a float is "0.1".
  String stringValue() const;
  int compare(const Ref<NSNumber>& other) const;

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return std::hash<double>()(real()); }
  String description() const override { return stringValue(); }
};
