// Unpacks what zlib or gzip has packed.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/Runtime/Passing.h"

inline constexpr size_t mostInflated = 256 << 20;  // a few packed bytes can hold any amount

// Nothing for anything but a whole stream, or for more than that.
std::optional<std::string> inflated(std::string_view packed, size_t most = mostInflated);

// The same, as the stream arrives.
class Inflating {
 public:
  explicit Inflating(bool mayLackHeader = false);
  ~Inflating();

  // Hands on what the next bytes hold. False for damaged ones, and for what comes after the end.
  bool unpack(std::string_view packed, Passing<void(std::string_view)> take);
  bool isEmpty() const { return !begun_; }
  bool hasEnded() const { return ended_; }

 private:
  bool begin(unsigned char first);

  std::unique_ptr<struct z_stream_s> stream_;
  bool mayLackHeader_, begun_ = false, ended_ = false;
};
