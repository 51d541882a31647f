// What was copied last, here or in another program. Its lines end with \n, wherever it comes from.
#pragma once
#include "platform/Runtime/Runtime.h"

class UIPasteboard : public NSObject {
  OBJECT(UIPasteboard, NSObject)
  static Ref<UIPasteboard> generalPasteboard();
  ACCESSORS(String, string, setString, Copy)
};
