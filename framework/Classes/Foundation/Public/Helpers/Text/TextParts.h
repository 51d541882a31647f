// Splits strings and reads numbers from them, without copying the parts.
#pragma once
#include <algorithm>
#include <array>
#include <span>
#include <string_view>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/Runtime/Values/NSValue.h"

inline std::string_view trimmed(std::string_view text) {  // removes spaces and tabs at both ends
  auto from = text.find_first_not_of(" \t");
  return from == text.npos ? std::string_view() : text.substr(from, text.find_last_not_of(" \t") - from + 1);
}

// Calls `visit` for each part between separators, including empty ones.
inline void forEachPart(std::string_view text, char separator, FunctionRef<void(std::string_view)> visit) {
  for (size_t from = 0, to; from != text.npos; from = to == text.npos ? to : to + 1) {
    to = text.find(separator, from);
    visit(text.substr(from, to - from));
  }
}

// Returns whether one name could be a misspelling of the other: one letter is missing or different, or two adjacent
// letters are exchanged. Names of less than three letters are never considered similar.
inline bool isLikelyMisspelling(std::string_view a, std::string_view b) {
  if (std::min(a.size(), b.size()) < 3 || std::max(a.size(), b.size()) > std::min(a.size(), b.size()) + 1) return false;
  while (!a.empty() && !b.empty() && a.front() == b.front()) a.remove_prefix(1), b.remove_prefix(1);
  while (!a.empty() && !b.empty() && a.back() == b.back()) a.remove_suffix(1), b.remove_suffix(1);
  return std::max(a.size(), b.size()) <= 1 || (a.size() == 2 && b.size() == 2 && a[0] == b[1] && a[1] == b[0]);
}

// Writes a number of a color or a geometric structure. Numbers that were read from a string usually have single
// precision, so 0.3 is written as "0.3" again.
inline std::string numberText(double number) {
  bool isSingle = float(number) == number;
  return as<NSNumber>(isSingle ? box(float(number)) : box(number))->stringValue()->utf8();
}
inline std::string numbersText(std::span<const double> numbers) {
  std::string text;
  for (auto number : numbers) text += (text.empty() ? "" : " ") + numberText(number);
  return text;
}
// Reads a number in single precision, unless digits would be lost.
inline double numberIn(std::string_view text) {
  double exact = leadingDecimal(text), single = float(exact);
  return single == exact || leadingDecimal(numberText(single)) == exact ? single : exact;
}

// Reads numbers that are separated by one space. If there aren't exactly `count`, an assertion fails. Missing numbers
// are 0.
template <size_t count>
std::array<double, count> numbersIn(std::string_view text, const char* complaint) {
  std::array<double, count> numbers{};
  size_t parts = 0;
  forEachPart(text, ' ', [&](std::string_view part) {
    if (parts < count) numbers[parts] = numberIn(part);
    ++parts;
  });
  if (parts != count) assertionFailure(complaint);
  return numbers;
}
