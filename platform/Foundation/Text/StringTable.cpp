/*
 * Converts the bytes of a string table to UTF-16 and parses them in one pass into a dictionary.
 * The parser has a single position that its reading methods share and advance, so they must be
 * called in the order of the grammar: key, optional value, semicolon. After an error the position
 * stays where parsing stopped, and the line number for the message is counted from it.
 */
#include "platform/Foundation/Text/StringTable.h"

#include <unicode/uchar.h>
#include <unicode/ucnv.h>
#include <unicode/unistr.h>

#include <algorithm>

namespace {

class TableParser {
 public:
  explicit TableParser(std::u16string_view text) : text_(text) {}

  // Returns false at the first error. `line` then returns the number of the line where parsing stopped.
  bool readPairs(NSMutableDictionary& table) {
    // Space and comments are skipped before the test for the end, so a table that is empty or ends
    // in a comment is valid.
    for (skipSpaceAndComments(); position_ < text_.size(); skipSpaceAndComments()) {
      String key, value;
      if (!readToken(key)) return false;
      skipSpaceAndComments();
      // A key without a value stands for itself: `yes;` gives the pair "yes" = "yes".
      if (!accept(u"="))
        value = key;
      else if (skipSpaceAndComments(), !readToken(value))
        return false;
      skipSpaceAndComments();
      if (!accept(u";")) return false;
      table.setObjectForKey(value, key);
    }
    return true;
  }
  int64_t line() const { return std::count(text_.begin(), text_.begin() + long(position_), u'\n') + 1; }

 private:
  // Moves the position only on a match, so callers can try one alternative after another.
  bool accept(std::u16string_view expected) {
    if (!text_.substr(position_).starts_with(expected)) return false;
    position_ += expected.size();
    return true;
  }
  void skipPast(std::u16string_view end) {
    // Without an end mark, `find` returns `npos`, and the minimum then puts the position exactly
    // at the end of the text. So an unclosed comment takes up the rest.
    position_ = std::min(text_.find(end, position_), text_.size() - end.size()) + end.size();
  }
  void skipSpaceAndComments() {
    for (;;)
      if (position_ < text_.size() && u_isWhitespace(text_[position_]))
        ++position_;
      else if (accept(u"//"))
        skipPast(u"\n");
      else if (accept(u"/*"))
        skipPast(u"*/");
      else
        return;
  }
  bool readToken(String& result) {
    std::u16string units;
    if (accept(u"\"")) {
      while (position_ < text_.size() && text_[position_] != u'"') units += readCharacter();
      if (!accept(u"\"")) return false;
    } else {
      // Slashes and colons belong to unquoted words, so `a//b` is one word and doesn't start a
      // comment.
      while (position_ < text_.size() &&
             (u_isalnum(text_[position_]) || std::u16string_view(u"_.-$/:").find(text_[position_]) != text_.npos))
        units += text_[position_++];
      if (units.empty()) return false;
    }
    result = make<NSString>(std::u16string_view(units));
    return true;
  }
  char16_t readCharacter() {
    auto c = text_[position_++];
    if (c != u'\\' || position_ == text_.size()) return c;
    c = text_[position_++];
    if (c == u'U' || c == u'u') {
      char16_t code = 0;
      for (int i = 0; i < 4 && position_ < text_.size() && u_isxdigit(text_[position_]); ++i)
        code = char16_t(code * 16 + u_digit(text_[position_++], 16));
      return code;
    }
    constexpr std::u16string_view letters = u"nrt", meanings = u"\n\r\t";
    auto index = letters.find(c);
    return index == letters.npos ? c : meanings[index];
  }

  std::u16string_view text_;
  size_t position_ = 0;
};

}  // namespace

Dictionary readStringTable(const Data& data, Ref<NSError>* error) {
  auto& bytes = data->string();
  int32_t markLength = 0;
  UErrorCode status = U_ZERO_ERROR;
  auto encoding = ucnv_detectUnicodeSignature(bytes.data(), int(bytes.size()), &markLength, &status);
  // The byte order mark is left out, because it is neither space nor part of a word and the first
  // key would fail.
  icu::UnicodeString text(bytes.data() + markLength, int(bytes.size()) - markLength, encoding ? encoding : "UTF-8");
  // The parser only keeps a view of this buffer, so `text` has to outlive it.
  TableParser reader({text.getBuffer(), size_t(text.length())});
  auto table = make<NSMutableDictionary>();
  if (reader.readPairs(*table)) return table;
  return NSError::report(error, NSFormatErrorDomain, reader.line(),
                         format("line %ld isn't a pair of strings", reader.line()));
}
