// Log lines, and reports of broken rules.
#pragma once
#include <functional>
#include <source_location>
#include <string>

class NSObject;

void logLine(const std::string& line);
extern std::function<void(const std::string&)> logSink;  // takes the lines while it is set

// Reports a broken rule of the program with its place. It never ends the program: the caller goes on as its operation
// says.
void assertionFailure(const std::string& description, std::source_location place = std::source_location::current());
