#include "platform/Foundation/Files/NSFileManager.h"

#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/OpenFile.h"

namespace fs = std::filesystem;

IMPLEMENT(NSFileManager)

Ref<NSFileManager> NSFileManager::defaultManager() {
  static auto& manager = *new Ref<NSFileManager>(make<NSFileManager>());
  return manager;
}

static bool succeeded(const std::error_code& code, const String& path, Ref<NSError>* error) {
  return !code || NSError::reportFileError(error, code.value(), path);
}

bool NSFileManager::fileExistsAtPath(const String& path) const {
  std::error_code ignored;
  return path && fs::exists(path->utf8(), ignored);
}
bool NSFileManager::isDirectoryAtPath(const String& path) const {
  std::error_code ignored;
  return path && fs::is_directory(path->utf8(), ignored);
}
uint64_t NSFileManager::fileSizeAtPath(const String& path) const {
  std::error_code missing;
  auto size = path ? fs::file_size(path->utf8(), missing) : 0;
  return missing ? 0 : size;
}
Array NSFileManager::contentsOfDirectoryAtPath(const String& path, Ref<NSError>* error) const {
  std::error_code code;
  std::vector<std::string> names;
  for (fs::directory_iterator i(path->utf8(), code), end; !code && i != end; i.increment(code))
    names.push_back(i->path().filename().string());
  if (!succeeded(code, path, error)) return {};
  std::sort(names.begin(), names.end());
  return make<NSArray>(std::vector<Object>(names.begin(), names.end()));
}

bool NSFileManager::createFileAtPath(const String& path, Ref<NSError>* error) const {
  return OpenFile(path->utf8().c_str(), O_WRONLY | O_CREAT | O_EXCL) || NSError::reportFileError(error, errno, path);
}
bool NSFileManager::createDirectoryAtPathWithIntermediateDirectories(const String& path, Ref<NSError>* error) const {
  std::error_code code;
  if (path->length()) fs::create_directories(path->utf8(), code);  // an empty path stands for the current directory
  return succeeded(code, path, error);
}
bool NSFileManager::copyItemAtPathToPath(const String& from, const String& to, Ref<NSError>* error) const {
  std::error_code code;
  if (fileExistsAtPath(to)) return NSError::reportFileError(error, EEXIST, to);
  fs::copy(from->utf8(), to->utf8(), fs::copy_options::recursive, code);
  return succeeded(code, from, error);
}
bool NSFileManager::moveItemAtPathToPath(const String& from, const String& to, Ref<NSError>* error) const {
  std::error_code code;
  if (fileExistsAtPath(to)) return NSError::reportFileError(error, EEXIST, to);
  fs::rename(from->utf8(), to->utf8(), code);
  return succeeded(code, from, error);
}
bool NSFileManager::removeItemAtPath(const String& path, Ref<NSError>* error) const {
  std::error_code code;
  if (!fs::remove_all(path->utf8(), code) && !code) return NSError::reportFileError(error, ENOENT, path);
  return succeeded(code, path, error);
}

// ---- the application's folders

static String& homeOverride() {
  static auto& path = *new String;
  return path;
}
void setHomeDirectory(const String& path) { homeOverride() = path; }
static std::string userDirectory() {
  if (auto home = getenv("HOME"); home && *home) return home;
  auto user = getpwuid(getuid());
  return user ? user->pw_dir : "/";
}
static int instance = 1;
static String defaultHome() {
  if (homeOverride()) return homeOverride();
  auto data = getenv("XDG_DATA_HOME");
  String dataFolder = data && *data ? data : userDirectory() + "/.local/share";
  auto identifier = NSBundle::mainBundle()->bundleIdentifier();
  return dataFolder->stringByAppendingPathComponent(identifier ? identifier : "Brenvold");
}
String NSHomeDirectory() { return instance == 1 ? defaultHome() : format("%@-%i", defaultHome(), instance); }

// Other users must not be able to open the folder: they could read the viewer's films and lists, and lock the folder,
// so that nothing could be saved. Earlier versions allowed that.
static void createPrivateFolder(const String& path) {
  NSFileManager::defaultManager()->createDirectoryAtPathWithIntermediateDirectories(
      path->stringByDeletingLastPathComponent());
  mkdir(path->utf8().c_str(), 0700);
  chmod(path->utf8().c_str(), 0700);
}
void reserveHomeDirectory() {
  static auto& lockFile = *new OpenFile;  // the system unlocks it when the process ends, even after a crash
  lockFile = OpenFile();
  for (instance = 1;; ++instance) {
    auto path = NSHomeDirectory();
    createPrivateFolder(path);
    lockFile = OpenFile(path->stringByAppendingPathComponent(".taken")->utf8().c_str(), O_RDWR | O_CREAT);
    bool isTaken = lockFile && flock(lockFile.descriptor, LOCK_EX | LOCK_NB) && errno == EWOULDBLOCK;
    if (!isTaken) return;
  }
}
String NSSearchPathForDirectory(NSSearchPathDirectory directory) {
  auto name = directory == NSDocumentDirectory ? "Documents"
              : directory == NSCachesDirectory ? "Library/Caches"
                                               : "Library";
  auto path = NSHomeDirectory()->stringByAppendingPathComponent(name);
  NSFileManager::defaultManager()->createDirectoryAtPathWithIntermediateDirectories(path);
  return path;
}
String NSTemporaryDirectory() {
  std::error_code missing;
  auto folder = fs::temp_directory_path(missing);
  return missing ? "/tmp" : folder.string();
}
