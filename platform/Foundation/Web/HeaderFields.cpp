/*
 * Stores header fields as a list of pairs in the order in which they were first set. Lookups
 * compare names without regard to case, and `set` and `add` both go through `find`, so a name that
 * differs only in case changes the existing field.
 */
#include "platform/Foundation/Web/HeaderFields.h"

std::string_view trimmed(std::string_view text) {
  constexpr auto space = " \t\r\n";
  auto from = text.find_first_not_of(space), to = text.find_last_not_of(space);
  // Text that consists only of space gives an empty view. Otherwise the result is a view into the
  // argument, which must outlive it.
  return from == text.npos ? "" : text.substr(from, to - from + 1);
}

// Removes line breaks, so that no value can add a header field of its own.
static std::string withoutLineBreaks(std::string_view text) {
  std::string result(text);
  std::erase_if(result, [](char c) { return c == '\r' || c == '\n' || c == 0; });
  return result;
}

// The pointer refers into the list and is only valid until the fields are changed.
const std::string* HeaderFields::find(std::string_view name) const {
  for (auto& [fieldName, value] : fields_)
    if (equalIgnoringCase(fieldName, name)) return &value;
  return nullptr;
}
String HeaderFields::value(std::string_view name) const {
  auto field = find(name);
  return field ? String(*field) : nullptr;
}
void HeaderFields::set(std::string_view name, std::string_view value) {
  // Replaces the value only; the name keeps the spelling with which it was first set.
  if (auto existing = const_cast<std::string*>(find(name)))
    *existing = withoutLineBreaks(value);
  else
    fields_.emplace_back(withoutLineBreaks(name), withoutLineBreaks(value));
}
void HeaderFields::add(std::string_view name, std::string_view value) {
  // The combined value is built as a new string before `set` overwrites the old one: "a" and then
  // "b" gives "a,b".
  auto existing = find(name);
  set(name, existing ? *existing + "," + std::string(value) : std::string(value));
}
void HeaderFields::remove(std::string_view name) {
  std::erase_if(fields_, [&](auto& each) { return equalIgnoringCase(each.first, name); });
}
Dictionary HeaderFields::dictionary() const {
  auto result = make<NSMutableDictionary>();
  for (auto& [name, value] : fields_) result->setObjectForKey(String(value), String(name));
  return result;
}
