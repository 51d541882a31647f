#include "platform/Foundation/Files/NSFileHandle.h"

IMPLEMENT(NSFileHandle)

Ref<NSFileHandle> NSFileHandle::fileHandleForWritingAtPath(const String& path, Ref<NSError>* error) {
  auto handle = make<NSFileHandle>();
  handle->path_ = path;
  handle->file_ = OpenFile(path->utf8().c_str(), O_WRONLY);
  if (!handle->file_) NSError::reportFileError(error, errno, path);
  return handle->file_ ? handle : nullptr;
}

uint64_t NSFileHandle::offsetInFile() const { return uint64_t(lseek(file_.descriptor, 0, SEEK_CUR)); }
void NSFileHandle::seekToFileOffset(uint64_t offset) { lseek(file_.descriptor, off_t(offset), SEEK_SET); }
uint64_t NSFileHandle::seekToEndOfFile() { return uint64_t(lseek(file_.descriptor, 0, SEEK_END)); }
bool NSFileHandle::truncateFileAtOffset(uint64_t offset, Ref<NSError>* error) {
  if (ftruncate(file_.descriptor, off_t(offset))) return NSError::reportFileError(error, errno, path_);
  seekToFileOffset(offset);
  return true;
}
bool NSFileHandle::writeData(const Data& data, Ref<NSError>* error) {
  return file_.write(data->string()) || NSError::reportFileError(error, errno, path_);
}
