// Unpacks what zlib or gzip has packed.
#pragma once
#include <optional>
#include <string>
#include <string_view>

inline constexpr size_t mostInflated = 256 << 20;  // a few packed bytes can hold any amount

// Nothing for anything but a whole stream, or for more than that.
std::optional<std::string> inflated(std::string_view packed, size_t most = mostInflated);
