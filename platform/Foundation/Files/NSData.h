// Bytes.
#pragma once
#include "platform/Foundation/NSError.h"

class NSData;
using Data = Ref<NSData>;

class NSData : public NSObject {
  OBJECT(NSData, NSObject)
  void init() override {}
  void init(std::string bytes) { bytes_ = std::move(bytes); }
  void init(const void* bytes, size_t length) { bytes_.assign(static_cast<const char*>(bytes), length); }

  static Data dataWithContentsOfFile(const String& path, Ref<NSError>* error = nullptr);  // empty when unreadable
  // Written beside and renamed: a file that is there stays whole until the new one is.
  // With the rights of the file before, as far as the given ones allow.
  bool writeToFileAtomically(const String& path, Ref<NSError>* error = nullptr, unsigned rights = 0777) const;
  // What stands there is damaged, but somebody may want to save it: the next write keeps it beside the new file, under
  // a name that ends in .damaged.
  static void keepDamagedFile(const String& path);

  const std::string& string() const { return bytes_; }
  const uint8_t* bytes() const { return reinterpret_cast<const uint8_t*>(bytes_.data()); }
  size_t length() const { return bytes_.size(); }
  Data subdataWithRange(NSRange range) const;
  String text() const;  // as UTF-8; empty when the bytes are none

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
