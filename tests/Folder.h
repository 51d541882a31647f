// A temporary folder, which is deleted with the object.
#pragma once
#include <sys/resource.h>

#include <cstdlib>
#include <filesystem>

#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/Files/NSUserDefaults.h"

class Folder {
 public:
  Folder() {
    auto pattern = NSTemporaryDirectory()->stringByAppendingPathComponent("test-XXXXXX")->utf8();
    path = std::string(mkdtemp(pattern.data()));
  }
  ~Folder() { std::filesystem::remove_all(path->utf8()); }
  Folder(const Folder&) = delete;

  String at(const String& name) const { return path->stringByAppendingPathComponent(name); }
  // Writes a file and creates the folders on its path.
  String write(const String& name, const std::string& text) const {
    auto file = at(name);
    NSFileManager::defaultManager()->createDirectoryAtPathWithIntermediateDirectories(
        file->stringByDeletingLastPathComponent());
    make<NSData>(text)->writeToFileAtomically(file);
    return file;
  }
  String path;
};

// Gives the application a temporary home folder, so what a test stores doesn't affect other tests.
class Home : public Folder {
 public:
  Home() { setHomeDirectory(path); }
  ~Home() {
    setHomeDirectory(nullptr);
    NSUserDefaults::standardUserDefaults();  // switches to the previous home's defaults, which saves this home's
  }
};

// Prevents the process from opening files, on any thread, while the object exists.
class NoFreeHandles {
 public:
  NoFreeHandles() {
    getrlimit(RLIMIT_NOFILE, &previous_);
    rlimit none{0, previous_.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
  }
  ~NoFreeHandles() { setrlimit(RLIMIT_NOFILE, &previous_); }

 private:
  rlimit previous_;
};
