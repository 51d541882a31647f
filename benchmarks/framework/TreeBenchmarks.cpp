// Compares reading style sheets with a plain JSON parser, and looking up styles with a hash table.
#include <rapidjson/document.h>
#include <rapidjson/filereadstream.h>

#include <cstdio>
#include <unordered_map>

#include "benchmarks/Comparison.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Files/NSFileManager.h"

namespace {

// ---- reading a sheet as large applications have it: each screen inherits from a base screen

std::string label(int i) {
  // One digit feeds the size, colour and line count. For 9 it is 2, which gives a bold font of
  // size 12, the colour "0.2 0.2 0.2 1" and 2 lines.
  auto number = std::to_string(i % 7);
  return "{\n"
         "      \"font\" : { \"name\" : \"HelveticaNeue-" +
         std::string(i % 2 ? "Bold" : "Light") + "\", \"size\" : 1" + number +
         " },\n"
         "      \"textColor\" : \"0." +
         number +
         " 0.2 0.2 1\",\n"
         "      \"textAlignment\" : \"UITextAlignmentCenter\",\n"
         "      \"numberOfLines\" : " +
         number +
         "\n"
         "    }";
}
// An empty base leaves out the "@inherits" line. The text ends with a comma, so the caller must
// add another entry after the last screen.
std::string screen(const std::string& name, const std::string& base, int i) {
  return "  \"" + name + "\" : {\n" + (base.empty() ? "" : "    \"@inherits\" : [ \"" + base + "\" ],\n") +
         "    \"view\" : {\n"
         "      \"backgroundGradientColors\" : [ \"0.1 0.1 0.1 1\", \"0.3 0.3 0.3 1\" ],\n"
         "      \"cornerStyle\" : \"QWViewCornerStyleRounded\",\n"
         "      \"frame\" : \"0 " +
         std::to_string(i) +
         " 320 44\"\n"
         "    },\n"
         "    \"titleLabel\" : " +
         label(i) +
         ",\n"
         "    \"UILabel[tag='" +
         std::to_string(i % 9) + "']\" : " + label(i + 1) +
         ",\n"
         "    \"UIButton\" : {\n"
         "      \"titleLabel\" : " +
         label(i + 2) +
         ",\n"
         "      \"@iPhone\" : { \"height\" : 44 },\n"
         "      \"backgroundImage\" : \"button-" +
         std::to_string(i) +
         "\"\n"
         "    }\n"
         "  },\n";
}
// The ten bases come first, and each later screen names one of them: Screen13 inherits from Base3.
// Screens are added until the text reaches the size, so the result exceeds it by less than a
// screen plus the closing lines. A size of 0 still gives the ten bases.
std::string sheet(size_t size) {
  std::string text = "// Screens\n{\n";
  for (int i = 0; i < 10; ++i) text += screen("Base" + std::to_string(i), "", i);
  for (int i = 0; text.size() < size; ++i)
    text += screen("Screen" + std::to_string(i) + "ViewController", "Base" + std::to_string(i % 10), i);
  // This entry has no comma after it, which makes the object valid JSON after the last screen.
  return text + "  \"separatorColor\" : \"whiteColor\"\n}\n";
}
// The size is part of the file name, so sheets of 1 and 2 MB don't overwrite each other.
String sheetFile(int megabytes) {
  String path = NSTemporaryDirectory()->stringByAppendingPathComponent(format("benchmark-%d.style", megabytes));
  make<NSData>(sheet(size_t(megabytes) * 1000000))->writeToFileAtomically(path);
  return path;
}

// The file is written before the loop. Each iteration reads it into a new tree, which is also
// released within the measured time.
void load(Run& run, int megabytes) {
  auto path = sheetFile(megabytes);
  for (auto _ : run) benchmark::DoNotOptimize(make<QWCascadingTree>(path));
}
void readWithParser(Run& run) {
  auto path = sheetFile(1);
  for (auto _ : run) {
    char buffer[65536];
    auto file = fopen(path->utf8().c_str(), "r");
    // The stream fills this 64 KB buffer again and again while parsing, so both the buffer and the
    // open file must last until `ParseStream` returns.
    rapidjson::FileReadStream stream(file, buffer, sizeof buffer);
    rapidjson::Document document;
    // The sheet starts with a `//` line, which RapidJSON rejects unless this flag is set.
    document.ParseStream<rapidjson::kParseCommentsFlag>(stream);
    fclose(file);
    // A failed parse stops early and would look fast, so it is reported as an error.
    if (document.HasParseError()) run.SkipWithError("the sheet can't be read");
  }
}

// ---- lookups

class Caption : public NSObject {
  // The class name matters: `lookUp` writes a sheet with a top-level entry "Caption".
  OBJECT(Caption, NSObject)
};
IMPLEMENT(Caption)

void lookUp(Run& run) {
  auto path = NSTemporaryDirectory()->stringByAppendingPathComponent("benchmark-lookup.style");
  make<NSData>(std::string(R"({ "Caption" : { "size" : 1 }, "a" : { "b" : { "c" : { "UILabel" : {} } } } })"))
      ->writeToFileAtomically(path);
  auto tree = make<QWCascadingTree>(path);
  // Starts at the innermost node. Neither it nor "b" or "a" has an entry for the caption, so the
  // search has to go up through them to the top level.
  auto node = as<NSMutableDictionary>(tree->tree()->valueForKeyPath("a.b.c"));
  Object caption = make<Caption>();
  for (auto _ : run) benchmark::DoNotOptimize(dictionaryForObjectPropertyName(node, caption, nullptr));
}
// The hash table is as large as the top level of a large sheet. The name is looked up once for each of the four nodes
// that `lookUp` searches.
void lookUpInHashTable(Run& run) {
  // Holds 501 names with the one searched for among them. The string is built before the loop, so
  // only hashing and comparing are timed.
  std::unordered_map<std::string, int> texts = {{"Caption", 0}};
  for (int i = 0; i < 500; ++i) texts.emplace("Screen" + std::to_string(i) + "ViewController", i);
  std::string name = "Caption";
  for (auto _ : run)
    for (int node = 0; node < 4; ++node) benchmark::DoNotOptimize(texts.find(name));
}

// "tree-load-twice" sets our reader against itself with double the input. A ratio near 2 means
// that the time grows in proportion to the size; a quadratic reader would come near 4.
const bool rows[] = {
    compare(
        "tree-load", [](Run& run) { load(run, 1); }, readWithParser),
    compare(
        "tree-load-twice", [](Run& run) { load(run, 2); }, [](Run& run) { load(run, 1); }),
    compare("tree-lookup", lookUp, lookUpInHashTable),
};

}  // namespace
