// Writes log lines and reports failed assertions.
#pragma once
#include <functional>
#include <source_location>
#include <string>

class NSObject;

void logLine(const std::string& line);
extern std::function<void(const std::string&)> logSink;  // if set, receives the lines instead of stderr

// Logs a programming error and the line of the source that has detected it. The program continues.
void assertionFailure(const std::string& description, std::source_location location = std::source_location::current());
