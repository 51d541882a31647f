// The desktop's clipboard. All line breaks in its text are single line feeds.
#pragma once
#include "platform/Runtime/Runtime.h"

class UIPasteboard : public NSObject {
  OBJECT(UIPasteboard, NSObject)
  static Ref<UIPasteboard> generalPasteboard();
  ACCESSORS(String, string, setString, Copy)
  String line() const;  // the text for a single-line field, without line breaks, tabs and invisible characters
};
