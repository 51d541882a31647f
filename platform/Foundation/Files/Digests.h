// Hashes that identify data by its contents.
#pragma once
#include <string>
#include <string_view>

std::string sha1(std::string_view bytes);  // 20 bytes
std::string md5(std::string_view bytes);   // 16 bytes
