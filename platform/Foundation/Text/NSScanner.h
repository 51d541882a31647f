// Walks through a text piece by piece. White space and line breaks before a piece are passed over.
#pragma once
#include "platform/Runtime/Values/Values.h"

class NSScanner : public NSObject {
  OBJECT(NSScanner, NSObject)
  void init(const String& string) { text_ = string->utf16(); }

  bool isAtEnd() const { return positionAfterSpace() == text_.size(); }

  // Each answers false, and goes nowhere, when there is no such piece. The text's end ends every piece.
  bool scanUpToStringIntoString(const String& stop, String* piece = nullptr);
  bool scanUpToCharactersFromSetIntoString(const CharacterSet& stops, String* piece = nullptr);
  bool scanCharactersFromSetIntoString(const CharacterSet& set, String* piece = nullptr);

 private:
  size_t positionAfterSpace() const;
  size_t endOfCharacterRun(const CharacterSet& set, bool member) const;  // where a run of such characters ends
  bool scanTo(size_t end, String* piece);

  std::u16string text_;
  size_t position_ = 0;
};
