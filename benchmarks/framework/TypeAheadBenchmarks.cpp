// Compares searching the type-ahead index with a full-text table of SQLite that contains the same words.
#include <sqlite3.h>

#include <random>
#include <unordered_set>

#include "benchmarks/Comparison.h"
#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAhead+QWTypeAheadGenerator.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "tests/Folder.h"

namespace {

// Both sides index the same words once, in a static that is set up before the first timed loop,
// and then search for ten words that start with this prefix. Ours writes the words to a file,
// generates an index from it and opens that; SQLite gets them row by row in a table in memory.
// Either side reports an error if it finds a number other than ten, so an incomplete index can't
// pass as a fast one.
constexpr char prefix[] = "mar";

// A million different words of two to five syllables, in random order.
const std::vector<std::string>& words() {
  static const auto all = [] {
    // The fixed seed makes the words the same in each run. Remainders are used because the
    // standard distributions may give different results in different libraries.
    std::mt19937 random(1);
    auto letter = [&](std::string_view from) { return from[random() % from.size()]; };
    std::unordered_set<std::string> uniqueWords;
    // Counts the words in the set, not the attempts, because duplicates are dropped.
    while (uniqueWords.size() < 1'000'000) {
      std::string word;
      // Each syllable has three letters: a consonant, a vowel, and then a letter of "lnrst" or an
      // "a". Words are thus 6 to 15 letters long, and "mar" is a possible first syllable.
      for (auto syllables = 2 + random() % 4; syllables--;)
        (word += letter("bcdfghjklmnprstvz")) += letter("aeiou"), word += random() % 2 ? letter("lnrst") : 'a';
      uniqueWords.insert(word);
    }
    return std::vector<std::string>(uniqueWords.begin(), uniqueWords.end());
  }();
  return all;
}

void ours(Run& run) {
  // Static like the index, and declared first because the index is built from files in it.
  static Folder folder;
  static const auto index = [] {
    std::string text;
    for (auto& word : words()) (text += word) += '\n';
    folder.write("words.txt", text);
    // The main bundle is switched to the folder before the generator and the index run, because
    // both are given the bare name "words".
    NSBundle::setMainBundle(NSBundle::bundleWithPath(folder.path));
    generateTypeAheadWithContentOfFileWriteToPath("words", folder.path);
    return make<QWTypeAhead>("words");
  }();
  for (auto _ : run)
    if (index->stringsWithPrefixRange(prefix, {0, 10})->count() != 10) return run.SkipWithError("too few words");
}

void peer(Run& run) {
  // Only the statement is kept. It and the database behind it stay open for the rest of the
  // process.
  static const auto query = [] {
    sqlite3* database;
    sqlite3_stmt* statement;
    sqlite3_open(":memory:", &database);
    // One transaction spans all inserts. Without it, SQLite would commit each of the million rows
    // separately.
    sqlite3_exec(database, "CREATE VIRTUAL TABLE words USING fts5(word); BEGIN", nullptr, nullptr, nullptr);
    sqlite3_prepare_v2(database, "INSERT INTO words VALUES (?)", -1, &statement, nullptr);
    for (auto& word : words()) {
      // SQLite doesn't copy the text here. That works because `words` keeps its strings for the
      // life of the process.
      sqlite3_bind_text(statement, 1, word.data(), int(word.size()), SQLITE_STATIC);
      sqlite3_step(statement);
      sqlite3_reset(statement);
    }
    sqlite3_finalize(statement);
    // Merges the pieces of the full-text index into one, so that searches don't have to visit
    // several.
    sqlite3_exec(database, "COMMIT; INSERT INTO words(words) VALUES ('optimize')", nullptr, nullptr, nullptr);
    sqlite3_prepare_v2(database, "SELECT word FROM words WHERE words MATCH ? LIMIT 10", -1, &statement, nullptr);
    return statement;
  }();
  for (auto _ : run) {
    // The asterisk turns the word into a prefix query. The string is a temporary, so SQLite must
    // copy it.
    sqlite3_bind_text(query, 1, (std::string(prefix) + "*").c_str(), -1, SQLITE_TRANSIENT);
    int found = 0;
    for (; sqlite3_step(query) == SQLITE_ROW; ++found) benchmark::DoNotOptimize(sqlite3_column_text(query, 0));
    // A statement must be reset before it can be bound again in the next iteration.
    sqlite3_reset(query);
    if (found != 10) return run.SkipWithError("too few words");
  }
}

const bool row = compare("type-ahead", ours, peer);

}  // namespace
