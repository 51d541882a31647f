#include "platform/Foundation/Files/NewFile.h"

#include <sys/file.h>
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>

static std::string folderOf(const std::string& path) {
  auto slash = path.rfind('/');
  return slash == path.npos ? "./" : path.substr(0, slash + 1);
}

// Without a name, what a killed process was writing is gone with it.
NewFile::NewFile(const String& path)
    : path_(path->utf8()), file_(OpenFile(folderOf(path_).c_str(), O_TMPFILE | O_WRONLY)) {
  if (file_ || (errno != EOPNOTSUPP && errno != EISDIR)) return;
  temporaryPath_ = path_ + ".XXXXXX";  // a file system that wants a name for everything
  file_ = OpenFile(mkstemp(temporaryPath_.data()));
}
NewFile::~NewFile() {
  if (!temporaryPath_.empty()) unlink(temporaryPath_.c_str());
}

bool NewFile::write(std::string_view bytes, unsigned most) {
  if (!file_) return false;
  struct stat old;
  auto rights = stat(path_.c_str(), &old) ? 0644 : old.st_mode & 0777;
  return file_.write(bytes) && !fchmod(file_.descriptor, rights & most) && !fsync(file_.descriptor);
}

// Only a name can replace a name. All writers in a folder share one, in turn: what a killed one has left under it makes
// way for the next.
bool NewFile::moveIntoPlace(const std::string& path) {
  FolderLock turn(path, true);
  if (temporaryPath_.empty()) {
    auto name = folderOf(path) + ".new", content = "/proc/self/fd/" + std::to_string(file_.descriptor);
    unlink(name.c_str());
    if (linkat(AT_FDCWD, content.c_str(), AT_FDCWD, name.c_str(), AT_SYMLINK_FOLLOW)) return false;
    temporaryPath_ = name;
  }
  bool isDone = !rename(temporaryPath_.c_str(), path.c_str());
  if (!isDone) unlink(temporaryPath_.c_str());
  temporaryPath_.clear();
  return isDone;
}

FolderLock::FolderLock(const std::string& pathOfFile, bool writes)
    : lockedFolder_(folderOf(pathOfFile).c_str(), O_RDONLY | O_DIRECTORY) {
  flock(lockedFolder_.descriptor, writes ? LOCK_EX : LOCK_SH);
}

// ---- several files at once

namespace {

// Only one name can change at a time. So the files' names lead into a room of their own meanwhile, through a link there
// that is turned from the old files to the new ones.
class Exchange {
 public:
  explicit Exchange(const std::string& folder) : folder_(folder), room_(folder + ".exchange/") { finish(); }
  ~Exchange() {
    auto reason = errno;
    finish();
    errno = reason;
  }

  bool begin() const {
    for (auto& folder : {room_, old(), fresh()})
      if (mkdir(folder.c_str(), 0755)) return false;
    return turnTo("old");
  }
  std::string old() const { return room_ + "old/"; }
  std::string fresh() const { return room_ + "new/"; }
  // The name leads to the old file, or to none where there is none.
  bool takeOver(const std::string& name) const {
    auto path = folder_ + name;
    if (linkat(AT_FDCWD, path.c_str(), AT_FDCWD, (old() + name).c_str(), AT_SYMLINK_FOLLOW) && errno != ENOENT)
      return false;
    return link(way(name), path);
  }
  bool turnTo(const char* files) const { return link(files, room_ + "now"); }

 private:
  bool link(const std::string& target, const std::string& path) const {
    auto beside = room_ + "link";
    return !symlink(target.c_str(), beside.c_str()) && !rename(beside.c_str(), path.c_str());
  }
  // The files that the names lead to take their places there; also those of a process that was killed.
  void finish() const {
    eachName("now", [](auto& file, auto& path) { rename(file.c_str(), path.c_str()); });
    eachName("new", [](auto&, auto& path) { unlink(path.c_str()); });  // where there was no old file
    std::error_code none;
    std::filesystem::remove_all(room_, none);
  }
  void eachName(const char* files, Passing<void(const std::string&, const std::string&)> run) const {
    std::error_code none;
    std::vector<std::string> names;
    for (auto& file : std::filesystem::directory_iterator(room_ + files, none)) names.push_back(file.path().filename());
    for (auto& name : names)
      if (std::filesystem::read_symlink(folder_ + name, none) == way(name))
        run(room_ + files + "/" + name, folder_ + name);
  }
  static std::string way(const std::string& name) { return ".exchange/now/" + name; }

  std::string folder_, room_;
};

}  // namespace

bool NewFile::moveAllIntoPlace(std::initializer_list<NewFile*> files) {
  auto folder = folderOf((*files.begin())->path_);
  FolderLock turn(folder, true);
  Exchange exchange(folder);
  if (!exchange.begin()) return false;
  auto nameOf = [](NewFile* file) { return file->path_.substr(file->path_.rfind('/') + 1); };
  for (auto file : files)
    if (!file->moveIntoPlace(exchange.fresh() + nameOf(file))) return false;
  for (auto file : files)
    if (!exchange.takeOver(nameOf(file))) return false;
  return exchange.turnTo("new");
}
