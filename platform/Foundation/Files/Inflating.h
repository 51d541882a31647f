// Unpacks what zlib or gzip has packed.
#pragma once
#include <optional>
#include <string>
#include <string_view>

std::optional<std::string> inflated(std::string_view packed);  // nothing for anything but a whole stream
