/*
 * Checks how a configuration gets its switches from the main bundle's Info list and from the
 * section of a file that belongs to its build type. The fixture's folder is the main bundle, so a
 * test writes both sources there before it creates the configuration. Creating one by file name
 * also makes it the shared instance, which has to be cleared before the next test.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/QWConfiguration.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

class Configuration : public testing::Test {
 protected:
  // Runs before the folder is destroyed, so the shared instance is given up while the folder is
  // still the main bundle.
  ~Configuration() { setSharedInstance(QWConfiguration::theClass(), nullptr); }
  void writeInfo(const std::string& key) {
    folder.write("Info.plist", "<plist><dict><key>" + key + "</key><true/></dict></plist>");
    // The Info list is read when the bundle is set, so a list written later has no effect without
    // this call.
    folder.becomeMainBundle();
  }
  TreeFolder folder;
};

TEST_F(Configuration, ReadsTheSectionOfItsBuildType) {
  writeInfo("QWInlineDebuggerEnabled");
  folder.write("Some.conf",
               "{'@debug':{'inlineDebuggerEnabled':false,'usingARC':true,'tree':1},"
               "'@release':{'assertForBindingsOutOfContext':true}}");
  struct {
    int64_t type;
    bool debugger, asserts, arc;
  } cases[] = {{QWConfigurationTypeDebug, false, false, true},
               {QWConfigurationTypeRelease, true, true, false},
               {2, true, false, false}};
  // The Info list turns the debugger on. The debug section overrides that with false, the release
  // section doesn't mention it, and type 2 has no section, so the last two keep true.
  for (auto& c : cases) {
    auto configuration = QWConfiguration::initWithContentOfFileNamesType("Some", c.type);
    EXPECT_EQ(sharedInstance<QWConfiguration>(), configuration);
    EXPECT_EQ(configuration->type(), c.type);
    EXPECT_EQ(configuration->inlineDebuggerEnabled(), c.debugger) << c.type;
    EXPECT_EQ(configuration->assertForBindingsOutOfContext(), c.asserts) << c.type;
    EXPECT_EQ(configuration->usingARC(), c.arc) << c.type;
  }
}

TEST_F(Configuration, IsUpdatedWithItsFile) {
  folder.write("Some.conf", "{'@debug':{'inlineDebuggerEnabled':true,'usingARC':true}}");
  auto configuration = QWConfiguration::initWithContentOfFileNamesType("Some", QWConfigurationTypeDebug);
  folder.write("Some.conf", "{'@debug':{'assertForBindingsOutOfContext':true}}");
  configuration->reloadAfterFileUpdate();
  // The new content no longer has this entry, and no Info list sets it, so it returns to false.
  EXPECT_FALSE(configuration->inlineDebuggerEnabled());
  EXPECT_TRUE(configuration->assertForBindingsOutOfContext());
  EXPECT_TRUE(configuration->usingARC());  // reloading doesn't reset this property, because only the file can set it
}

TEST_F(Configuration, NeedsNoFile) {
  EXPECT_FALSE(make<QWConfiguration>()->tree());
  writeInfo("QWDebugAssertForBindingsOutOfContext");
  auto configuration = QWConfiguration::initWithContentOfFileNamesType("None", 1);
  EXPECT_TRUE(configuration->assertForBindingsOutOfContext());
  EXPECT_EQ(configuration->type(), 1);
}

TEST_F(Configuration, ChecksNoCopiesOnNewerSystems) {
  writeInfo("QWDebugCheckForBlockCopy");
  folder.write("Some.conf", "{'@debug':{'checkViewControllerCopyInBlocks':true}}");
  auto configuration = QWConfiguration::initWithContentOfFileNamesType("Some", QWConfigurationTypeDebug);
  // Both sources ask for this check, yet it stays off.
  EXPECT_FALSE(configuration->checkViewControllerCopyInBlocks());
}

TEST(Resources, ContainTheFrameworksConfiguration) {
  // The path is relative, so the test depends on the directory it is started in.
  auto bundle = NSBundle::bundleWithPath("resources");
  auto previousBundle = NSBundle::mainBundle();
  NSBundle::setMainBundle(bundle);
  auto configuration = QWConfiguration::initWithContentOfFileNamesType("Brenvold", QWConfigurationTypeRelease);
  EXPECT_EQ(json(configuration->tree()), "{'@debug':{},'@release':{}}");
  EXPECT_EQ(QWApplicationVersion()->utf8(), "1.0 (1)");
  // There is no fixture here, so the test itself has to restore the bundle and clear the shared
  // instance.
  NSBundle::setMainBundle(previousBundle);
  setSharedInstance(QWConfiguration::theClass(), nullptr);
}

}  // namespace
