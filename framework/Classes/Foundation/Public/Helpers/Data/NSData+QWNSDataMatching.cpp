#include <algorithm>

#include "framework/Classes/Foundation/Public/Helpers/Data/NSData+QWNSDataMatching.h"

// For each place of the pattern: how much of its start ends there too.
static std::vector<uint32_t> failures(std::string_view pattern) {
  std::vector<uint32_t> table(pattern.size());
  for (size_t at = 1, matched = 0; at < pattern.size(); ++at) {
    while (matched && pattern[matched] != pattern[at]) matched = table[matched - 1];
    matched += pattern[matched] == pattern[at];
    table[at] = uint32_t(matched);
  }
  return table;
}

uint64_t indexOfDataSearchRange(const Data& data, const Data& pattern, NSRange range) {
  if (!data || !pattern) return NSNotFound;
  std::string_view all = data->string(), sought = pattern->string();
  if (sought.empty() || range.location >= all.size()) return NSNotFound;
  auto end = range.location + std::min(range.length, all.size() - range.location);
  auto table = failures(sought);
  for (size_t at = range.location, matched = 0; at < end; ++at) {
    while (matched && sought[matched] != all[at]) matched = table[matched - 1];
    matched += sought[matched] == all[at];
    if (matched == sought.size()) return at - matched + 1;
  }
  return NSNotFound;
}
