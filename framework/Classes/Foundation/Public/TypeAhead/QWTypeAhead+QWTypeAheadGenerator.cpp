#include <algorithm>
#include <cstring>
#include <map>

#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAhead+QWTypeAheadGenerator.h"
#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAheadStreamReader.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Files/NewFile.h"

static constexpr size_t maxLineLength = 1023;

namespace {

// A node in a tree of prefixes. `offsets` are the positions of the words that start with its prefix. If there is a
// `maximum`, only the first words are included.
struct TreeNodeStruct {
  TreeNodeStruct& findOrCreateNode(uint16_t character) { return children[character]; }

  std::vector<uint32_t> offsets;
  std::map<uint16_t, TreeNodeStruct> children;
};
using TreeStruct = TreeNodeStruct;  // the root, which has no offsets

void insertText(TreeStruct& tree, std::string_view text, uint32_t offset, uint32_t maximum) {
  auto node = &tree;
  for (char c : text) {
    node = &node->findOrCreateNode(uint16_t(c));
    if (!maximum || node->offsets.size() < maximum) node->offsets.push_back(offset);
  }
}

template <class T>
void append(std::string& file, T number) {
  file.append(reinterpret_cast<const char*>(&number), sizeof number);
}

using Fat = std::unordered_map<uint64_t, uint32_t>;

// If a prefix and its parent have a single word each, no block is written for the prefix and for longer ones: readers
// then use the parent's block. It has the same word, unless the maximum number of words per prefix is 1.
void saveNode(const TreeNodeStruct& node, const TreeNodeStruct* parent, const std::string& prefix, std::string& indexes,
              Fat& fat) {
  if (parent && node.offsets.size() <= 1 && parent->offsets.size() <= 1) return;
  fat[computeHash(prefix)] = uint32_t(indexes.size());
  append(indexes, uint32_t(node.offsets.size()));
  for (auto offset : node.offsets) append(indexes, offset);
  for (auto& [character, child] : node.children) saveNode(child, &node, prefix + char(character), indexes, fat);
}

struct Index {
  std::string words, indexes, fat;
};

void save(const TreeStruct& tree, Index& index) {
  Fat fat;
  for (auto& [character, node] : tree.children) saveNode(node, nullptr, {char(character)}, index.indexes, fat);
  append(index.fat, uint32_t(fat.size()));
  for (auto& [hash, block] : fat) {
    append(index.fat, hash);
    append(index.fat, block);
  }
}

bool write(const Index& index, const String& name, const String& folder) {
  auto path = [&](const char* type) { return folder->stringByAppendingPathComponent(format("%@.%s", name, type)); };
  errno = EFBIG;  // the files store positions in 32 bits
  if (index.words.size() > UINT32_MAX || index.indexes.size() > UINT32_MAX) return false;
  NewFile words(path("words")), indexes(path("indexes")), fat(path("fat"));
  return words.write(index.words) && indexes.write(index.indexes) && fat.write(index.fat) &&
         NewFile::moveAllIntoPlace({&words, &indexes, &fat});
}

}  // namespace

void generateTypeAheadWithContentOfFileWithPathWriteToPath(const String& path, const String& folder) {
  generateTypeAheadWithContentOfFileWithPathWriteToPathMaximumNumberOfObjectsPerIndex(path, folder, 0);
}
void generateTypeAheadWithContentOfFileWithPathWriteToPathMaximumNumberOfObjectsPerIndex(const String& path,
                                                                                         const String& folder,
                                                                                         uint32_t maximum) {
  Ref<NSError> error;
  auto source = NSData::dataWithContentsOfFile(path, &error);
  if (!source) return NSLog("A type-ahead index can't be created: %@", error->localizedDescription());
  auto name = path->lastPathComponent()->stringByDeletingPathExtension();
  TreeStruct tree;
  Index index;
  std::string_view rest = source->string();
  while (!rest.empty()) {
    auto line = rest.substr(0, rest.find('\n'));
    bool tooLong = line.size() > maxLineLength;
    if (tooLong) NSLog("%@ has a line of %lu bytes; the entries from there on are left out", path, line.size());
    rest = tooLong ? std::string_view() : rest.substr(std::min(line.size() + 1, rest.size()));
    line = line.substr(0, maxLineLength);

    auto offset = uint32_t(index.words.size());
    append(index.words, uint32_t(line.size()));
    index.words += line;
    auto text = make<NSString>(line);
    if (text->utf8() == line)  // otherwise it isn't valid text, so it can't be found
      insertText(tree, QWTypeAhead::formatStringForIndexation(text)->utf8(), offset, maximum);
  }
  save(tree, index);
  if (!folder || !write(index, name, folder))
    NSLog("The type-ahead index %@ can't be written: %s", name, strerror(errno));
}
void generateTypeAheadWithContentOfFileWriteToPath(const String& name, const String& folder) {
  generateTypeAheadWithContentOfFileWriteToPathMaximumNumberOfObjectsPerIndex(name, folder, 0);
}
void generateTypeAheadWithContentOfFileWriteToPathMaximumNumberOfObjectsPerIndex(const String& name,
                                                                                 const String& folder,
                                                                                 uint32_t maximum) {
  generateTypeAheadWithContentOfFileWithPathWriteToPathMaximumNumberOfObjectsPerIndex(
      NSBundle::mainBundle()->pathForResourceOfType(name, "txt"), folder, maximum);
}
