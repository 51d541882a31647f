// What was copied last, here or in another program. Its lines end with \n, wherever it comes from.
#pragma once
#include "platform/Runtime/Runtime.h"

class UIPasteboard : public NSObject {
  OBJECT(UIPasteboard, NSObject)
  static Ref<UIPasteboard> generalPasteboard();
  ACCESSORS(String, string, setString, Copy)
  String line() const;  // the same for a field of one line, without what nobody types there
};
