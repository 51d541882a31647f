// Files and folders by their paths.
#pragma once
#include "platform/Foundation/NSError.h"

class NSFileManager : public NSObject {
  OBJECT(NSFileManager, NSObject)
  static Ref<NSFileManager> defaultManager();

  bool fileExistsAtPath(const String& path) const;  // a folder is one too
  bool isDirectoryAtPath(const String& path) const;
  uint64_t fileSizeAtPath(const String& path) const;                                         // 0 where there is no file
  Array contentsOfDirectoryAtPath(const String& path, Ref<NSError>* error = nullptr) const;  // names, in their order

  // False and an error when it fails. Nothing that exists is replaced.
  bool createFileAtPath(const String& path, Ref<NSError>* error = nullptr) const;  // an empty one
  bool createDirectoryAtPathWithIntermediateDirectories(const String& path, Ref<NSError>* error = nullptr) const;
  bool copyItemAtPathToPath(const String& from, const String& to, Ref<NSError>* error = nullptr) const;
  bool moveItemAtPathToPath(const String& from, const String& to, Ref<NSError>* error = nullptr) const;
  bool removeItemAtPath(const String& path, Ref<NSError>* error = nullptr) const;  // with all that a folder holds
};

// Where this application keeps its files. Tests set a folder of their own.
String NSHomeDirectory();
void setHomeDirectory(const String& path);
// An application that runs twice at once is two devices: each process has a home of its own until it ends. The first
// one's is the usual one, the others stand beside it, and are found again by those who come later.
void reserveHomeDirectory();
// A folder in there, made when it is missing. What stands in the caches can be had again.
enum NSSearchPathDirectory { NSLibraryDirectory = 5, NSDocumentDirectory = 9, NSCachesDirectory = 13 };
String NSSearchPathForDirectory(NSSearchPathDirectory directory);
String NSTemporaryDirectory();
