#include "platform/Foundation/Files/NewFile.h"

#include <sys/file.h>
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>

static std::string folderOf(const std::string& path) {
  auto slash = path.rfind('/');
  return slash == path.npos ? "./" : path.substr(0, slash + 1);
}

// Creates a file without a name, so the system deletes it if the process is killed.
NewFile::NewFile(const String& path)
    : path_(path->utf8()), file_(OpenFile(folderOf(path_).c_str(), O_TMPFILE | O_WRONLY)) {
  if (file_ || (errno != EOPNOTSUPP && errno != EISDIR)) return;
  temporaryPath_ = path_ + ".XXXXXX";  // this file system doesn't support files without a name
  file_ = OpenFile(mkstemp(temporaryPath_.data()));
}
NewFile::~NewFile() {
  if (!temporaryPath_.empty()) unlink(temporaryPath_.c_str());
}

bool NewFile::write(std::string_view bytes, unsigned allowedRights) {
  if (!file_) return false;
  struct stat old;
  auto rights = stat(path_.c_str(), &old) ? 0644 : old.st_mode & 0777;
  return file_.write(bytes) && !fchmod(file_.descriptor, rights & allowedRights) && !fsync(file_.descriptor);
}

// Only a file with a name can replace another one, so the new file is first named ".new". All writers in a folder use
// this name, one at a time. If a killed process has left a file with this name, it is deleted.
bool NewFile::moveIntoPlace(const std::string& path) {
  FolderLock lock(path, true);
  if (temporaryPath_.empty()) {
    auto name = folderOf(path) + ".new", openFile = "/proc/self/fd/" + std::to_string(file_.descriptor);
    unlink(name.c_str());
    if (linkat(AT_FDCWD, openFile.c_str(), AT_FDCWD, name.c_str(), AT_SYMLINK_FOLLOW)) return false;
    temporaryPath_ = name;
  }
  bool isDone = !rename(temporaryPath_.c_str(), path.c_str());
  if (!isDone) unlink(temporaryPath_.c_str());
  temporaryPath_.clear();
  return isDone;
}

FolderLock::FolderLock(const std::string& pathOfFile, bool exclusive)
    : lockedFolder_(folderOf(pathOfFile).c_str(), O_RDONLY | O_DIRECTORY) {
  flock(lockedFolder_.descriptor, exclusive ? LOCK_EX : LOCK_SH);
}

// ---- several files at once

namespace {

// Replaces several files in a single step, although the system can only rename them one by one:
// - Each file name becomes a link to the old file. All of these links lead through the same link, ".exchange/now".
// - ".exchange/now" is switched from the folder of the old files to the folder of the new ones.
// - Each link is replaced by the file that it now leads to.
class Exchange {
 public:
  explicit Exchange(const std::string& folder) : folder_(folder), exchangeFolder_(folder + ".exchange/") {
    finishExchange();
  }
  ~Exchange() {
    auto reason = errno;
    finishExchange();
    errno = reason;
  }

  bool prepare() const {
    for (auto& folder : {exchangeFolder_, oldFolder(), newFolder()})
      if (mkdir(folder.c_str(), 0755)) return false;
    return pointTo("old");
  }
  std::string oldFolder() const { return exchangeFolder_ + "old/"; }
  std::string newFolder() const { return exchangeFolder_ + "new/"; }
  // Replaces the file by a link to the version that it had before the exchange. The link leads nowhere if there was no
  // file.
  bool redirectToOld(const std::string& name) const {
    auto path = folder_ + name;
    if (linkat(AT_FDCWD, path.c_str(), AT_FDCWD, (oldFolder() + name).c_str(), AT_SYMLINK_FOLLOW) && errno != ENOENT)
      return false;
    return replaceLink(linkTarget(name), path);
  }
  bool pointTo(const char* files) const { return replaceLink(files, exchangeFolder_ + "now"); }

 private:
  bool replaceLink(const std::string& target, const std::string& path) const {
    auto temporary = exchangeFolder_ + "link";
    return !symlink(target.c_str(), temporary.c_str()) && !rename(temporary.c_str(), path.c_str());
  }
  // Replaces each link by the file that it leads to. Also completes the exchange if a process was killed during it.
  void finishExchange() const {
    forEachLink("now", [](auto& file, auto& path) { rename(file.c_str(), path.c_str()); });
    // The remaining links lead nowhere, because there was no old file.
    forEachLink("new", [](auto&, auto& path) { unlink(path.c_str()); });
    std::error_code ignored;
    std::filesystem::remove_all(exchangeFolder_, ignored);
  }
  void forEachLink(const char* files, FunctionRef<void(const std::string&, const std::string&)> run) const {
    std::error_code ignored;
    std::vector<std::string> names;
    for (auto& file : std::filesystem::directory_iterator(exchangeFolder_ + files, ignored))
      names.push_back(file.path().filename());
    for (auto& name : names)
      if (std::filesystem::read_symlink(folder_ + name, ignored) == linkTarget(name))
        run(exchangeFolder_ + files + "/" + name, folder_ + name);
  }
  static std::string linkTarget(const std::string& name) { return ".exchange/now/" + name; }

  std::string folder_, exchangeFolder_;
};

}  // namespace

bool NewFile::moveAllIntoPlace(std::initializer_list<NewFile*> files) {
  auto folder = folderOf((*files.begin())->path_);
  FolderLock lock(folder, true);
  Exchange exchange(folder);
  if (!exchange.prepare()) return false;
  auto nameOf = [](NewFile* file) { return file->path_.substr(file->path_.rfind('/') + 1); };
  for (auto file : files)
    if (!file->moveIntoPlace(exchange.newFolder() + nameOf(file))) return false;
  for (auto file : files)
    if (!exchange.redirectToOld(nameOf(file))) return false;
  return exchange.pointTo("new");
}
