#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAheadStreamReader.h"

#include <algorithm>
#include <cstring>
#include <ctime>

#include "platform/Foundation/Files/NewFile.h"
#include "platform/Runtime/Values/Format.h"

static constexpr size_t maxWordLength = 1023;

uint64_t computeHash(std::string_view bytes) {
  uint64_t hash = 2166136261;
  for (char byte : bytes) hash = (hash ^ uint64_t(int64_t(static_cast<signed char>(byte)))) * 16777619;
  return hash;
}

// Returns the number at a position, or 0 if the file ends before its last byte.
template <class T>
static T numberAt(std::string_view file, uint64_t offset) {
  T number = 0;
  if (offset <= file.size() && file.size() - offset >= sizeof number)
    std::memcpy(&number, &file[offset], sizeof number);
  return number;
}

namespace {

// Logs the processor time between its construction and its destruction.
class TimeProfiler {
 public:
  explicit TimeProfiler(const char* label) : label_(label) {}
  ~TimeProfiler() { NSLog("%s Duration = %g seconds", label_, double(clock() - start_) / CLOCKS_PER_SEC); }

 private:
  clock_t start_ = clock();
  const char* label_;
};

}  // namespace

// The folder is locked while the three files are opened, so that a new index can't replace some of them meanwhile.
QWTypeAheadStreamReader::QWTypeAheadStreamReader(const String& wordsPath, const String& fatPath,
                                                 const String& indexesPath)
    : QWTypeAheadStreamReader(wordsPath, fatPath, indexesPath, FolderLock(wordsPath ? wordsPath->utf8() : "")) {}
QWTypeAheadStreamReader::QWTypeAheadStreamReader(const String& wordsPath, const String& fatPath,
                                                 const String& indexesPath, const FolderLock&)
    : words_(wordsPath), indexes_(indexesPath) {
  loadFat(fatPath);  // the table of prefixes
}

void QWTypeAheadStreamReader::loadFat(const String& path) {
  constexpr size_t header = sizeof(uint32_t), entry = sizeof(uint64_t) + sizeof(uint32_t);
  MappedFile file(path);
  auto fat = file.bytes();
  if (fat.size() < header) return;
  TimeProfiler profiler("loadFat");
  fat_.reserve(std::min<size_t>(numberAt<uint32_t>(fat, 0), (fat.size() - header) / entry));
  for (size_t at = header; at + entry <= fat.size(); at += entry)
    fat_[numberAt<uint64_t>(fat, at)] = numberAt<uint32_t>(fat, at + sizeof(uint64_t));
}

std::string_view QWTypeAheadStreamReader::wordPositionsForPrefix(std::string_view text) const {
  for (; !text.empty(); text.remove_suffix(1)) {
    auto found = fat_.find(computeHash(text));
    if (found == fat_.end()) continue;
    auto indexes = indexes_.bytes();
    auto start = std::min(found->second + sizeof(uint32_t), indexes.size());
    return indexes.substr(start, numberAt<uint32_t>(indexes, found->second) * sizeof(uint32_t));
  }
  return {};
}
uint32_t QWTypeAheadStreamReader::getWordCountForText(std::string_view text) const {
  return uint32_t(wordPositionsForPrefix(text).size() / sizeof(uint32_t));
}

std::vector<std::string_view> QWTypeAheadStreamReader::getWordsForText(std::string_view text, NSRange range) const {
  auto block = wordPositionsForPrefix(text);
  uint64_t count = block.size() / sizeof(uint32_t);
  auto first = std::min(range.location, count), end = first + std::min(range.length, count - first);
  std::vector<std::string_view> words;
  for (auto i = first; i < end; ++i)
    words.push_back(getWorkAtSeekIndex(numberAt<uint32_t>(block, i * sizeof(uint32_t))));
  return words;
}
std::string_view QWTypeAheadStreamReader::getWorkAtSeekIndex(uint32_t offset) const {
  auto words = words_.bytes();
  auto start = std::min(offset + sizeof(uint32_t), words.size());
  auto word = words.substr(start, std::min<size_t>(numberAt<uint32_t>(words, offset), maxWordLength));
  return word.substr(0, word.find('\0'));
}
