// A file's bytes, brought in from the disk where they are looked at.
#pragma once
#include "platform/Runtime/Values/NSString.h"

class MappedFile {
 public:
  explicit MappedFile(const String& path);  // without bytes when it can't be read
  ~MappedFile();
  MappedFile(const MappedFile&) = delete;
  MappedFile& operator=(const MappedFile&) = delete;

  std::string_view bytes() const { return bytes_; }

 private:
  std::string_view bytes_;
};
