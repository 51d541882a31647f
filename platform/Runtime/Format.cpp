/*
 * Expands a printf-like pattern into a string. The scan splits each specifier into flags and a
 * letter and picks an argument, which then writes itself according to the type it holds. Numbers
 * and pointers go through snprintf, while texts are padded and cut by hand.
 */
#include "platform/Runtime/Format.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "platform/Runtime/NSString.h"

template <class T>
static void print(std::string& out, std::string_view flags, std::string_view letters, T value) {
  char pattern[48], text[512];
  // The views aren't null-terminated, so their lengths are passed along. At most 24 flag
  // characters keep the pattern well within its 48 bytes.
  snprintf(pattern, sizeof pattern, "%%%.*s%.*s", int(std::min<size_t>(flags.size(), 24)), flags.data(),
           int(letters.size()), letters.data());
  int length = snprintf(text, sizeof text, pattern, value);
  // snprintf returns the length of the untruncated text, or a negative number on failure, so the
  // length is limited to what the buffer holds.
  out.append(text, std::min(size_t(std::max(length, 0)), sizeof text - 1));
}

// Precision cuts the text before the width pads it: flags "-8.3" turn "abcdef" into "abc" and five
// spaces.
static void printText(std::string& out, std::string_view flags, std::string_view text) {
  constexpr int64_t widest = 511;  // as for numbers
  auto digits = std::min(flags.find_first_not_of("-+ #0"), flags.size());
  bool left = flags.substr(0, digits).find('-') != flags.npos;
  if (auto dot = flags.find('.'); dot != flags.npos)
    text = text.substr(0, size_t(std::max<int64_t>(leadingInteger(flags.substr(dot + 1)), 0)));
  auto width = size_t(std::clamp<int64_t>(leadingInteger(flags.substr(digits)), 0, widest));
  size_t space = width > text.size() ? width - text.size() : 0;
  if (!left) out.append(space, ' ');
  out += text;
  if (left) out.append(space, ' ');
}

void FormatArgument::write(std::string& out, std::string_view flags, char letter) const {
  if (auto object = std::get_if<Object>(&value_)) {
    if (letter == 'p') return print(out, "", "p", static_cast<const void*>(object->root()));
    auto description = *object ? (*object)->description() : String();
    return printText(out, flags, description ? description->utf8() : "(null)");
  }
  if (auto text = std::get_if<std::string_view>(&value_)) return printText(out, flags, *text);
  if (auto pointer = std::get_if<const void*>(&value_)) return print(out, "", "p", *pointer);

  auto whole = std::get_if<int64_t>(&value_);
  auto real = std::get_if<double>(&value_);
  if (strchr("fFgGeE", letter)) return print(out, flags, {&letter, 1}, real ? *real : double(*whole));
  if (letter == 'c' || letter == 'C') {
    char16_t unit = char16_t(whole ? *whole : 0);
    return void(out += make<NSString>(std::u16string_view(&unit, 1))->utf8());
  }
  if (real) return print(out, flags, "g", *real);
  // The value is always passed as a long long, so the length is too: 42 with "%5ld" is printed
  // with "%5lld".
  const char letters[] = {'l', 'l', strchr("uxXo", letter) ? letter : 'd'};
  print(out, flags, {letters, 3}, static_cast<long long>(*whole));
}

std::string formatted(std::string_view pattern, std::span<const FormatArgument> arguments) {
  std::string out;
  size_t next = 0;
  for (size_t i = 0; i < pattern.size(); ++i) {
    if (pattern[i] != '%') {
      out += pattern[i];
      continue;
    }
    size_t from = ++i;
    while (i < pattern.size() && strchr("0123456789.-+ #$", pattern[i])) ++i;
    auto flags = pattern.substr(from, i - from);
    while (i < pattern.size() && strchr("lhqzjt", pattern[i])) ++i;
    // A pattern that ends inside a specifier writes nothing for it.
    if (i >= pattern.size()) break;
    if (pattern[i] == '%') {
      out += '%';
      continue;
    }
    size_t at = next;
    if (auto dollar = flags.find('$'); dollar != flags.npos) {
      // Positions count from 1, and "%2$@" reads arguments[1] without advancing `next`. Position 0
      // wraps to a huge index, which ends as "(null)" below.
      at = size_t(atoi(flags.data())) - 1;
      flags.remove_prefix(dollar + 1);
    } else {
      ++next;
    }
    if (at < arguments.size())
      arguments[at].write(out, flags, pattern[i]);
    else
      out += "(null)";
  }
  return out;
}
