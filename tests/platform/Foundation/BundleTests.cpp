#include <gtest/gtest.h>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

class Bundles : public testing::Test {
 protected:
  Bundles() {
    folder.write("Info.plist",
                 "<plist><dict><key>CFBundleVersion</key><string>12</string>"
                 "<key>QWInlineDebuggerEnabled</key><true/></dict></plist>");
    folder.write("about.html", "");
    folder.write("pictures/star.png", "");
    folder.write("en.lproj/Localizable.strings", "\"bye\" = \"Goodbye\"; same;");
    folder.write("en.lproj/help.html", "");
    folder.write("fr.lproj/Localizable.strings",
                 "/* a \"comment\" */ \"bye\" = \"Au revoir\"; // = ;\n\"quote\\\"\\n\" = \"\\U00e9\";");
    folder.write("fr.lproj/Other.strings", "\xFF\xFE" + std::string("a\0=\0b\0;\0", 8));
    folder.write("fr.lproj/Bad.strings", "\"a\" = \"b\";\n\"c\" \"d\";");
  }
  ~Bundles() override { DeviceProfile::current() = previousDevice; }
  Ref<NSBundle> bundleFor(std::vector<std::string> languages) {
    DeviceProfile::current().languages = languages;
    return NSBundle::bundleWithPath(folder.path);
  }
  std::string relativePath(const String& path) {
    return path ? path->utf8().substr(folder.path->length() + 1) : "none";
  }
  Folder folder;
  DeviceProfile previousDevice = DeviceProfile::current();
};

TEST_F(Bundles, ReadTheirInfoAndLanguages) {
  auto bundle = bundleFor({"de", "fr-CA", "en"});
  EXPECT_TRUE(equal(bundle->objectForInfoDictionaryKey("CFBundleVersion"), "12"));
  EXPECT_TRUE(unboxed<bool>(bundle->objectForInfoDictionaryKey("QWInlineDebuggerEnabled")));
  EXPECT_EQ(bundle->preferredLocalizations()->description()->utf8(), "(fr, en)");
  EXPECT_EQ(bundleFor({"de"})->preferredLocalizations()->description()->utf8(), "(en)");
  EXPECT_FALSE(NSBundle::bundleWithPath(folder.at("none")));
}

TEST_F(Bundles, FindResourcesAtTheTopAndByLanguage) {
  auto bundle = bundleFor({"fr"});
  EXPECT_EQ(relativePath(bundle->pathForResourceOfType("about", "html")), "about.html");
  EXPECT_EQ(relativePath(bundle->pathForResourceOfType("about.html", nullptr)), "about.html");
  EXPECT_EQ(relativePath(bundle->pathForResourceOfType("fr", "lproj")), "fr.lproj");
  EXPECT_EQ(relativePath(bundle->pathForResourceOfType("star", "png")), "pictures/star.png");
  EXPECT_EQ(relativePath(bundle->pathForResourceOfType("help", "html")), "none");
  EXPECT_EQ(relativePath(bundleFor({"en"})->pathForResourceOfType("help", "html")), "en.lproj/help.html");
  EXPECT_EQ(bundle->pathsForResourcesOfTypeInDirectoryForLocalization("strings", nullptr, "fr")->count(), 3u);
  EXPECT_EQ(bundle->pathsForResourcesOfTypeInDirectory("html", "none")->count(), 0u);
}

TEST_F(Bundles, TranslateWithTheirStringTables) {
  auto bundle = bundleFor({"fr"});
  auto translate = [&](const char* key, const char* value, const char* table) {
    return bundle->localizedStringForKeyValueTable(key, value, table)->utf8();
  };
  EXPECT_EQ(translate("bye", "", nullptr), "Au revoir");
  EXPECT_EQ(translate("quote\"\n", "", nullptr), "é");
  EXPECT_EQ(translate("a", nullptr, "Other"), "b");
  EXPECT_EQ(translate("c", "value", "Other"), "value");
  EXPECT_EQ(translate("c", "", "None"), "c");
  Log log;
  EXPECT_EQ(translate("a", "kept", "Bad"), "kept");
  EXPECT_TRUE(log.has("Bad.strings can't be read: line 2"));
  EXPECT_EQ(bundleFor({"en"})->localizedStringForKeyValueTable("same", "", nullptr)->utf8(), "same");
}

}  // namespace
