// Decompresses zlib and gzip data.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/Runtime/FunctionRef.h"

inline constexpr size_t maxDecompressedSize = 256 << 20;  // limits the memory that a few compressed bytes can fill

// Returns no value if the data is damaged or incomplete, or if the result would be longer than `maxSize`.
std::optional<std::string> decompress(std::string_view compressed, size_t maxSize = maxDecompressedSize);

// Decompresses data piece by piece, while it arrives.
class Decompressor {
 public:
  explicit Decompressor(bool mayLackHeader = false);
  ~Decompressor();

  // Passes the decompressed data to `receive`. Returns false if the data is damaged or continues after its end.
  bool decompress(std::string_view compressed, FunctionRef<void(std::string_view)> receive);
  bool isEmpty() const { return !hasStarted_; }
  bool hasEnded() const { return hasEnded_; }

 private:
  bool startDecompression(unsigned char first);

  std::unique_ptr<struct z_stream_s> stream_;
  bool mayLackHeader_, hasStarted_ = false, hasEnded_ = false;
};
