#include "platform/Runtime/Values/Format.h"

#include <algorithm>
#include <climits>
#include <cstdio>
#include <cstring>

#include "platform/Runtime/Values/NSString.h"

namespace {

// The part of a placeholder between the % and the letter, such as "-8.3". The width is limited, because the pattern may
// come from outside.
struct Flags {
  explicit Flags(std::string_view text) : signs(text.substr(0, text.find_first_not_of("-+ #0"))) {
    width = int(std::clamp<int64_t>(leadingInteger(text.substr(signs.size())), 0, maxWidth));
    if (auto dot = text.find('.'); dot != text.npos)
      precision = int(std::clamp<int64_t>(leadingInteger(text.substr(dot + 1)), 0, INT_MAX));
  }
  static constexpr int maxWidth = 511;
  std::string_view signs;
  int width, precision = -1;  // -1 if the placeholder has none
};

}  // namespace

template <class T>
static void print(std::string& out, const Flags& flags, std::string_view letters, T value) {
  std::string pattern = "%" + std::string(flags.signs) + "*.*" + std::string(letters);
  char text[Flags::maxWidth + 1];
  int length =
      snprintf(text, sizeof text, pattern.c_str(), flags.width, std::min(flags.precision, Flags::maxWidth), value);
  out.append(text, size_t(std::clamp(length, 0, Flags::maxWidth)));
}

static void printText(std::string& out, const Flags& flags, std::string_view text) {
  if (flags.precision >= 0) text = text.substr(0, size_t(flags.precision));
  bool alignsLeft = flags.signs.find('-') != flags.signs.npos;
  size_t padding = size_t(flags.width) - std::min(text.size(), size_t(flags.width));
  if (!alignsLeft) out.append(padding, ' ');
  out += text;
  if (alignsLeft) out.append(padding, ' ');
}

void FormatArgument::write(std::string& out, std::string_view flagText, char letter) const {
  Flags flags(flagText);
  if (kind_ == ObjectArgument && letter != 'p') {
    auto description = object_ ? object_->description() : String();
    return printText(out, flags, description ? description->utf8() : "(null)");
  }
  if (kind_ == Text) return printText(out, flags, text_);
  if (kind_ == ObjectArgument) return print(out, Flags(""), "p", static_cast<const void*>(object_));
  if (kind_ == Pointer) return print(out, Flags(""), "p", pointer_);

  if (strchr("fFgGeE", letter)) return print(out, flags, {&letter, 1}, kind_ == Real ? real_ : double(whole_));
  if (letter == 'c' || letter == 'C') {
    char16_t unit = char16_t(kind_ == Whole ? whole_ : 0);
    return void(out += make<NSString>(std::u16string_view(&unit, 1))->utf8());
  }
  if (kind_ == Real) return print(out, flags, "g", real_);
  const char letters[] = {'l', 'l', strchr("uxXo", letter) ? letter : 'd'};
  print(out, flags, {letters, 3}, static_cast<long long>(whole_));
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
    if (i >= pattern.size()) break;
    if (pattern[i] == '%') {
      out += '%';
      continue;
    }
    size_t at = next;
    if (auto dollar = flags.find('$'); dollar != flags.npos) {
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
