/*
 * Runs the type-ahead generator on small lists of words and reads its output back through indexes.
 * The fixture writes the source to a folder that serves as the main bundle, where an index finds
 * its three files by name: the words, the blocks of offsets into them, and a table that leads to
 * the blocks. Some tests compare the bytes, others damage or half replace the files, since a
 * reader must cope with what it finds there.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAhead+QWTypeAheadGenerator.h"
#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAheadStreamReaderManager.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

class TypeAhead : public testing::Test {
 protected:
  TypeAhead() { NSBundle::setMainBundle(NSBundle::bundleWithPath(folder.path)); }
  ~TypeAhead() override { NSBundle::setMainBundle(nullptr); }

  void generate(const std::string& source, uint32_t maximum = 0) {
    folder.write("films.txt", source);
    generateTypeAheadWithContentOfFileWriteToPathMaximumNumberOfObjectsPerIndex("films", folder.path, maximum);
  }
  std::string file(const char* type) {
    return NSData::dataWithContentsOfFile(folder.at(format("films.%s", type)))->string();
  }
  static std::string found(const Ref<QWTypeAhead>& index, const char* prefix, NSRange range = {0, 10}) {
    return index->stringsWithPrefixRange(prefix, range)->componentsJoinedByString("|")->utf8();
  }
  Folder folder;
  Log log;
};

constexpr char films[] = "Star Wars\nStargate\nStop";

TEST_F(TypeAhead, IndexContainsTheBlocksThatDistinguishWords) {
  generate(films);
  // Each word follows its length in four bytes, lowest first, so the words start at 0, 13 and 25
  // and take 33 bytes.
  std::string words("\x09\0\0\0Star Wars\x08\0\0\0Stargate\x04\0\0\0Stop", 33);
  EXPECT_EQ(file("words"), words);
  // A block is a four-byte count with four bytes per offset: s and st list 3 words (16 each), sta
  // and star 2 (12 each), and three prefixes that single out one word take 8 each, which makes 80.
  EXPECT_EQ(file("indexes").size(), 80u);
  EXPECT_EQ(file("indexes").substr(44, 12), std::string("\2\0\0\0\0\0\0\0\x0D\0\0\0", 12));  // the entry for "star"
  // Four bytes for the count and 12 for each of the seven blocks.
  EXPECT_EQ(file("fat").size(), 88u);
  generate(std::string(films) + "\n");
  EXPECT_EQ(file("words"), words);
  generate(films, 1);
  EXPECT_EQ(file("indexes"), std::string("\1\0\0\0\0\0\0\0", 8));
  generate("");
  EXPECT_EQ(file("words") + file("indexes") + file("fat"), std::string(4, 0));
}

TEST_F(TypeAhead, FindsTextsWithAPrefix) {
  generate("Star Wars\nStargate\nStop\nÉtoile, l'\n\xFF\n\n2046");
  auto index = make<QWTypeAhead>("films");
  EXPECT_EQ(found(index, "Star Wars"), "Star Wars");
  EXPECT_EQ(found(index, "s.T", {1, 1}), "Stargate");
  EXPECT_EQ(found(index, "st", {2, 5}), "Stop");
  // Adding this length to the location would overflow, yet the range must simply end with the last
  // match.
  EXPECT_EQ(found(index, "st", {2, UINT64_MAX}), "Stop");
  EXPECT_EQ(found(index, "st", {5, 1}), "");
  EXPECT_EQ(found(index, "stx"), "");
  // No block exists for stx, so the number is that of the longest known prefix, st, though none of
  // the three texts matches.
  EXPECT_EQ(index->numberOfStringsWithPrefix("stx"), 3u);
  EXPECT_EQ(found(index, "etoilé"), "Étoile, l'");
  EXPECT_EQ(found(index, "20"), "2046");
  EXPECT_EQ(found(index, ""), "");
  EXPECT_EQ(found(index, nullptr), "");
  EXPECT_EQ(index->numberOfStringsWithPrefix("?!"), 0u);
  EXPECT_EQ(index->stringsWithPrefix("st")->count(), 3u);
}

// If the generator is killed while it replaces the files, the names lead either to the old files or to the new ones.
TEST_F(TypeAhead, IsCompleteWheneverItsGeneratorWasKilled) {
  namespace files = std::filesystem;
  auto at = [&](const String& name) { return files::path(folder.at(name)->utf8()); };
  auto results = [] { return found(make<QWTypeAhead>("films"), "st"); };
  for (std::string activeSet : {"old", "new"}) {
    for (auto [set, word] : {std::pair("old", "Stop"), std::pair("new", "Start")}) {
      generate(word);
      for (auto type : {"words", "indexes", "fat"}) folder.write(format("left/%s/films.%s", set, type), file(type));
    }
    folder.write("left/new/first.fat", "");  // no index of this name existed before
    files::rename(at("left"), at(".exchange"));
    // One link selects the set for all names, so switching it replaces the files together.
    files::create_symlink(activeSet, at(".exchange/now"));
    for (std::string name : {"films.words", "films.indexes", "films.fat", "first.fat"}) {
      files::remove(at(name));
      files::create_symlink(".exchange/now/" + name, at(name));
    }
    EXPECT_EQ(results(), activeSet == "old" ? "Stop" : "Start");
    generate("Star");
    EXPECT_EQ(results(), "Star");
    EXPECT_FALSE(files::exists(at(".exchange")) || files::is_symlink(at("films.fat")));
    EXPECT_EQ(files::symlink_status(at("first.fat")).type(),
              activeSet == "old" ? files::file_type::not_found : files::file_type::regular);
  }
}

TEST_F(TypeAhead, TruncatesALongLineAndStops) {
  generate("one\n" + std::string(2000, 'x') + "\nthree");
  // The first word takes 4 + 3 bytes; 1023 of the 2000 characters are kept, and the last line is
  // not read any more.
  EXPECT_EQ(file("words").size(), 4u + 3 + 4 + 1023);
  EXPECT_TRUE(log.has("a line of 2000 bytes"));
}

TEST_F(TypeAhead, SharesOneReader) {
  generate(films);
  auto manager = QWTypeAheadStreamReaderManager::defaultManager();
  auto first = make<QWTypeAhead>("films"), second = make<QWTypeAhead>("films");
  EXPECT_EQ(log.lines.size(), 1u);
  EXPECT_TRUE(log.has("loadFat Duration = "));
  first = nullptr;
  EXPECT_EQ(found(second, "sto"), "Stop");
  second = nullptr;
  EXPECT_FALSE(manager->readerForName("films"));
}

TEST_F(TypeAhead, FindsTheIntactPartsOfADamagedIndex) {
  generate(films);
  auto fat = file("fat"), indexes = file("indexes");
  folder.write("films.fat", std::string(4, '\xFF') + fat.substr(4) + "half");  // invalid count, and incomplete entry
  // The ten bytes hold the count 3, the offset 0 and half of the second offset, so s still finds
  // its first word.
  folder.write("films.indexes", indexes.substr(0, 10));                        // half of the first block
  auto index = make<QWTypeAhead>("films");
  EXPECT_EQ(found(index, "s"), "Star Wars");
  EXPECT_EQ(found(index, "sto"), "");
  EXPECT_EQ(found(make<QWTypeAhead>("none"), "s"), "");
  EXPECT_EQ(found(make<QWTypeAhead>(nullptr), "s"), "");
  EXPECT_TRUE(log.has("The type-ahead index none has no file none.words"));
}

TEST(TypeAheadHash, IsPartOfTheFormat) {
  // The values are spelled out because files generated earlier would not be found with a different
  // hash.
  EXPECT_EQ(computeHash(""), 0x811C9DC5u);
  EXPECT_EQ(computeHash("abc"), 0x5F171ED71A47E90Bu);
  EXPECT_EQ(computeHash("é"), 0x347B59573CFA68C1u);
}

}  // namespace
