// Finds, creates, copies, moves and removes files and folders.
#pragma once
#include "platform/Foundation/NSError.h"

class NSFileManager : public NSObject {
  OBJECT(NSFileManager, NSObject)
  static Ref<NSFileManager> defaultManager();

  bool fileExistsAtPath(const String& path) const;  // also true for folders
  bool isDirectoryAtPath(const String& path) const;
  uint64_t fileSizeAtPath(const String& path) const;  // 0 if there is no such file
  Array contentsOfDirectoryAtPath(const String& path, Ref<NSError>* error = nullptr) const;  // names, sorted

  // These return false and an error on failure. Existing files are never replaced.
  bool createFileAtPath(const String& path, Ref<NSError>* error = nullptr) const;  // creates an empty file
  bool createDirectoryAtPathWithIntermediateDirectories(const String& path, Ref<NSError>* error = nullptr) const;
  bool copyItemAtPathToPath(const String& from, const String& to, Ref<NSError>* error = nullptr) const;
  bool moveItemAtPathToPath(const String& from, const String& to, Ref<NSError>* error = nullptr) const;
  bool removeItemAtPath(const String& path, Ref<NSError>* error = nullptr) const;  // also removes a folder's contents
};

// Returns the folder for this application's files. Tests set another one.
String NSHomeDirectory();
void setHomeDirectory(const String& path);
// Reserves a home directory for this process until it ends. If the application runs several times at once, the first
// process gets the usual directory, and the next ones get the same path with "-2", "-3" and so on. So each of them
// behaves like a separate device.
void reserveHomeDirectory();
// Returns a folder in the home directory, and creates it if necessary. The caches are for files that can be fetched
// again.
enum NSSearchPathDirectory { NSLibraryDirectory = 5, NSDocumentDirectory = 9, NSCachesDirectory = 13 };
String NSSearchPathForDirectory(NSSearchPathDirectory directory);
String NSTemporaryDirectory();
