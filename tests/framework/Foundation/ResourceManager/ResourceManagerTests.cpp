/*
 * Checks the order and scope of resource lookups over two temporary bundles, one set as the main
 * bundle and one registered beside it. The previous main bundle is put back at the end because it
 * is shared by the whole process.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "platform/Graphics/UIImage.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

TEST(ResourceManager, SearchesTheMainBundleBeforeTheOthers) {
  Log log;
  Folder program, library;
  // The same name exists in both bundles, so the returned path reveals which one was searched
  // first.
  auto inProgram = program.write("both.txt", "1");
  library.write("both.txt", "2");
  auto inLibrary = library.write("only.txt", "2");
  library.write("top.json", "{}");
  library.write("json/inner.json", "{}");
  library.write("fr.lproj/Texts.strings", "");
  library.write("dot.png", "P3 1 1 255\n255 0 0\n");
  auto previousBundle = NSBundle::mainBundle();
  NSBundle::setMainBundle(NSBundle::bundleWithPath(program.path));
  QWResourceManager::registerBundle(NSBundle::bundleWithPath(library.path));

  EXPECT_TRUE(equal(QWResourceManager::pathForResourceOfType("both", "txt"), inProgram));
  EXPECT_TRUE(equal(QWResourceManager::pathForResourceOfType("only", "txt"), inLibrary));
  EXPECT_FALSE(QWResourceManager::pathForResourceOfType("none", "txt"));

  // Only the file inside the json folder is listed; top.json at the root of the same bundle is
  // not.
  auto inner = QWResourceManager::pathsForResourcesWithExtension("json");
  ASSERT_TRUE(inner && inner->count() == 1);
  EXPECT_TRUE(as<NSString>(inner->firstObject())->hasSuffix("json/inner.json"));
  EXPECT_TRUE(QWResourceManager::pathsForResourcesWithExtensionLocalization("strings", "fr"));
  EXPECT_FALSE(QWResourceManager::pathsForResourcesWithExtensionLocalization("strings", "de"));

  EXPECT_TRUE(QWResourceManager::imageNamed("dot.png"));
  EXPECT_FALSE(QWResourceManager::imageNamed("none.png"));
  EXPECT_TRUE(log.lines.empty());
  // The image can be loaded by name, yet asking for its path gives null and logs a message, which
  // the empty log before this line sets apart.
  EXPECT_FALSE(QWResourceManager::pathForImageNamed("dot.png"));
  EXPECT_TRUE(log.has("live-reload tool"));
  NSBundle::setMainBundle(previousBundle);
}

}  // namespace
