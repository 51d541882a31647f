// A folder of a test's own, gone with it.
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
  // Writes a file, with the folders that it stands in.
  String write(const String& name, const std::string& text) const {
    auto file = at(name);
    NSFileManager::defaultManager()->createDirectoryAtPathWithIntermediateDirectories(
        file->stringByDeletingLastPathComponent());
    make<NSData>(text)->writeToFileAtomically(file);
    return file;
  }
  String path;
};

// The application's home for as long as a test runs: what it stores doesn't reach anybody else.
class Home : public Folder {
 public:
  Home() { setHomeDirectory(path); }
  ~Home() {
    setHomeDirectory(nullptr);
    NSUserDefaults::standardUserDefaults();  // those of this home are written when others take their place
  }
};

// No file can be opened for as long as it lives, on any thread.
class NoFreeHandles {
 public:
  NoFreeHandles() {
    getrlimit(RLIMIT_NOFILE, &former_);
    rlimit none{0, former_.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
  }
  ~NoFreeHandles() { setrlimit(RLIMIT_NOFILE, &former_); }

 private:
  rlimit former_;
};
