#include "platform/Foundation/Files/Inflating.h"

#include <zlib.h>

std::optional<std::string> decompress(std::string_view packed, size_t most) {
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

Inflating::Inflating(bool mayLackHeader) : stream_(new z_stream{}), mayLackHeader_(mayLackHeader) {}
Inflating::~Inflating() { inflateEnd(stream_.get()); }

bool Inflating::startDecompression(unsigned char first) {
  constexpr int gzip = 0x1f, zlib = 8;  // the latter in the lower half
  bool lacksHeader = mayLackHeader_ && first != gzip && (first & 15) != zlib;
  return hasStarted_ = inflateInit2(stream_.get(), lacksHeader ? -MAX_WBITS : MAX_WBITS + 32) == Z_OK;
}
bool Inflating::decompress(std::string_view packed, Passing<void(std::string_view)> take) {
  if (packed.empty()) return true;
  if (hasEnded_ || (!hasStarted_ && !startDecompression(static_cast<unsigned char>(packed.front())))) return false;
  stream_->next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
  stream_->avail_in = uInt(packed.size());
  char plain[1 << 16];
  do {
    stream_->next_out = reinterpret_cast<Bytef*>(plain);
    stream_->avail_out = sizeof plain;
    auto status = inflate(stream_.get(), Z_NO_FLUSH);
    if (status != Z_OK && status != Z_STREAM_END && status != Z_BUF_ERROR) return false;
    if (auto count = sizeof plain - stream_->avail_out) take({plain, count});
    hasEnded_ = status == Z_STREAM_END;
  } while (!hasEnded_ && (stream_->avail_in || !stream_->avail_out));
  return !stream_->avail_in;
}
