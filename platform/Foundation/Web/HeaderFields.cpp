#include "platform/Foundation/Web/HeaderFields.h"

std::string_view trimmed(std::string_view text) {
  constexpr auto space = " \t\r\n";
  auto from = text.find_first_not_of(space), to = text.find_last_not_of(space);
  return from == text.npos ? "" : text.substr(from, to - from + 1);
}

// A line break would begin another field, whoever wrote the text.
static std::string oneLine(std::string_view text) {
  std::string result(text);
  std::erase_if(result, [](char c) { return c == '\r' || c == '\n' || c == 0; });
  return result;
}

const std::string* HeaderFields::find(std::string_view name) const {
  for (auto& [each, value] : fields_)
    if (equalButForCapitals(each, name)) return &value;
  return nullptr;
}
String HeaderFields::value(std::string_view name) const {
  auto found = find(name);
  return found ? String(*found) : nullptr;
}
void HeaderFields::set(std::string_view name, std::string_view value) {
  if (auto found = const_cast<std::string*>(find(name)))
    *found = oneLine(value);
  else
    fields_.emplace_back(oneLine(name), oneLine(value));
}
void HeaderFields::add(std::string_view name, std::string_view value) {
  auto found = find(name);
  set(name, found ? *found + "," + std::string(value) : std::string(value));
}
void HeaderFields::remove(std::string_view name) {
  std::erase_if(fields_, [&](auto& each) { return equalButForCapitals(each.first, name); });
}
Dictionary HeaderFields::dictionary() const {
  auto result = make<NSMutableDictionary>();
  for (auto& [name, value] : fields_) result->setObjectForKey(String(value), String(name));
  return result;
}
