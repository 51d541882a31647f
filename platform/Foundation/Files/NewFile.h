// Writes a new file and then replaces the existing one by it, which remains unchanged until then.
#pragma once
#include "platform/Foundation/Files/OpenFile.h"
#include "platform/Runtime/Values/NSString.h"

class NewFile {
 public:
  explicit NewFile(const String& path);
  ~NewFile();
  NewFile(const NewFile&) = delete;

  // These return false and set errno on failure. The new file gets the old one's permissions, as far as `rights`
  // allows.
  bool write(std::string_view bytes, unsigned rights = 0777);
  bool moveIntoPlace() { return moveIntoPlace(path_); }
  // Replaces several files of one folder at once. If the process is killed meanwhile, either all old files or all new
  // ones remain.
  static bool moveAllIntoPlace(std::initializer_list<NewFile*> files);

 private:
  bool moveIntoPlace(const std::string& path);

  std::string path_;
  std::string temporaryPath_;  // empty as long as the new file has no name
  OpenFile file_;
};

// Locks a folder, so that no files are replaced there. Several readers can have the lock at the same time, or a single
// writer.
class FolderLock {
 public:
  explicit FolderLock(const std::string& pathOfFile, bool exclusive = false);

 private:
  OpenFile lockedFolder_;
};
