#include "platform/Foundation/Files/MappedFile.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

MappedFile::MappedFile(const String& path) {
  int file = path ? open(path->utf8().c_str(), O_RDONLY | O_CLOEXEC) : -1;
  if (file < 0) return;
  struct stat status;
  if (!fstat(file, &status) && S_ISREG(status.st_mode) && status.st_size > 0) {
    auto length = size_t(status.st_size);
    auto start = mmap(nullptr, length, PROT_READ, MAP_PRIVATE, file, 0);
    if (start != MAP_FAILED) bytes_ = {static_cast<const char*>(start), length};
  }
  close(file);
}
MappedFile::~MappedFile() {
  if (!bytes_.empty()) munmap(const_cast<char*>(bytes_.data()), bytes_.size());
}
