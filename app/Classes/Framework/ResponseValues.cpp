#include "app/Classes/Framework/ResponseValues.h"

#include <algorithm>

#include "platform/Foundation/Text/HTMLText.h"
#include "platform/Foundation/Time/NSDateFormatter.h"
#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Runtime/Peek.h"
#include "platform/Runtime/Values/ASCIILetters.h"

Object valueAt(const Object& answer, std::initializer_list<Key> path) {
  auto value = answer;
  for (auto& key : path) {
    auto dictionary = peek<NSDictionary>(value);
    value = dictionary ? dictionary->objectForKey(key) : Object();
  }
  return value;
}

Ref<NSURL> urlFrom(const Object& value) {
  auto text = nameFrom(as<NSString>(value));
  auto scheme = text ? text->utf8().substr(0, text->utf8().find(':')) : "";
  auto is = [&](auto name) { return equalIgnoringCase(scheme, name); };
  if (is("file")) return {};
  if (!is("https") && !is("http")) return NSURL::URLWithString(text);  // null if the text isn't a URL
  auto rest = text->utf8().substr(scheme.size());                      // may contain unescaped spaces or accents
  return NSURL::URLWithString(addMissingEscapes((is("https") ? "https" : "http") + rest));
}

String textFrom(const Object& value) {
  auto number = as<NSNumber>(value);
  return number && !number->isBool() ? number->stringValue() : as<NSString>(value);
}
String titleFrom(const Object& value) {
  auto text = textFrom(value), title = textOfPage(text);
  return title == text ? title : title->stringByReplacingOccurrencesOfStringWithString("\n", " ");
}
String storyFrom(const Object& value) { return textOfPage(textFrom(value)); }
String nameFrom(const Object& value) {
  auto text = textFrom(value);
  auto name = text ? text->stringByTrimmingCharactersInSet(NSCharacterSet::whitespaceAndNewlineCharacterSet()) : text;
  return name && name->length() ? name : nullptr;
}
std::optional<int64_t> numberFrom(const Object& value) {
  if (auto number = as<NSNumber>(value); number && !number->isBool()) return number->integerValue();
  auto text = as<NSString>(value) ? as<NSString>(value)->utf8() : "";
  size_t first = text.starts_with('-');
  if (text.size() == first || text.find_first_not_of("0123456789", first) != std::string::npos) return {};
  return as<NSString>(value)->integerValue();
}
std::optional<bool> flagFrom(const Object& value) {
  if (auto number = as<NSNumber>(value); number && number->isBool()) return number->boolValue();
  auto text = textFrom(value) ? textFrom(value)->lowercaseString()->utf8() : "";
  for (auto yes : {"1", "true", "yes"})
    if (text == yes) return true;
  for (auto no : {"0", "false", "no"})
    if (text == no) return false;
  return {};
}

Date dateFrom(const Object& value) {
  constexpr size_t seconds = std::string_view("2016-03-10T12:00:00").size();
  auto text = as<NSString>(value) ? as<NSString>(value)->utf8() : "";
  if (text.size() > seconds && text[seconds] == '.')
    text.erase(seconds, text.find_first_not_of("0123456789", seconds + 1) - seconds);
  auto reader = make<NSDateFormatter>();
  reader->setLocale(make<NSLocale>("en_US_POSIX"));  // otherwise the device's calendar would change the year
  reader->setDateFormat(text.size() > seconds ? "yyyy-MM-dd'T'HH:mm:ssXXX" : "yyyy-MM-dd'T'HH:mm:ss");
  return reader->dateFromString(text);
}

int64_t errorStatusIn(const Object& answer) {
  return std::min<int64_t>(numberFrom(valueAt(answer, {"status"})).value_or(0), 0);
}
