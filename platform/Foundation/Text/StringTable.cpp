#include "platform/Foundation/Text/StringTable.h"

#include <unicode/uchar.h>
#include <unicode/ucnv.h>
#include <unicode/unistr.h>

#include <algorithm>

namespace {

class Reader {
 public:
  explicit Reader(std::u16string_view text) : text_(text) {}

  // False at the first thing that makes no pair.
  bool read(NSMutableDictionary& table) {
    for (skip(); at_ < text_.size(); skip()) {
      String key, value;
      if (!token(key)) return false;
      skip();
      if (!take(u"="))
        value = key;
      else if (skip(), !token(value))
        return false;
      skip();
      if (!take(u";")) return false;
      table.setObjectForKey(value, key);
    }
    return true;
  }
  int64_t line() const { return std::count(text_.begin(), text_.begin() + long(at_), u'\n') + 1; }

 private:
  bool take(std::u16string_view expected) {
    if (!text_.substr(at_).starts_with(expected)) return false;
    at_ += expected.size();
    return true;
  }
  void skipPast(std::u16string_view end) {
    at_ = std::min(text_.find(end, at_), text_.size() - end.size()) + end.size();
  }
  void skip() {  // white space and comments
    for (;;)
      if (at_ < text_.size() && u_isWhitespace(text_[at_]))
        ++at_;
      else if (take(u"//"))
        skipPast(u"\n");
      else if (take(u"/*"))
        skipPast(u"*/");
      else
        return;
  }
  bool token(String& result) {
    std::u16string units;
    if (take(u"\"")) {
      while (at_ < text_.size() && text_[at_] != u'"') units += character();
      if (!take(u"\"")) return false;
    } else {
      while (at_ < text_.size() &&
             (u_isalnum(text_[at_]) || std::u16string_view(u"_.-$/:").find(text_[at_]) != text_.npos))
        units += text_[at_++];
      if (units.empty()) return false;
    }
    result = make<NSString>(std::u16string_view(units));
    return true;
  }
  char16_t character() {
    auto c = text_[at_++];
    if (c != u'\\' || at_ == text_.size()) return c;
    c = text_[at_++];
    if (c == u'U' || c == u'u') {
      char16_t code = 0;
      for (int i = 0; i < 4 && at_ < text_.size() && u_isxdigit(text_[at_]); ++i)
        code = char16_t(code * 16 + u_digit(text_[at_++], 16));
      return code;
    }
    constexpr std::u16string_view letters = u"nrt", meanings = u"\n\r\t";
    auto place = letters.find(c);
    return place == letters.npos ? c : meanings[place];
  }

  std::u16string_view text_;
  size_t at_ = 0;
};

}  // namespace

Dictionary readStringTable(const Data& data, Ref<NSError>* error) {
  auto& bytes = data->string();
  int32_t mark = 0;
  UErrorCode status = U_ZERO_ERROR;
  auto encoding = ucnv_detectUnicodeSignature(bytes.data(), int(bytes.size()), &mark, &status);
  icu::UnicodeString text(bytes.data() + mark, int(bytes.size()) - mark, encoding ? encoding : "UTF-8");
  Reader reader({text.getBuffer(), size_t(text.length())});
  auto table = make<NSMutableDictionary>();
  if (reader.read(*table)) return table;
  return NSError::report(error, NSFormatErrorDomain, reader.line(),
                         format("line %ld is no pair of texts", reader.line()));
}
