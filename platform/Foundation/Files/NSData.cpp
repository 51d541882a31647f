#include "platform/Foundation/Files/NSData.h"

#include <sys/stat.h>

#include <mutex>
#include <set>

#include "platform/Foundation/Files/NewFile.h"

IMPLEMENT(NSData)
IMPLEMENT(NSMutableData)

Data NSData::subdataWithRange(NSRange range) const {
  if (range.length > length() || range.location > length() - range.length)
    throw NSException(NSRangeException, "a range lies beyond the end of the data");
  return make<NSData>(bytes_.substr(range.location, range.length));
}
String NSData::text() const {
  auto text = make<NSString>(std::string_view(bytes_));
  return text->utf8() == bytes_ ? text : nullptr;
}

bool NSData::isEqual(const Object& other) const {
  auto data = as<NSData>(other);
  return data && data->bytes_ == bytes_;
}
String NSData::description() const {
  std::string text = "<";
  for (auto byte : bytes_) text += format("%02x", byte & 255)->utf8();
  return text + ">";
}
Object NSData::mutableCopy() const { return make<NSMutableData>(bytes_); }

// ---- files

namespace {

struct DamagedFiles {
  std::mutex lock;
  std::set<std::string> paths;
  // Renames the file if it is marked as damaged. Returns false if renaming fails.
  bool moveAside(const std::string& path) {
    std::lock_guard guard(lock);
    if (!paths.contains(path)) return true;
    if (rename(path.c_str(), (path + ".damaged").c_str()) && errno != ENOENT) return false;
    paths.erase(path);
    return true;
  }
};
DamagedFiles& damagedFiles() {
  static auto& files = *new DamagedFiles;
  return files;
}

}  // namespace

Data NSData::dataWithContentsOfFile(const String& path, Ref<NSError>* error) {
  auto fail = [&](int code) { return NSError::reportFileError(error, code, path), nullptr; };
  if (!path) return fail(ENOENT);
  OpenFile file(path->utf8().c_str(), O_RDONLY);
  struct stat status;
  if (!file || fstat(file.descriptor, &status)) return fail(errno);
  if (S_ISDIR(status.st_mode)) return fail(EISDIR);
  std::string bytes(size_t(status.st_size) + 1, 0);  // one byte more than expected, to notice the end of the file
  size_t length = 0;
  for (ssize_t count = 1; count;) {
    // Files in /proc report a size of 0, and others may grow meanwhile.
    if (length == bytes.size()) bytes.resize(length * 2 + 4096);
    count = read(file.descriptor, bytes.data() + length, bytes.size() - length);
    if (count < 0 && errno != EINTR) return fail(errno);
    if (count > 0) length += size_t(count);
  }
  bytes.resize(length);
  return make<NSData>(std::move(bytes));
}
bool NSData::writeToFileAtomically(const String& path, Ref<NSError>* error, unsigned rights) const {
  if (!path) return NSError::reportFileError(error, ENOENT, path);
  NewFile file(path);
  return (file.write(bytes_, rights) && damagedFiles().moveAside(path->utf8()) && file.moveIntoPlace()) ||
         NSError::reportFileError(error, errno, path);
}
void NSData::markFileAsDamaged(const String& path) {
  std::lock_guard guard(damagedFiles().lock);
  damagedFiles().paths.insert(path->utf8());
}
