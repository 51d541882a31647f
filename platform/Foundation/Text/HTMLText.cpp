#include "platform/Foundation/Text/HTMLText.h"

#include <libxml/HTMLparser.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <charconv>
#include <optional>
#include <vector>

#include "platform/Runtime/Values/ASCIILetters.h"

static constexpr std::string_view blockTags[] = {
    "address", "article", "aside", "blockquote", "br",      "caption", "dd", "div", "dl",     "dt", "figcaption",
    "figure",  "footer",  "h1",    "h2",         "h3",      "h4",      "h5", "h6",  "header", "hr", "li",
    "main",    "ol",      "p",     "pre",        "section", "table",   "td", "th",  "tr",     "ul"};
static constexpr std::string_view hiddenTags[] = {"script", "style"};

template <size_t n>
static bool isOneOf(const std::string_view (&names)[n], std::string_view name) {
  return std::any_of(names, names + n, [&](auto each) { return equalIgnoringCase(each, name); });
}
static bool isLetter(char c) { return lowercaseAscii(c) >= 'a' && lowercaseAscii(c) <= 'z'; }

// ---- character references

// Web pages use the numbers 128 to 159 as in Windows code page 1252, so &#128; is "€".
static uint32_t characterMeantBy(uint32_t number) {
  static constexpr char16_t meant[] = u"€\0‚ƒ„…†‡ˆ‰Š‹Œ\0Ž\0\0‘’“”•–—˜™š›œ\0žŸ";
  constexpr uint32_t unbreakableSpace = 0xA0;
  return number == unbreakableSpace ? ' ' : number >= 0x80 && number < 0xA0 ? meant[number - 0x80] : number;
}
static std::string characterNumbered(uint32_t number) {
  auto character = UChar32(characterMeantBy(number));
  if (character < ' ' && character != '\n' && character != '\t') return "";
  char bytes[U8_MAX_LENGTH];
  int length = 0;
  UBool isInvalid = false;
  U8_APPEND(bytes, length, U8_MAX_LENGTH, character, isInvalid);
  return isInvalid ? "" : std::string(bytes, size_t(length));
}
// `name` is the part of a reference between "&" and ";", such as "eacute" or "#233". Returns its character, or an empty
// string if that can't be shown. Returns no value if the name is unknown.
static std::optional<std::string> characterNamed(const std::string& name) {
  if (name == "apos") return "'";
  if (!name.starts_with('#')) {
    auto entity = htmlEntityLookup(reinterpret_cast<const xmlChar*>(name.c_str()));
    return entity ? std::optional(characterNumbered(entity->value)) : std::nullopt;
  }
  bool isHex = lowercaseAscii(name[1]) == 'x';
  uint32_t number = 0;
  auto digits = name.data() + 1 + isHex, end = name.data() + name.size();
  auto [stop, error] = std::from_chars(digits, end, number, isHex ? 16 : 10);
  if (digits == end || stop != end) return {};
  return error == std::errc() ? characterNumbered(number) : "";
}

// ---- parsing a page

namespace {

class PageReader {
 public:
  explicit PageReader(std::string_view page) : rest_(page) {
    while (!rest_.empty())
      if (!skipComment() && !skipTag() && !readReference()) {
        auto plain = rest_.substr(0, rest_.find_first_of("<&", 1));
        appendText(plain, plain.size());
      }
  }
  bool isPage() const { return isPage_; }
  std::string text() const;

 private:
  bool skipComment();
  bool skipTag();
  bool readReference();
  void appendText(std::string_view text, size_t length) {
    lines_.back() += text;
    skip(length);
  }
  void skip(size_t length) { rest_.remove_prefix(std::min(length, rest_.size())); }
  void skipTo(std::string_view mark) {
    auto same = [](char a, char b) { return lowercaseAscii(a) == lowercaseAscii(b); };
    skip(size_t(std::search(rest_.begin(), rest_.end(), mark.begin(), mark.end(), same) - rest_.begin()));
  }

  std::string_view rest_;
  std::vector<std::string> lines_{""};
  bool isPage_ = false;
};

bool PageReader::skipComment() {
  if (!rest_.starts_with("<!--")) return false;
  skipTo("-->");
  skip(3);
  return isPage_ = true;
}

// Returns the length of a tag with its ">". A ">" in a quoted attribute value doesn't end it. A tag that was cut off
// extends to the end of the text.
size_t lengthOfTag(std::string_view text) {
  for (size_t at = 0; (at = text.find_first_of("'\">", at)) != text.npos; ++at) {
    if (text[at] == '>') return at + 1;
    if (text[at - 1] == '=') at = std::min(text.find(text[at], at + 1), text.size());
  }
  return text.size();
}
// Ordinary text may also look like a tag: "<Untitled>". So of all tags, only closing ones, images, and those that begin
// a new line show that the text is HTML.
bool PageReader::skipTag() {
  bool isEnd = rest_.starts_with("</");
  size_t begin = isEnd ? 2 : 1;
  if (rest_[0] != '<' || begin >= rest_.size() || !isLetter(rest_[begin])) return false;
  auto name = rest_.substr(begin, rest_.find_first_of(" \t\r\n/>", begin) - begin);
  bool isBlock = isOneOf(blockTags, name);
  if (isBlock) lines_.emplace_back();
  isPage_ |= isEnd || isBlock || equalIgnoringCase(name, "img");
  skip(lengthOfTag(rest_));
  if (!isEnd && isOneOf(hiddenTags, name)) skipTo("</" + std::string(name));
  return true;
}

bool PageReader::readReference() {
  constexpr size_t longest = 12;
  auto end = rest_[0] == '&' ? rest_.substr(0, longest).find(';') : rest_.npos;
  auto character = end == rest_.npos ? std::nullopt : characterNamed(std::string(rest_.substr(1, end - 1)));
  if (!character) return false;
  appendText(*character, end + 1);
  return isPage_ = true;
}

// If tags have divided the text into lines, the line breaks between them are only white space.
std::string PageReader::text() const {
  if (lines_.size() == 1) return lines_[0];
  std::string text;
  char separator = 0;
  for (auto& line : lines_) {
    if (!text.empty()) separator = '\n';
    for (char c : line)
      if (c != ' ' && (c < '\t' || c > '\r')) {
        if (separator) text += std::exchange(separator, 0);
        text += c;
      } else if (!text.empty() && !separator) {
        separator = ' ';
      }
  }
  return text;
}

}  // namespace

String textOfPage(const String& page) {
  if (!page || page->utf8().find_first_of("<&") == std::string::npos) return page;
  constexpr std::string_view begin = "<![CDATA[", end = "]]>";  // encloses the whole text if it comes from an XML file
  std::string_view text = page->utf8();
  bool isData = text.starts_with(begin) && text.ends_with(end);
  if (isData) text = text.substr(begin.size(), text.size() - begin.size() - end.size());
  PageReader reader(text);
  return reader.isPage() ? make<NSString>(reader.text()) : isData ? make<NSString>(text) : page;
}
