// An open file that can be written at any offset.
#pragma once
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Files/OpenFile.h"

class NSFileHandle : public NSObject {
  OBJECT(NSFileHandle, NSObject)
  // Returns null and an error if there is no file at the path, or if it can't be written.
  static Ref<NSFileHandle> fileHandleForWritingAtPath(const String& path, Ref<NSError>* error = nullptr);

  uint64_t offsetInFile() const;
  void seekToFileOffset(uint64_t offset);
  uint64_t seekToEndOfFile();
  bool truncateFileAtOffset(uint64_t offset, Ref<NSError>* error = nullptr);  // the next write starts at `offset`
  bool writeData(const Data& data, Ref<NSError>* error = nullptr);

 private:
  String path_;
  OpenFile file_;
};
