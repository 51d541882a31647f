// A file that is written out of sight and then takes the place of the one that is there, which stays whole until then.
#pragma once
#include "platform/Foundation/Files/OpenFile.h"
#include "platform/Runtime/Values/NSString.h"

class NewFile {
 public:
  explicit NewFile(const String& path);
  ~NewFile();
  NewFile(const NewFile&) = delete;

  // Each is false, with errno, when it fails. The new file keeps the rights of the old one, but has none beyond these.
  bool write(std::string_view bytes, unsigned rights = 0777);
  bool moveIntoPlace() { return moveIntoPlace(path_); }
  // Files of one folder that belong together: there are all the old ones or all the new ones, whenever the process
  // ends.
  static bool moveAllIntoPlace(std::initializer_list<NewFile*> files);

 private:
  bool moveIntoPlace(const std::string& path);

  std::string path_;
  std::string temporaryPath_;  // its name for the time being, where it can't do without one
  OpenFile file_;
};

// While it lives, no files take their places in the folder. Several may read there at once, or one may write.
class FolderLock {
 public:
  explicit FolderLock(const std::string& pathOfFile, bool writes = false);

 private:
  OpenFile lockedFolder_;
};
