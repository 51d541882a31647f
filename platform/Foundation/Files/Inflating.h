// Unpacks what zlib or gzip has packed.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/Runtime/Passing.h"

inline constexpr size_t maxDecompressedSize = 256 << 20;  // a few packed bytes can hold any amount

// Nothing for anything but a whole stream, or for more than that.
std::optional<std::string> decompress(std::string_view packed, size_t most = maxDecompressedSize);

// The same, as the stream arrives.
class Inflating {
 public:
  explicit Inflating(bool mayLackHeader = false);
  ~Inflating();

  // Hands on what the next bytes hold. False for damaged ones, and for what comes after the end.
  bool decompress(std::string_view packed, Passing<void(std::string_view)> take);
  bool isEmpty() const { return !hasStarted_; }
  bool hasEnded() const { return hasEnded_; }

 private:
  bool startDecompression(unsigned char first);

  std::unique_ptr<struct z_stream_s> stream_;
  bool mayLackHeader_, hasStarted_ = false, hasEnded_ = false;
};
