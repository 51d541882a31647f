/*
 * Checks how style managers are shared by name, how the first load brings in the framework's own
 * sheet, and how changed files lead to a reload. The tests write sheets to a temporary folder and
 * compare the resulting styles as JSON. For reloads, a substitute for the file observer stores the
 * blocks that the resource manager registers, and the test calls them by hand. A stepped clock
 * then moves time forward until the notification arrives. The observer class and its list are
 * global, so the test that sets them also resets them.
 */
#include <gtest/gtest.h>

#include <thread>

#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Log.h"
#include "tests/SteppedClock.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

std::string styleOf(QWStyleManager& manager, const Object& object) {
  return json(manager.styleForObjectPropertyName(object, nullptr));
}

TEST(StyleManager, IsSharedAsLongAsItIsUsed) {
  TreeFolder folder;
  folder.write("Sheet.style", "{'UILabel':{'x':1}}");
  auto label = make<UILabel>();
  auto manager = QWStyleManager::styleManagerWithContentOfFileNamed("Sheet");
  // The file changes while the manager is in use, so the value of x shows whether a manager was
  // shared or read anew.
  folder.write("Sheet.style", "{'UILabel':{'x':2}}");
  EXPECT_EQ(QWStyleManager::styleManagerWithContentOfFileNamed("Sheet"), manager);
  EXPECT_EQ(styleOf(*manager, label), "{'x':1}");
  // The reference must be dropped in a statement of its own. In a plain assignment the right side
  // is evaluated first, while the old manager still exists and would be returned again.
  manager = nullptr;
  manager = QWStyleManager::styleManagerWithContentOfFileNamed("Sheet");
  EXPECT_EQ(styleOf(*manager, label), "{'x':2}");

  Log log;
  // A missing file yields an empty manager and a line in the log, not null.
  auto missing = QWStyleManager::styleManagerWithContentOfFileNamed("None");
  EXPECT_TRUE(log.has("there is no file 'None.style'"));
  EXPECT_TRUE(missing->isEmpty());
  EXPECT_TRUE(isEmpty(missing->styleForObjectPropertyName(label, nullptr)));
}

// Runs in a separate process, where no style sheet has been loaded yet.
TEST(StyleManagerDeathTest, LoadsTheFrameworksSheetWithTheFirstOne) {
  // This mode starts the test program again for the child process, so static state from earlier
  // tests isn't inherited.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto load = [] {
    TreeFolder folder;
    folder.write("QWInlineDebugger.style", "{'Inspector':{}, 'UILabel':{'x':1}}");
    folder.write("Sheet.style", "{'UILabel':{'x':2}}");
    auto first = make<QWStyleManager>(), second = make<QWStyleManager>();
    first->loadContentOfFileNamed("Sheet");
    second->loadContentOfFileNamed("Sheet");
    // Only the first manager receives the framework's sheet, as 'Inspector' shows. The named sheet
    // is merged over it: x is 2, not 1.
    return json(first->tree()) == "{'Inspector':{},'UILabel':{'x':2}}" && json(second->tree()) == "{'UILabel':{'x':2}}";
  };
  // The child can report only through its exit code, so the result becomes 0 or 1. _exit ends it
  // without running static destructors.
  EXPECT_EXIT(_exit(load() ? 0 : 1), testing::ExitedWithCode(0), "");
}

// Simulates the tool that reports changed files.
class FileObserverTool : public NSObject {
  OBJECT(FileObserverTool, NSObject)
  static inline std::map<std::string, std::vector<std::pair<Object, QWResourceManager::Observation>>> observers;
  static inline Ref<NSBundle> bundle;

  static void observe(Class&, const String& path, const Object& object, const QWResourceManager::Observation& block) {
    observers[path->utf8()].emplace_back(object, block);
  }
  static void removeObserver(Class&, const Object& object) {
    // An observer is removed from all paths at once, since the message names only the object.
    for (auto& [path, all] : observers) std::erase_if(all, [&](auto& o) { return o.first == object; });
  }
  static String find(Class&, const String& name, const String& type) {
    return NSBundle::mainBundle()->pathForResourceOfType(name, type);
  }
  OPERATION("addObserverForPath:object:usingBlock:", observe)
  OPERATION("removeObserver:", removeObserver)
  OPERATION("pathForResource:ofType:", find)

  static void reportChange(const String& path) {
    // The loop runs over a copy, because a block may add or remove observers while it is called.
    auto all = observers[path->utf8()];
    for (auto& [object, block] : all) block(object, path);
  }
};
IMPLEMENT(FileObserverTool)

class ReloadCounter : public NSObject {
  OBJECT(ReloadCounter, NSObject)
  void count(const Object&) { ++reloads; }
  OPERATION("count:", count)
  int reloads = 0;
};
IMPLEMENT(ReloadCounter)

TEST(StyleManager, ReloadsChangedSheetsOnceAndKeepsOldStylesUntilThen) {
  SteppedClock clock;
  TreeFolder folder;
  // The tool must be in place before the manager loads its sheet, so that the observers are
  // registered with it.
  QWResourceManager::setResourceManagerClass(&FileObserverTool::theClass());
  auto sheet = folder.write("Sheet.style", "{'UILabel':{'x':1}}"), image = folder.write("image.png", "");
  auto label = make<UILabel>();
  auto manager = make<QWStyleManager>();
  manager->loadContentOfFileNamed("Sheet");
  // This style is kept across the reload to check below that it still gives the old value.
  auto formerStyle = manager->styleForObjectPropertyName(label, nullptr);
  // The image becomes a dependency, so a change to it counts like one to a sheet.
  manager->registerOnDependencies(make<NSSet>(arrayOf(image)));
  auto counter = make<ReloadCounter>();
  auto& reloads = counter->reloads;
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      counter, "count:", QWStyleManagerDidReloadNotification, manager);

  folder.write("Sheet.style", "{'UILabel':{'x':2}}");
  folder.write("More.style", "{'UIButton':{'y':1}}");
  // Three reports, 0.1 seconds apart and two of them for the same file, must lead to a single
  // reload. Until then the old style stays in effect, although the file already has new content.
  for (auto& path : {sheet, image, sheet}) {
    FileObserverTool::reportChange(path);
    clock.step(0.1);
  }
  EXPECT_EQ(styleOf(*manager, label), "{'x':1}");
  // This sheet is loaded while a reload is pending. The reload must not lose it, which the check
  // for 'UIButton' shows.
  manager->loadContentOfFileNamed("More");
  clock.step(0.1);
  while (!reloads) clock.step();  // another thread reads the file
  EXPECT_EQ(styleOf(*manager, label), "{'x':2}");
  EXPECT_TRUE(manager->dictionaryForKey("UIButton"));
  EXPECT_EQ(json(styleForObjectPropertyName(formerStyle, label, nullptr)), "{'x':1}");
  // A further second gives a surplus reload time to happen before they are counted.
  clock.step(1);
  EXPECT_EQ(reloads, 1);

  folder.write("Sheet.style", "{'UILabel':{'x':3}}");  // the manager continues to observe the file
  FileObserverTool::reportChange(sheet);
  clock.step(0.2);
  while (reloads < 2) clock.step();
  EXPECT_EQ(styleOf(*manager, label), "{'x':3}");

  // The observers are static and the tool's class is set globally, so both would otherwise reach
  // into later tests.
  NSNotificationCenter::defaultCenter()->removeObserver(counter);
  QWResourceManager::setResourceManagerClass(nullptr);
  FileObserverTool::observers.clear();
}

}  // namespace
