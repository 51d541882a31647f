// Reads a string piece by piece. White space before each piece is skipped.
#pragma once
#include "platform/Runtime/Values/Values.h"

class NSScanner : public NSObject {
  OBJECT(NSScanner, NSObject)
  void init(const String& string) { text_ = string->utf16(); }

  bool isAtEnd() const { return positionAfterSpace() == text_.size(); }

  // These return false, without moving forward, if there is no such piece. The end of the string also ends a piece.
  bool scanUpToStringIntoString(const String& stop, String* piece = nullptr);
  bool scanUpToCharactersFromSetIntoString(const CharacterSet& stops, String* piece = nullptr);
  bool scanCharactersFromSetIntoString(const CharacterSet& set, String* piece = nullptr);

 private:
  size_t positionAfterSpace() const;
  // Returns the end of a run of characters that are in the set, or that aren't if `member` is false.
  size_t endOfCharacterRun(const CharacterSet& set, bool member) const;
  bool readPiece(size_t end, String* piece);

  std::u16string text_;
  size_t position_ = 0;
};
