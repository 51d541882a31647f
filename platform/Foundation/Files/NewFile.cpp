#include "platform/Foundation/Files/NewFile.h"

#include <sys/file.h>
#include <sys/stat.h>

#include <cstdlib>

static std::string folderOf(const std::string& path) {
  auto slash = path.rfind('/');
  return slash == path.npos ? "./" : path.substr(0, slash + 1);
}

// Without a name, what a killed process was writing is gone with it.
NewFile::NewFile(const String& path)
    : path_(path->utf8()), file_(OpenFile(folderOf(path_).c_str(), O_TMPFILE | O_WRONLY)) {
  if (file_ || (errno != EOPNOTSUPP && errno != EISDIR)) return;
  beside_ = path_ + ".XXXXXX";  // a file system that wants a name for everything
  file_ = OpenFile(mkstemp(beside_.data()));
}
NewFile::~NewFile() {
  if (!beside_.empty()) unlink(beside_.c_str());
}

bool NewFile::write(std::string_view bytes, unsigned most) {
  if (!file_) return false;
  struct stat old;
  auto rights = stat(path_.c_str(), &old) ? 0644 : old.st_mode & 0777;
  return file_.write(bytes) && !fchmod(file_.descriptor, rights & most) && !fsync(file_.descriptor);
}

// Only a name can replace a name. All writers in a folder share one, in turn: what a killed one has left under it makes
// way for the next.
bool NewFile::takePlace() {
  OpenFile turn(folderOf(path_).c_str(), O_RDONLY | O_DIRECTORY);
  if (beside_.empty()) {
    flock(turn.descriptor, LOCK_EX);
    auto name = folderOf(path_) + ".new", content = "/proc/self/fd/" + std::to_string(file_.descriptor);
    unlink(name.c_str());
    if (linkat(AT_FDCWD, content.c_str(), AT_FDCWD, name.c_str(), AT_SYMLINK_FOLLOW)) return false;
    beside_ = name;
  }
  bool isDone = !rename(beside_.c_str(), path_.c_str());
  if (!isDone) unlink(beside_.c_str());
  beside_.clear();
  return isDone;
}
