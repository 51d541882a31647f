// Writes data to a file, either from its start or after its existing contents.
#pragma once
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Files/OpenFile.h"

class NSOutputStream : public NSObject {
  OBJECT(NSOutputStream, NSObject)
  static Ref<NSOutputStream> outputStreamToFileAtPathAppend(const String& path, bool append);

  // These return false on failure. `streamError` then has the reason.
  bool open();
  bool writeData(const Data& data);
  void close() { file_ = OpenFile(); }
  const Ref<NSError>& streamError() const { return error_; }

 private:
  String path_;
  bool append_ = false;
  OpenFile file_;
  Ref<NSError> error_;
};
