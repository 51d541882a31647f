// Maps a file into memory, so only the parts that are used are read from the disk.
#pragma once
#include "platform/Runtime/Values/NSString.h"

class MappedFile {
 public:
  explicit MappedFile(const String& path);  // `bytes` is empty if the file can't be read
  ~MappedFile();
  MappedFile(const MappedFile&) = delete;
  MappedFile& operator=(const MappedFile&) = delete;

  std::string_view bytes() const { return bytes_; }

 private:
  std::string_view bytes_;
};
