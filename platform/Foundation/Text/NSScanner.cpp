/*
 * Reads pieces in two steps: a search finds where the piece ends, then readPiece copies it and
 * moves position_. Both steps start after white space, and position_ changes only on success.
 */
#include "platform/Foundation/Text/NSScanner.h"

#include <algorithm>

IMPLEMENT(NSScanner)

bool NSScanner::scanUpToStringIntoString(const String& stop, String* piece) {
  // Without the stop string, the piece extends to the end. The stop itself isn't read, so the
  // caller must skip it before searching for it again.
  return readPiece(std::min(text_.find(stop->utf16(), positionAfterSpace()), text_.size()), piece);
}
bool NSScanner::scanUpToCharactersFromSetIntoString(const CharacterSet& stops, String* piece) {
  return readPiece(endOfCharacterRun(stops, false), piece);
}
bool NSScanner::scanCharactersFromSetIntoString(const CharacterSet& set, String* piece) {
  return readPiece(endOfCharacterRun(set, true), piece);
}

size_t NSScanner::positionAfterSpace() const {
  auto space = NSCharacterSet::whitespaceAndNewlineCharacterSet();
  auto at = position_;
  while (at < text_.size() && space->characterIsMember(text_[at])) ++at;
  return at;
}
size_t NSScanner::endOfCharacterRun(const CharacterSet& set, bool member) const {
  auto at = positionAfterSpace();
  while (at < text_.size() && set->characterIsMember(text_[at]) == member) ++at;
  return at;
}
bool NSScanner::readPiece(size_t end, String* piece) {
  auto from = positionAfterSpace();
  // Nothing lies before the end, so position_ stays even in front of the white space.
  if (end <= from) return false;
  if (piece) *piece = make<NSString>(std::u16string_view(text_).substr(from, end - from));
  position_ = end;
  return true;
}
