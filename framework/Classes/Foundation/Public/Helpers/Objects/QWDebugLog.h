// The framework's log line for what goes wrong softly: "<object file:(line)> message".
#pragma once
#include "platform/Runtime/Values/Format.h"

String cleanString(const String& text);  // line breaks and quotation marks that were written with a backslash

// A pattern, and the place in the code where it stands.
struct QWLogPattern {
  QWLogPattern(const char* text, std::source_location place = std::source_location::current())
      : text(text), place(place) {}
  Key text;
  std::source_location place;
};
void writeDebugLog(const Object& object, const QWLogPattern& pattern, std::span<const FormatArgument> arguments);

template <class... A>
void QWDebugLog(const Object& object, QWLogPattern pattern, const A&... arguments) {
  const FormatArgument all[] = {arguments..., nullptr};
  writeDebugLog(object, pattern, std::span(all, sizeof...(A)));
}
