#include <algorithm>

#include "framework/Classes/Foundation/Public/Helpers/Data/NSData+QWNSDataMatching.h"

// Returns, for each position of the pattern, how many characters up to there are also the start of the pattern. This is
// the table of the Knuth-Morris-Pratt algorithm.
static std::vector<uint32_t> prefixLengths(std::string_view pattern) {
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
  std::string_view all = data->string(), wanted = pattern->string();
  if (wanted.empty() || range.location >= all.size()) return NSNotFound;
  auto end = range.location + std::min(range.length, all.size() - range.location);
  auto table = prefixLengths(wanted);
  for (size_t at = range.location, matched = 0; at < end; ++at) {
    while (matched && wanted[matched] != all[at]) matched = table[matched - 1];
    matched += wanted[matched] == all[at];
    if (matched == wanted.size()) return at - matched + 1;
  }
  return NSNotFound;
}
