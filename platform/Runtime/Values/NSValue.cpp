#include "platform/Runtime/Values/NSValue.h"

#include <charconv>
#include <cmath>
#include <cstring>

#include "platform/Runtime/Peek.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSNull.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(NSNull)
IMPLEMENT(NSValue)
IMPLEMENT(NSNumber)

Object NSNull::null() {
  static auto& one = *new Object(make<NSNull>());
  return one;
}

// ---- structures and pointers

NSValue::~NSValue() {
  if (size_ > sizeof small_) delete[] large_;
}
void NSValue::init(const void* bytes, size_t size, const char* encoding) {
  size_ = size;
  encoding_ = encoding;
  if (size > sizeof small_) large_ = new char[size];
  std::memcpy(size > sizeof small_ ? large_ : small_, bytes, size);
}
Ref<NSValue> NSValue::valueWithPointer(const void* pointer) { return make<NSValue>(&pointer, sizeof pointer, "^v"); }

namespace {
class NSNonretainedObjectValue : public NSValue {
  OBJECT(NSNonretainedObjectValue, NSValue)
  void init(const Object& object) {
    auto address = object.root();
    super::init(&address, sizeof address, "^v");
    object_ = object;
  }
  Object nonretainedObjectValue() const override { return object_; }

 private:
  Weak<NSObject> object_;
};
IMPLEMENT(NSNonretainedObjectValue)
}  // namespace

Ref<NSValue> NSValue::valueWithNonretainedObject(const Object& object) {
  return make<NSNonretainedObjectValue>(object);
}

bool NSValue::read(void* result, size_t size, std::string_view encoding) const {
  if (size != size_ || encoding != encoding_) return false;
  std::memcpy(result, bytes().data(), size);
  return true;
}
void* NSValue::pointerValue() const {
  void* pointer = nullptr;
  if (encoding_[0] == '^') std::memcpy(&pointer, small_, sizeof pointer);
  return pointer;
}
bool NSValue::isEqual(const Object& other) const {
  auto v = peek<NSValue>(other);
  return v && std::string_view(v->encoding_) == encoding_ && v->bytes() == bytes();
}
size_t NSValue::hash() const { return std::hash<std::string_view>()(bytes()); }

// Writes a structure of numbers in the form {{0, 0}, {320, 480}}. Returns false if it contains anything but numbers.
static bool describeStructure(std::string_view encoding, std::string_view bytes, std::string& text) {
  for (size_t i = 0; i < encoding.size(); ++i) {
    char part = encoding[i];
    if (part == '}') {
      text += part;
      continue;
    }
    if (!text.empty() && text.back() != '{') text += ", ";
    if (part == '{') {
      text += part;
      i = encoding.find('=', i);  // skips the structure's name
      if (i == encoding.npos) return false;
    } else if ((part == 'd' || part == 'Q') && bytes.size() >= sizeof(double)) {
      int64_t whole;
      double real;
      std::memcpy(&whole, bytes.data(), sizeof whole);
      std::memcpy(&real, bytes.data(), sizeof real);
      text += (part == 'd' ? make<NSNumber>(real, "d") : make<NSNumber>(whole, "Q"))->stringValue()->utf8();
      bytes.remove_prefix(sizeof real);
    } else {
      return false;
    }
  }
  return true;
}
String NSValue::description() const {
  std::string structure;
  if (describeStructure(encoding_, bytes(), structure)) return structure;
  std::string text = "<";
  for (char byte : bytes()) text += format("%02x", byte & 255)->utf8();
  return text + ">";
}

// ---- numbers

int64_t NSNumber::integer() const {
  if (!isReal()) return integer_;
  if (std::isnan(real_)) return 0;
  return real_ >= 0x1p63 ? INT64_MAX : real_ < -0x1p63 ? INT64_MIN : int64_t(real_);
}
String NSNumber::stringValue() const {
  char text[400];
  auto end = text;
  if (encoding_[0] == 'Q')
    end = std::to_chars(text, std::end(text), uint64_t(integer_)).ptr;
  else if (!isReal())
    end = std::to_chars(text, std::end(text), integer_).ptr;
  else if (std::trunc(real_) == real_)
    end = std::to_chars(text, std::end(text), real_ + 0.0, std::chars_format::fixed).ptr;
  else if (encoding_[0] == 'f')
    end = std::to_chars(text, std::end(text), float(real_)).ptr;
  else
    end = std::to_chars(text, std::end(text), real_).ptr;
  return make<NSString>(std::string_view(text, size_t(end - text)));
}
int NSNumber::compare(const Ref<NSNumber>& other) const {
  bool large = encoding_[0] == 'Q' || other->encoding_[0] == 'Q';
  if (large || isReal() || other->isReal()) return real() < other->real() ? -1 : real() > other->real();
  return integer_ < other->integer_ ? -1 : integer_ > other->integer_;
}
bool NSNumber::isEqual(const Object& other) const {
  auto n = peek<NSNumber>(other);
  if (n && isReal() && n->isReal() && n->integer_ == integer_) return true;  // the same bits: NaN equals its copy
  return n && n->real() == real() && (isReal() || n->isReal() || n->integer_ == integer_);
}

// ---- boxing

Object boxInteger(int64_t value, const char* encoding) { return make<NSNumber>(value, encoding); }
Object boxDouble(double value, const char* encoding) { return make<NSNumber>(value, encoding); }
Object boxBytes(const void* bytes, size_t size, const char* encoding) { return make<NSValue>(bytes, size, encoding); }
bool unboxInteger(const Object& o, int64_t& r) {
  if (!is<NSNumber>(o)) return false;
  r = static_cast<NSNumber*>(o.root())->integer();
  return true;
}
bool unboxDouble(const Object& o, double& r) {
  if (!is<NSNumber>(o)) return false;
  r = static_cast<NSNumber*>(o.root())->real();
  return true;
}
bool unboxBytes(const Object& o, void* bytes, size_t size, const char* encoding) {
  return is<NSValue>(o) && static_cast<NSValue*>(o.root())->read(bytes, size, encoding);
}
