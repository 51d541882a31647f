// A file descriptor that is closed automatically.
#pragma once
#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <string_view>
#include <utility>

// Owns one descriptor, with -1 standing for none. It can be moved but not copied, so a descriptor
// is closed once.
class OpenFile {
 public:
  explicit OpenFile(int descriptor = -1) : descriptor(descriptor) {}
  OpenFile(const char* path, int flags) : OpenFile(::open(path, flags | O_CLOEXEC, 0644)) {}
  OpenFile(OpenFile&& other) noexcept : descriptor(std::exchange(other.descriptor, -1)) {}
  // Takes its argument by value: after the swap, `other` holds the previous descriptor, and its
  // destructor closes it.
  OpenFile& operator=(OpenFile other) noexcept {
    std::swap(descriptor, other.descriptor);
    return *this;
  }
  ~OpenFile() {
    if (descriptor >= 0) ::close(descriptor);
  }
  explicit operator bool() const { return descriptor >= 0; }

  bool write(std::string_view bytes) const {  // writes all bytes, or returns false and sets errno
    while (!bytes.empty()) {
      auto written = ::write(descriptor, bytes.data(), bytes.size());
      // A signal may interrupt a write before a byte is written; the loop then tries again.
      if (written < 0 && errno != EINTR) return false;
      if (written > 0) bytes.remove_prefix(size_t(written));
    }
    return true;
  }

  int descriptor;
};
