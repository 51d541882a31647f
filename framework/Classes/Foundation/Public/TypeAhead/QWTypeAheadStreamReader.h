// Reads an index that QWTypeAheadGenerator has written: which words start with a text.
//
// All numbers are little-endian and packed. "words" holds the entries, each after its length (32 bits). "indexes" holds
// a block for each stored prefix: a count and as many places in "words" (32 bits each). "fat" leads to the blocks: a
// count, then the hash of each prefix (64 bits) with the place of its block (32 bits).
#pragma once
#include <unordered_map>

#include "platform/Foundation/Files/MappedFile.h"
#include "platform/Runtime/Values/NSRange.h"

uint64_t computeHash(std::string_view bytes);  // part of the format, as is the sign that bytes from 128 up have in it

class QWTypeAheadStreamReader {
 public:
  QWTypeAheadStreamReader(const String& wordsPath, const String& fatPath, const String& indexesPath);

  // Texts are in the form that formatStringForIndexation gives. The longest stored prefix of the text answers, so that
  // some of its words may go on differently.
  uint32_t getWordCountForText(std::string_view text) const;
  std::vector<std::string_view> getWordsForText(std::string_view text, NSRange range) const;

 private:
  QWTypeAheadStreamReader(const String& wordsPath, const String& fatPath, const String& indexesPath,
                          const class FolderLock& folder);
  void loadFat(const String& path);
  std::string_view blockForText(std::string_view text) const;  // its places in "words"
  std::string_view getWorkAtSeekIndex(uint32_t place) const;

  MappedFile words_, indexes_;
  std::unordered_map<uint64_t, uint32_t> fat_;
};
