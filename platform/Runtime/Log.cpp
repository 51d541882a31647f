#include "platform/Runtime/Log.h"

#include <cstdio>
#include <mutex>

// Still empty before main(), when the declarations of classes may already log errors.
std::function<void(const std::string&)> logSink;

void logLine(const std::string& line) {
  static auto& lock = *new std::recursive_mutex;
  std::lock_guard guard(lock);
  if (logSink)
    logSink(line);
  else
    fprintf(stderr, "%s\n", line.c_str());
}

void assertionFailure(const std::string& description, std::source_location location) {
  std::string file = location.file_name();
  logLine("*** Assertion failure in " + std::string(location.function_name()) + ", " +
          file.substr(file.rfind('/') + 1) + ":" + std::to_string(location.line()) + ": " + description);
}
