#include "platform/Runtime/Values/NSString.h"

#include <unicode/brkiter.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <climits>
#include <cstdlib>
#include <cstring>

#include "platform/Runtime/Peek.h"
#include "platform/Runtime/Values/ICUText.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSCharacterSet.h"

IMPLEMENT(NSString)
IMPLEMENT(NSMutableString)

struct NSString::Wide {
  std::u16string units;
  std::string utf8;  // only used by subclasses that compute their characters
  Wide* older = nullptr;
};

static std::string utf8FromUtf16(std::u16string_view units) {
  std::string utf8;
  icu::UnicodeString(false, units.data(), int(units.size())).toUTF8String(utf8);
  return utf8;
}
static bool isAscii(std::string_view text) {
  signed char bits = 0;
  for (char c : text) bits |= c;
  return bits >= 0;
}

NSObject* newString(std::string_view utf8) { return make<NSString>(utf8).releaseOwnership(); }

NSString::~NSString() {
  for (auto w = wide_.load(); w;) delete std::exchange(w, w->older);
}

void NSString::init(std::string_view utf8) {
  if (isAscii(utf8))
    utf8_ = utf8;
  else
    setUtf8(std::string(utf8));
}
void NSString::init(std::u16string_view units) {
  utf8_ = utf8FromUtf16(units);
  if (!isAscii(utf8_)) wide_ = new Wide{std::u16string(units), {}};
}
void NSString::setUtf8(std::string utf8) {
  delete wide_.exchange(nullptr);
  utf8_ = std::move(utf8);
  if (isAscii(utf8_)) return;
  auto units = icu::UnicodeString::fromUTF8({utf8_.data(), int(utf8_.size())});
  wide_ = new Wide{std::u16string(units.getBuffer(), size_t(units.length())), {}};
  // Replaces invalid bytes by U+FFFD in the UTF-8 form, too.
  if (units.indexOf(char16_t(0xFFFD)) >= 0) utf8_ = utf8FromUtf16(wide_.load()->units);
}

size_t NSString::length() const {
  auto w = wide_.load(std::memory_order_relaxed);
  return w ? w->units.size() : utf8_.size();
}
char16_t NSString::characterAtIndex(size_t i) const {
  if (i >= length()) throw NSException(NSRangeException, "a string has no character at index " + std::to_string(i));
  auto w = wide_.load(std::memory_order_relaxed);
  return w ? w->units[i] : char16_t(utf8_[i]);
}

const std::string& NSString::utf8FromCharacters() const {
  auto utf8 = utf8FromUtf16(utf16());
  auto newest = wide_.load();
  if (newest && newest->utf8 == utf8) return newest->utf8;
  auto converted = new Wide{{}, std::move(utf8), newest};
  while (!wide_.compare_exchange_weak(converted->older, converted)) {
  }
  return converted->utf8;
}
std::u16string NSString::utf16() const {
  if (storesItsCharacters()) {
    if (auto w = wide_.load()) return w->units;
    return {utf8_.begin(), utf8_.end()};
  }
  std::u16string units(length(), 0);
  for (size_t i = 0; i < units.size(); ++i) units[i] = characterAtIndex(i);
  return units;
}

// ---- comparing and searching

size_t hashOf(std::string_view bytes) {
  constexpr size_t end = 1024;
  std::hash<std::string_view> hash;
  if (bytes.size() <= 2 * end) return hash(bytes);
  return hash(bytes.substr(0, end)) * 31 + hash(bytes.substr(bytes.size() - end)) + bytes.size();
}
bool NSString::isEqual(const Object& other) const {
  if (other.root() == this) return true;
  auto text = peek<NSString>(other);
  return text && text->utf8() == utf8();
}
int NSString::compare(const String& other, uint64_t options) const {
  auto a = icuText(*this), b = icuText(*other);
  int order = options & NSCaseInsensitiveSearch ? a.caseCompare(b, U_FOLD_CASE_DEFAULT) : a.compare(b);
  return order < 0 ? -1 : order > 0;
}
static bool isWithin(NSRange range, size_t length) {
  return range.length <= length && range.location <= length - range.length;
}
// Removes differences of case character by character, so positions stay the same: ß doesn't become ss.
static icu::UnicodeString foldCase(const icu::UnicodeString& text) {
  icu::UnicodeString folded;
  for (int i = 0; i < text.length(); i = text.moveIndex32(i, 1))
    folded += u_foldCase(text.char32At(i), U_FOLD_CASE_DEFAULT);
  return folded;
}
NSRange NSString::rangeOfString(const String& part, uint64_t options) const {
  return rangeOfString(part, options, {0, length()});
}
NSRange NSString::rangeOfString(const String& part, uint64_t options, NSRange within) const {
  if (!part || !part->length() || !isWithin(within, length())) return {NSNotFound, 0};
  icu::UnicodeString text(icuText(*this), int(within.location), int(within.length)), pattern = icuText(*part);
  if (options & NSCaseInsensitiveSearch) {
    text = foldCase(text);
    pattern = foldCase(pattern);
  }
  int at = options & NSBackwardsSearch ? text.lastIndexOf(pattern) : text.indexOf(pattern);
  if (options & NSAnchoredSearch) {
    int anchor = options & NSBackwardsSearch ? text.length() - pattern.length() : 0;
    at = anchor >= 0 && text.compare(anchor, pattern.length(), pattern) == 0 ? anchor : -1;
  }
  return at < 0 ? NSRange{NSNotFound, 0} : NSRange{within.location + uint64_t(at), uint64_t(pattern.length())};
}

// ---- substrings

String NSString::substringWithRange(NSRange range) const {
  if (!isWithin(range, length())) throw NSException(NSRangeException, "a range lies beyond the end of a string");
  if (range.length == length()) return String::adopt(copy().releaseOwnership());
  if (storesItsCharacters() && !wide_.load())
    return make<NSString>(std::string_view(utf8_).substr(range.location, range.length));
  return make<NSString>(std::u16string_view(utf16()).substr(range.location, range.length));
}
String NSString::substringFromIndex(size_t from) const {
  return substringWithRange({from, from > length() ? 1 : length() - from});
}
String NSString::substringToIndex(size_t to) const { return substringWithRange({0, to}); }

Array NSString::componentsSeparatedByString(Key separator) const {
  std::string_view text = utf8();
  std::vector<Object> parts;
  for (size_t from = 0;;) {
    auto to = separator.empty() ? text.npos : text.find(separator, from);
    parts.push_back(make<NSString>(text.substr(from, to == text.npos ? to : to - from)));
    if (to == text.npos) return make<NSArray>(std::move(parts));
    from = to + separator.size();
  }
}
Array NSString::componentsSeparatedByCharactersInSet(const Ref<NSCharacterSet>& set) const {
  auto units = utf16();
  std::vector<Object> parts;
  for (size_t from = 0, i = 0; i <= units.size(); ++i)
    if (i == units.size() || set->characterIsMember(units[i])) {
      parts.push_back(make<NSString>(std::u16string_view(units).substr(from, i - from)));
      from = i + 1;
    }
  return make<NSArray>(std::move(parts));
}
String NSString::stringByTrimmingCharactersInSet(const Ref<NSCharacterSet>& set) const {
  size_t from = 0, to = length();
  while (from < to && set->characterIsMember(characterAtIndex(from))) ++from;
  while (to > from && set->characterIsMember(characterAtIndex(to - 1))) --to;
  return substringWithRange({from, to - from});
}

// ---- changed copies

String NSString::stringByAppendingString(const String& other) const { return utf8() + other->utf8(); }
String NSString::stringByReplacingOccurrencesOfStringWithString(Key part, Key replacement) const {
  std::string_view text = utf8();
  if (part.empty()) return std::string(text);
  std::string result;
  for (size_t from = 0;;) {
    auto at = text.find(part, from);
    result += text.substr(from, at == text.npos ? at : at - from);
    if (at == text.npos) return result;
    result += replacement;
    from = at + part.size();
  }
}
String NSString::stringByReplacingCharactersInRangeWithString(NSRange range, const String& replacement) const {
  if (!isWithin(range, length())) throw NSException(NSRangeException, "a range lies beyond the end of a string");
  return make<NSString>(std::u16string_view(utf16().replace(range.location, range.length, replacement->utf16())));
}
// The root locale makes the results independent of the user's language.
String NSString::lowercaseString() const { return stringFromICU(icuText(*this).toLower(icu::Locale::getRoot())); }
String NSString::uppercaseString() const { return stringFromICU(icuText(*this).toUpper(icu::Locale::getRoot())); }

// ---- numbers

static std::string_view withoutLeadingSpace(std::string_view text) {
  while (!text.empty() && isspace(static_cast<unsigned char>(text[0]))) text.remove_prefix(1);
  return text;
}
// The C functions read numbers in the format of the current locale, such as 0,5 in French. The following functions
// always expect a decimal point.
int64_t leadingInteger(std::string_view text) {
  text = withoutLeadingSpace(text);
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  int64_t value = 0;
  auto read = std::from_chars(text.data(), text.data() + text.size(), value);
  if (read.ec == std::errc::result_out_of_range) return text[0] == '-' ? INT64_MIN : INT64_MAX;
  return value;
}
double leadingDecimal(std::string_view text) {
  text = withoutLeadingSpace(text);
  bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  if (text.find_first_of("0123456789.") != 0) return 0;  // excludes "inf" and "nan"
  double value = 0;
  auto read = std::from_chars(text.data(), text.data() + text.size(), value);
  if (read.ec == std::errc::result_out_of_range) value = strtod(std::string(text.data(), read.ptr).c_str(), nullptr);
  return negative ? -value : value;
}
int64_t NSString::integerValue() const { return leadingInteger(utf8()); }
int NSString::intValue() const { return int(std::clamp<int64_t>(integerValue(), INT_MIN, INT_MAX)); }
double NSString::doubleValue() const { return leadingDecimal(utf8()); }
bool NSString::boolValue() const {
  auto text = withoutLeadingSpace(utf8());
  if (text.starts_with('-') || text.starts_with('+')) text.remove_prefix(1);
  while (text.starts_with('0')) text.remove_prefix(1);
  return text.find_first_of("YyTt123456789") == 0;
}

// ---- paths

static std::string_view withoutTrailingSlashes(std::string_view path) {
  while (path.size() > 1 && path.back() == '/') path.remove_suffix(1);
  return path;
}
static std::string_view lastComponent(std::string_view path) {
  path = withoutTrailingSlashes(path);
  return path == "/" ? path : path.substr(path.rfind('/') + 1);
}
static size_t positionOfExtensionDot(std::string_view path) {
  auto last = lastComponent(path);
  auto dot = last.rfind('.');
  return dot == last.npos || dot == 0 || dot + 1 == last.size() ? path.npos : size_t(last.data() - path.data()) + dot;
}
String NSString::lastPathComponent() const { return std::string(lastComponent(utf8())); }
String NSString::pathExtension() const {
  auto path = withoutTrailingSlashes(utf8());
  auto dot = positionOfExtensionDot(path);
  return dot == path.npos ? "" : std::string(path.substr(dot + 1));
}
String NSString::stringByAppendingPathComponent(const String& component) const {
  std::string path(withoutTrailingSlashes(utf8())), next = component->utf8();
  next.erase(0, std::min(next.find_first_not_of('/'), next.size()));
  if (next.empty()) return path;
  return path.empty() ? next : path + (path.back() == '/' ? "" : "/") + next;
}
String NSString::stringByAppendingPathExtension(const String& extension) const {
  return std::string(withoutTrailingSlashes(utf8())) + "." + extension->utf8();
}
String NSString::stringByDeletingLastPathComponent() const {
  auto path = withoutTrailingSlashes(utf8());
  auto slash = path.rfind('/');
  return slash == path.npos ? "" : slash == 0 ? "/" : std::string(path.substr(0, slash));
}
String NSString::stringByDeletingPathExtension() const {
  auto path = withoutTrailingSlashes(utf8());
  return std::string(path.substr(0, positionOfExtensionDot(path)));
}

// ---- copies

String NSString::description() const { return Ref<NSString>::known(self().root()); }
Object NSString::copy() const { return storesItsCharacters() ? self() : make<NSString>(std::string_view(utf8())); }
Object NSString::mutableCopy() const { return make<NSMutableString>(std::string_view(utf8())); }
Object NSMutableString::copy() const { return make<NSString>(std::string_view(utf8())); }
