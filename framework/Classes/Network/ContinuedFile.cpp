#include "framework/Classes/Network/ContinuedFile.h"

String ContinuedFile::rangeHeaderAfter(uint64_t held) { return held ? format("bytes=%qu-", held) : nullptr; }

ContinuedFile::ResponseMeaning ContinuedFile::meaningOf(const NSHTTPURLResponse& response, int64_t held) const {
  auto range = response.contentRange();
  auto packing = response.headerFields().find("Content-Encoding");
  bool isPacked = packing && !equalIgnoringCase(*packing, "identity");  // and stays so where a part was asked for
  bool isAnother = (version && response.version() && !equal(version, response.version())) ||
                   (length > 0 && range && range->whole >= 0 && range->whole != length);
  switch (response.statusCode()) {
    case 206: return range && range->first == held && !isAnother && !isPacked ? Continues : IsMismatch;
    case 416: return range && range->whole == held && !isAnother ? IsComplete : IsMismatch;
    default: return held && isPacked ? IsMismatch : Restarts;
  }
}

void ContinuedFile::update(const NSHTTPURLResponse& response) {
  if (response.hasNoContent()) return;
  if (response.statusCode() < 206) return void(*this = {response.expectedContentLength(), response.version()});
  // Some servers tell both only once.
  if (auto range = response.contentRange(); range && range->whole >= 0) length = range->whole;
  if (response.version()) version = response.version();
}
