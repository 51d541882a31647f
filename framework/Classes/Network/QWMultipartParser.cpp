#include "framework/Classes/Network/QWMultipartParser.h"

#include "framework/Classes/Foundation/Public/Helpers/Data/NSData+QWNSDataMatching.h"
#include "platform/Foundation/Text/NSStringEncoding.h"

IMPLEMENT(QWMultipartParser)

static constexpr std::string_view fieldSeparator = "\r\n", headerSeparator = "\r\n\r\n", terminator = "--";

void QWMultipartParser::init(const Data& data, const String& boundary) {
  buffer_ = data;
  boundary_ = dataUsingEncodingAllowLossyConversion(format("\r\n--%@", boundary), NSASCIIStringEncoding, true);
}

std::nullptr_t QWMultipartParser::setError(const char* what) {
  if (!error_) NSError::report(&error_, QWMultipartParserErrorDomain, int64_t(position_), what);
  return nullptr;
}

uint64_t QWMultipartParser::findData(const Data& pattern) const {
  return indexOfDataSearchRange(buffer_, pattern, {position_, buffer_->length() - position_});
}
uint64_t QWMultipartParser::findHeaderSeparator() const { return findData(make<NSData>(std::string(headerSeparator))); }

Data QWMultipartParser::readUpTo(uint64_t end, const char* missing) {
  if (error_ || end == NSNotFound) return setError(missing);
  auto from = std::exchange(position_, end);
  return buffer_->subdataWithRange({from, end - from});
}
Data QWMultipartParser::readShort() {
  return readUpTo(position_ + 2 <= buffer_->length() ? position_ + 2 : NSNotFound, "The body ends too soon.");
}

bool QWMultipartParser::skipPreamble() {
  auto first = boundary_->subdataWithRange({fieldSeparator.size(), boundary_->length() - fieldSeparator.size()});
  auto found = findData(first);
  if (found == NSNotFound) return false;
  position_ = found + first->length();
  return readBoundaryEnding();
}
bool QWMultipartParser::readBoundary() {
  if (!readUpTo(findBoundarySeparator(), "A part has no end.")) return false;
  position_ += boundary_->length();
  return readBoundaryEnding();
}
bool QWMultipartParser::readBoundaryEnding() {
  auto next = readShort();
  if (next && next->string() != fieldSeparator && next->string() != terminator)
    setError("A boundary has extra characters.");
  return next && next->string() == fieldSeparator;
}

Data QWMultipartParser::readHeadersData() {
  auto headers = readUpTo(findHeaderSeparator(), "The headers of a part have no end.");
  if (headers) position_ += headerSeparator.size();
  return headers;
}
Dictionary QWMultipartParser::readHeaders() {
  auto data = readHeadersData();
  auto text = data ? data->text() : nullptr;
  if (!text) return setError("The headers of a part aren't valid text.");
  auto headers = make<NSMutableDictionary>();
  for (auto& each : text->componentsSeparatedByString(fieldSeparator)) {
    std::string_view line = as<NSString>(each)->utf8();
    auto colon = line.find(": ");
    if (colon == line.npos) return setError("A header has no value.");
    headers->setObjectForKey(make<NSString>(line.substr(colon + 2)), make<NSString>(line.substr(0, colon)));
  }
  return headers;
}
Data QWMultipartParser::readBodyData() { return readUpTo(findBoundarySeparator(), "A part has no end."); }
