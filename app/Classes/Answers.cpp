#include "app/Classes/Answers.h"

#include <algorithm>

#include "platform/Foundation/Time/NSDateFormatter.h"
#include "platform/Runtime/Peek.h"

Object valueAt(const Object& answer, std::initializer_list<Key> path) {
  auto value = answer;
  for (auto& key : path) {
    auto dictionary = peek<NSDictionary>(value);
    value = dictionary ? dictionary->objectForKey(key) : Object();
  }
  return value;
}

static bool isFileScheme(std::string_view text) {
  static constexpr std::string_view file = "file:";
  return text.size() >= file.size() &&
         std::equal(file.begin(), file.end(), text.begin(), [](char a, char b) { return a == (b | 0x20); });
}
Ref<NSURL> urlFrom(const Object& value) {
  auto text = as<NSString>(value);
  return text && !isFileScheme(text->utf8()) ? NSURL::URLWithString(text) : nullptr;
}

std::optional<int64_t> numberFrom(const Object& value) {
  if (auto number = as<NSNumber>(value); number && !number->isBool()) return number->integerValue();
  auto text = as<NSString>(value);
  if (!text || !text->length() || text->utf8().find_first_not_of("0123456789") != std::string::npos) return {};
  return text->integerValue();
}
std::optional<bool> flagFrom(const Object& value) {
  if (auto number = as<NSNumber>(value); number && number->isBool()) return number->boolValue();
  auto number = numberFrom(value);
  return number == 0 || number == 1 ? std::optional(number == 1) : std::nullopt;
}

Date dateFrom(const Object& value) {
  constexpr size_t seconds = std::string_view("2016-03-10T12:00:00").size();
  auto text = as<NSString>(value) ? as<NSString>(value)->utf8() : "";
  if (text.size() > seconds && text[seconds] == '.')
    text.erase(seconds, text.find_first_not_of("0123456789", seconds + 1) - seconds);
  auto reader = make<NSDateFormatter>();
  reader->setLocale(make<NSLocale>("en_US_POSIX"));  // whatever calendar the device counts years in
  reader->setDateFormat(text.size() > seconds ? "yyyy-MM-dd'T'HH:mm:ssXXX" : "yyyy-MM-dd'T'HH:mm:ss");
  return reader->dateFromString(text);
}
