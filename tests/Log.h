// Collects the log lines that are written while the object exists.
#pragma once
#include <string>
#include <vector>

#include "platform/Runtime/Log.h"

class Log {
 public:
  Log() {
    logSink = [this](auto& line) { lines.push_back(line); };
  }
  ~Log() { logSink = nullptr; }
  bool has(std::string_view part) const {
    for (auto& line : lines)
      if (line.find(part) != line.npos) return true;
    return false;
  }

  std::vector<std::string> lines;
};
