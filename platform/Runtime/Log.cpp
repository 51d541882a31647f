#include "platform/Runtime/Log.h"

#include <cstdio>
#include <mutex>

std::function<void(const std::string&)>
    logSink;  // still empty before main(), when the declarations of classes may already log errors

void logLine(const std::string& line) {
  static auto& lock = *new std::recursive_mutex;
  std::lock_guard guard(lock);
  if (logSink)
    logSink(line);
  else
    fprintf(stderr, "%s\n", line.c_str());
}

void assertionFailure(const std::string& description, std::source_location place) {
  std::string file = place.file_name();
  logLine("*** Assertion failure in " + std::string(place.function_name()) + ", " + file.substr(file.rfind('/') + 1) +
          ":" + std::to_string(place.line()) + ": " + description);
}
