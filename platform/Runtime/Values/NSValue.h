// A structure or a pointer as an object, with the text of its encoding.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSValue : public NSObject {
  OBJECT(NSValue, NSObject)
  void init(const void* bytes, size_t size, const char* encoding);

  static Ref<NSValue> valueWithPointer(const void* pointer);
  // Stands for an object without keeping it. Equal and hashed by address, also once the object has gone.
  static Ref<NSValue> valueWithNonretainedObject(const Object& object);

  const char* encoding() const { return encoding_; }
  std::string_view bytes() const { return {size_ > sizeof small_ ? large_ : small_, size_}; }
  bool read(void* bytes, size_t size, std::string_view encoding) const;
  void* pointerValue() const;                                   // null for anything but a pointer
  virtual Object nonretainedObjectValue() const { return {}; }  // nothing, too, once the object has gone

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override { return self(); }

 protected:
  ~NSValue() override;

  const char* encoding_ = "";  // numbers: one of the letters for scalars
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
  int64_t integer() const;  // whole part, clamped
  double real() const { return isReal() ? real_ : encoding_[0] == 'Q' ? double(uint64_t(integer_)) : double(integer_); }

  bool boolValue() const { return isReal() ? real_ != 0 : integer_ != 0; }
  int intValue() const { return int(integer()); }
  int64_t integerValue() const { return integer(); }
  int64_t longLongValue() const { return integer(); }
  float floatValue() const { return float(real()); }
  double doubleValue() const { return real(); }

  // Whole numbers in full; others with the fewest digits that give the same value back, in their own precision.
  String stringValue() const;
  int compare(const Ref<NSNumber>& other) const;

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return std::hash<double>()(real()); }
  String description() const override { return stringValue(); }
};
