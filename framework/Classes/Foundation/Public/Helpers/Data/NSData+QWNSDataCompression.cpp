/*
 * Unpacks compressed data, and hands null or empty input back without trying to decompress it.
 */
#include "framework/Classes/Foundation/Public/Helpers/Data/NSData+QWNSDataCompression.h"
#include "platform/Foundation/Files/Decompressor.h"

Data inflatedData(const Data& data) {
  if (!data || !data->length()) return data;
  auto plain = decompress(data->string());
  return plain ? make<NSData>(std::move(*plain)) : nullptr;
}
