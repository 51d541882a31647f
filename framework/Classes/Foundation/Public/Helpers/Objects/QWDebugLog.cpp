#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"

#include "platform/Runtime/Values/NSString.h"

String cleanString(const String& text) {
  return text->stringByReplacingOccurrencesOfStringWithString("\\n", "\n")
      ->stringByReplacingOccurrencesOfStringWithString("\\\"", "\"");
}

void writeDebugLog(const Object& object, const QWLogPattern& pattern, std::span<const FormatArgument> arguments) {
  Key file = pattern.place.file_name();
  NSLog("<%p %@:(%d)> %@", object, file.substr(file.rfind('/') + 1), pattern.place.line(),
        cleanString(formatted(pattern.text, arguments)));
}
