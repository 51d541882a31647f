#include "framework/Classes/Network/PartialDownload.h"

String PartialDownload::rangeHeaderAfter(uint64_t existingLength) {
  return existingLength ? format("bytes=%qu-", existingLength) : nullptr;
}

PartialDownload::ResponseKind PartialDownload::classifyResponse(const NSHTTPURLResponse& response,
                                                                int64_t existingLength) const {
  auto range = response.contentRange();
  auto encoding = response.headerFields().find("Content-Encoding");
  // Responses to range requests are not decompressed, so a compressed part can't be added to the file.
  bool isCompressed = encoding && !equalIgnoringCase(*encoding, "identity");
  bool isOtherVersion = (version && response.version() && !equal(version, response.version())) ||
                        (length > 0 && range && range->totalLength >= 0 && range->totalLength != length);
  switch (response.statusCode()) {
    case 206:
      return range && range->first == existingLength && !isOtherVersion && !isCompressed ? Continues : IsMismatch;
    case 416: return range && range->totalLength == existingLength && !isOtherVersion ? IsComplete : IsMismatch;
    default: return existingLength && isCompressed ? IsMismatch : Restarts;
  }
}

void PartialDownload::update(const NSHTTPURLResponse& response) {
  if (response.hasNoContent()) return;
  if (response.statusCode() < 206) return void(*this = {response.expectedContentLength(), response.version()});
  // Some servers send the length and the version only in the first response, so the known values are kept.
  if (auto range = response.contentRange(); range && range->totalLength >= 0) length = range->totalLength;
  if (response.version()) version = response.version();
}
