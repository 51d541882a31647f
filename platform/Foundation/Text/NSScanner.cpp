#include "platform/Foundation/Text/NSScanner.h"

IMPLEMENT(NSScanner)

bool NSScanner::scanUpToStringIntoString(const String& stop, String* piece) {
  return take(std::min(text_.find(stop->utf16(), pastSpace()), text_.size()), piece);
}
bool NSScanner::scanUpToCharactersFromSetIntoString(const CharacterSet& stops, String* piece) {
  return take(whileMember(stops, false), piece);
}
bool NSScanner::scanCharactersFromSetIntoString(const CharacterSet& set, String* piece) {
  return take(whileMember(set, true), piece);
}

size_t NSScanner::pastSpace() const {
  auto space = NSCharacterSet::whitespaceAndNewlineCharacterSet();
  auto at = place_;
  while (at < text_.size() && space->characterIsMember(text_[at])) ++at;
  return at;
}
size_t NSScanner::whileMember(const CharacterSet& set, bool member) const {
  auto at = pastSpace();
  while (at < text_.size() && set->characterIsMember(text_[at]) == member) ++at;
  return at;
}
bool NSScanner::take(size_t end, String* piece) {
  auto from = pastSpace();
  if (end <= from) return false;
  if (piece) *piece = make<NSString>(std::u16string_view(text_).substr(from, end - from));
  place_ = end;
  return true;
}
