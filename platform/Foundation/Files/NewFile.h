// A file that is written out of sight and then takes the place of the one that is there, which stays whole until then.
#pragma once
#include "platform/Foundation/Files/OpenFile.h"
#include "platform/Runtime/NSString.h"

class NewFile {
 public:
  explicit NewFile(const String& path);
  ~NewFile();
  NewFile(const NewFile&) = delete;

  // Each is false, with errno, when it fails. The new file keeps the rights of the old one, but has none beyond these.
  bool write(std::string_view bytes, unsigned rights = 0777);
  bool takePlace();

 private:
  std::string path_;
  std::string beside_;  // its name for the time being, where it can't do without one
  OpenFile file_;
};
