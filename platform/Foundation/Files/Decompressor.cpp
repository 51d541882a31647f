/*
 * Expands compressed data with zlib, either at once into a string of limited size or piece by
 * piece. `Decompressor` keeps its stream between calls, chooses the format from the very first
 * byte, and hands each block to `receive` as soon as it is ready.
 */
#include "platform/Foundation/Files/Decompressor.h"

#include <zlib.h>

std::optional<std::string> decompress(std::string_view compressed, size_t maxSize) {
  z_stream stream{};
  if (inflateInit2(&stream, 15 + 32) != Z_OK) return {};  // accepts the headers of both zlib and gzip
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(compressed.data()));
  stream.avail_in = uInt(compressed.size());
  std::string decompressed(compressed.size() * 3 / 2, 0);
  int status = Z_OK;
  // Input that ends too early gives `Z_BUF_ERROR`, which ends the loop and is refused below.
  while (status == Z_OK && stream.total_out <= maxSize) {
    // 1000 compressed bytes start with room for 1500, then 2000, then 2500.
    if (stream.total_out == decompressed.size()) decompressed.resize(decompressed.size() + compressed.size() / 2);
    stream.next_out = reinterpret_cast<Bytef*>(decompressed.data()) + stream.total_out;
    stream.avail_out = uInt(decompressed.size() - stream.total_out);
    status = inflate(&stream, Z_SYNC_FLUSH);
  }
  decompressed.resize(stream.total_out);
  if (inflateEnd(&stream) != Z_OK || status != Z_STREAM_END || decompressed.size() > maxSize) return {};
  return decompressed;
}

Decompressor::Decompressor(bool mayLackHeader) : stream_(new z_stream{}), mayLackHeader_(mayLackHeader) {}
// If no data has arrived, the zeroed stream has no state, and `inflateEnd` merely returns an
// error.
Decompressor::~Decompressor() { inflateEnd(stream_.get()); }

bool Decompressor::startDecompression(unsigned char first) {
  constexpr int gzip = 0x1f, zlib = 8;  // the first byte of a header; for zlib, only its lower half
  bool lacksHeader = mayLackHeader_ && first != gzip && (first & 15) != zlib;
  // Negative window bits make zlib expect data without a header.
  return hasStarted_ = inflateInit2(stream_.get(), lacksHeader ? -MAX_WBITS : MAX_WBITS + 32) == Z_OK;
}
bool Decompressor::decompress(std::string_view compressed, FunctionRef<void(std::string_view)> receive) {
  if (compressed.empty()) return true;
  if (hasEnded_ || (!hasStarted_ && !startDecompression(static_cast<unsigned char>(compressed.front())))) return false;
  stream_->next_in = reinterpret_cast<Bytef*>(const_cast<char*>(compressed.data()));
  stream_->avail_in = uInt(compressed.size());
  char decompressed[1 << 16];
  // A full buffer may mean that more output is waiting, so the loop continues even if all input is
  // used.
  do {
    stream_->next_out = reinterpret_cast<Bytef*>(decompressed);
    stream_->avail_out = sizeof decompressed;
    auto status = inflate(stream_.get(), Z_NO_FLUSH);
    // `Z_BUF_ERROR` only says that no progress was possible, for example when the previous round
    // had exactly filled the buffer.
    if (status != Z_OK && status != Z_STREAM_END && status != Z_BUF_ERROR) return false;
    if (auto count = sizeof decompressed - stream_->avail_out) receive({decompressed, count});
    hasEnded_ = status == Z_STREAM_END;
  } while (!hasEnded_ && (stream_->avail_in || !stream_->avail_out));
  // Input left over after the end of the stream counts as a failure.
  return !stream_->avail_in;
}
