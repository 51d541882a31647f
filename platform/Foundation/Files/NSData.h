// A sequence of bytes.
#pragma once
#include "platform/Foundation/NSError.h"

class NSData;
using Data = Ref<NSData>;

class NSData : public NSObject {
  OBJECT(NSData, NSObject)
  void init() override {}
  void init(std::string bytes) { bytes_ = std::move(bytes); }
  void init(const void* bytes, size_t length) { bytes_.assign(static_cast<const char*>(bytes), length); }

  // Returns null and an error if the file can't be read.
  static Data dataWithContentsOfFile(const String& path, Ref<NSError>* error = nullptr);
  // Writes a new file and then replaces the old one by it, so the old one stays intact if writing fails. The new file
  // gets the old one's permissions, as far as `rights` allows.
  bool writeToFileAtomically(const String& path, Ref<NSError>* error = nullptr, unsigned rights = 0777) const;
  // Marks a file as damaged. The next `writeToFileAtomically` doesn't replace it, but adds ".damaged" to its name, so
  // that its contents can still be recovered.
  static void markFileAsDamaged(const String& path);

  const std::string& string() const { return bytes_; }
  const uint8_t* bytes() const { return reinterpret_cast<const uint8_t*>(bytes_.data()); }
  size_t length() const { return bytes_.size(); }
  Data subdataWithRange(NSRange range) const;
  String text() const;  // null if the bytes aren't valid UTF-8

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return hashOf(bytes_); }
  String description() const override;
  Object copy() const override { return self(); }
  Object mutableCopy() const override;

 protected:
  std::string bytes_;
};

class NSMutableData : public NSData {
  OBJECT(NSMutableData, NSData)
  void appendData(const Data& data) { bytes_ += data->string(); }
  void setLength(size_t length) { bytes_.resize(length); }
  Object copy() const override { return make<NSData>(bytes_); }
};
