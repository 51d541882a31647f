// Every picture that sources or style sheets name must be shipped, for screens of both scales.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>

#include "platform/Foundation/Files/NSBundle.h"

static void checkPicturesIn(const std::filesystem::path& file) {
  static const std::regex pictureName(R"re(mageNamed\("([\w-]+)|"([\w-]+)(?:@2x)?\.png"|"((?:form-)?icon-[\w-]+)")re");
  auto bundle = NSBundle::bundleWithPath("resources");
  std::ifstream lines(file);
  for (std::string line; std::getline(lines, line);) {
    if (line.find('"') == line.npos || line.starts_with("#include")) continue;
    for (std::sregex_iterator match(line.begin(), line.end(), pictureName), end; match != end; ++match) {
      auto name = match->str(1) + match->str(2) + match->str(3);
      for (auto scale : {"", "@2x"})
        EXPECT_TRUE(bundle->pathForResourceOfType(name + scale, "png")) << file << ' ' << name;
    }
  }
}
TEST(Pictures, AreShippedIfTheyAreUsed) {
  for (auto folder : {"app", "framework", "resources"})
    for (auto& entry : std::filesystem::recursive_directory_iterator(folder))
      if (auto type = entry.path().extension(); type == ".cpp" || type == ".h" || type == ".style")
        checkPicturesIn(entry.path());
}
