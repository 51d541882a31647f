/*
 * Checks the text of a debug log entry and the application's version, which is read from the
 * Info.plist of a bundle made for the test.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

TEST(DebugLog, ContainsItsLocationAndAnUnescapedMessage) {
  Log log;
  // The raw string holds backslash sequences: \n and \" are unescaped, while the backslash before
  // a space stays. The next statement takes its own line minus one as this call's line, so nothing
  // may come between them.
  QWDebugLog({}, "%@ is missing", R"(first\nthe \"second\" \ )");
  auto location = "DebugTextTests.cpp:(" + std::to_string(__LINE__ - 1) + ")> ";
  EXPECT_TRUE(log.has(" " + location + "first\nthe \"second\" \\  is missing"));
}

TEST(Versions, OfTheApplicationIncludeTheBuild) {
  Folder folder;
  folder.write("Info.plist",
               "<plist><dict><key>CFBundleShortVersionString</key><string>2.1</string>"
               "<key>CFBundleVersion</key><string>45</string></dict></plist>");
  NSBundle::setMainBundle(NSBundle::bundleWithPath(folder.path));
  EXPECT_TRUE(equal(QWApplicationVersion(), "2.1 (45)"));
  NSBundle::setMainBundle(nullptr);
}

}  // namespace
