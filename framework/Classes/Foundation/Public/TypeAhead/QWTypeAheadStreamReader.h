// Reads an index that was written by the functions in QWTypeAheadGenerator, and finds the words that start with a text.
//
// All numbers are little-endian, without padding. "words" contains the entries, each after its length (32 bits).
// "indexes" has a block for each stored prefix: the number of its words, and their positions in "words" (32 bits each).
// "fat" contains the number of prefixes, then the hash of each prefix (64 bits) and the position of its block (32
// bits).
#pragma once
#include <unordered_map>

#include "platform/Foundation/Files/MappedFile.h"
#include "platform/Runtime/Values/NSRange.h"

uint64_t computeHash(std::string_view bytes);  // part of the file format, including the sign of bytes from 128 up

class QWTypeAheadStreamReader {
 public:
  QWTypeAheadStreamReader(const String& wordsPath, const String& fatPath, const String& indexesPath);

  // `text` must have the form that formatStringForIndexation() returns. If it isn't stored as a prefix, its longest
  // stored prefix is used, so some of the words may not start with `text`.
  uint32_t getWordCountForText(std::string_view text) const;
  std::vector<std::string_view> getWordsForText(std::string_view text, NSRange range) const;

 private:
  QWTypeAheadStreamReader(const String& wordsPath, const String& fatPath, const String& indexesPath,
                          const class FolderLock& folder);
  void loadFat(const String& path);
  std::string_view wordPositionsForPrefix(std::string_view text) const;  // the positions of its words in "words"
  std::string_view getWorkAtSeekIndex(uint32_t offset) const;

  MappedFile words_, indexes_;
  std::unordered_map<uint64_t, uint32_t> fat_;
};
