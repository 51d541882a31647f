// An open file that is written piece by piece.
#pragma once
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Files/OpenFile.h"

class NSFileHandle : public NSObject {
  OBJECT(NSFileHandle, NSObject)
  // Empty, with an error, where no file stands that can be written.
  static Ref<NSFileHandle> fileHandleForWritingAtPath(const String& path, Ref<NSError>* error = nullptr);

  uint64_t offsetInFile() const;
  void seekToFileOffset(uint64_t offset);
  uint64_t seekToEndOfFile();
  bool truncateFileAtOffset(uint64_t offset, Ref<NSError>* error = nullptr);  // and goes on there
  bool writeData(const Data& data, Ref<NSError>* error = nullptr);

 private:
  String path_;
  OpenFile file_;
};
