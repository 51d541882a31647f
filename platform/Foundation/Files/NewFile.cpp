#include "platform/Foundation/Files/NewFile.h"

#include <sys/stat.h>

#include <cstdlib>
#include <mutex>

// Without a name, what a killed process was writing is gone with it.
static OpenFile openNameless(const std::string& path) {
  auto slash = path.rfind('/');
  auto folder = slash == path.npos ? "." : path.substr(0, slash + 1);
  return OpenFile(folder.c_str(), O_TMPFILE | O_WRONLY);
}

NewFile::NewFile(const String& path) : path_(path->utf8()), file_(openNameless(path_)) {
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

bool NewFile::takePlace() {
  static std::mutex lock;  // threads share the name that a file has for a moment
  std::lock_guard guard(lock);
  if (beside_.empty()) {
    auto name = path_ + "." + std::to_string(getpid());
    auto content = "/proc/self/fd/" + std::to_string(file_.descriptor);
    unlink(name.c_str());
    if (linkat(AT_FDCWD, content.c_str(), AT_FDCWD, name.c_str(), AT_SYMLINK_FOLLOW)) return false;
    beside_ = name;
  }
  if (rename(beside_.c_str(), path_.c_str())) return false;
  beside_.clear();
  return true;
}
