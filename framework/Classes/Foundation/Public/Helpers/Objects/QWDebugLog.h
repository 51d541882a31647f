// Logs an error that the program can tolerate, with the object's address and the position in the code:
// "<0x5581e0 QWItem.cpp:(42)> message".
#pragma once
#include "platform/Runtime/Values/Format.h"

String cleanString(const String& text);  // replaces escaped line breaks and quotation marks by real ones

// A format string, and the position in the code where it was written.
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
