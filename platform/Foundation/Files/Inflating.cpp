#include "platform/Foundation/Files/Inflating.h"

#include <zlib.h>

std::optional<std::string> inflated(std::string_view packed, size_t most) {
  z_stream stream{};
  if (inflateInit2(&stream, 15 + 32) != Z_OK) return {};  // either header
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
  stream.avail_in = uInt(packed.size());
  std::string plain(packed.size() * 3 / 2, 0);
  int status = Z_OK;
  while (status == Z_OK && stream.total_out <= most) {
    if (stream.total_out == plain.size()) plain.resize(plain.size() + packed.size() / 2);
    stream.next_out = reinterpret_cast<Bytef*>(plain.data()) + stream.total_out;
    stream.avail_out = uInt(plain.size() - stream.total_out);
    status = inflate(&stream, Z_SYNC_FLUSH);
  }
  plain.resize(stream.total_out);
  if (inflateEnd(&stream) != Z_OK || status != Z_STREAM_END || plain.size() > most) return {};
  return plain;
}
