#include "framework/Classes/Foundation/Public/Helpers/NSData+QWNSDataCompression.h"
#include "platform/Foundation/Inflating.h"

Data inflatedData(const Data& data) {
  if (!data || !data->length()) return data;
  auto plain = inflated(data->string());
  return plain ? make<NSData>(std::move(*plain)) : nullptr;
}
