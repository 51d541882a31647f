/*
 * Runs each task on four threads at once, 50 times on each, against objects, files and caches
 * prepared beforehand. The tasks run one after another, so the threads compete only over the same
 * kind of work: attached values, weak references, observers, delayed blocks, type-ahead lookups,
 * records and localized texts.
 */
#include <gtest/gtest.h>

#include <thread>

#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "framework/Classes/Foundation/Public/TypeAhead/QWTypeAhead+QWTypeAheadGenerator.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

class SharedRecord : public QWObject {
  OBJECT(SharedRecord, QWObject)
  PROPERTY(String, title, setTitle, Copy)
};
IMPLEMENT(SharedRecord)
constexpr Attached<String, Copy> nickname{"nickname"};

// Several threads use shared objects at the same time. The address sanitizer detects faults.
TEST(Sharing, IsSafeOnEveryThread) {
  Folder folder;
  Log log;
  folder.write("en.lproj/Localizable.strings", "\"key\" = \"text\";");
  folder.write("films.txt", "Star Wars\nStop");
  // The strings and the type-ahead index are looked up in the main bundle, so it must be set
  // before the threads start.
  NSBundle::setMainBundle(NSBundle::bundleWithPath(folder.path));
  generateTypeAheadWithContentOfFileWriteToPathMaximumNumberOfObjectsPerIndex("films", folder.path, 0);

  auto film = make<SharedRecord>(), observingRecord = make<SharedRecord>();
  auto text = make<QWLocalizedString>(String("key"));
  std::function<void(int)> tasks[] = {
      [&](int i) {
        // Another thread may replace the value in between, so the check asks only for some value,
        // not for this one.
        nickname.set(*film, std::to_string(i));
        EXPECT_TRUE(nickname(*film));
      },
      [&](int) { EXPECT_EQ(QWWeakRef::weakRefWithObjectBlock(film, [](auto&) {})->object(), film); },
      [&](int) { auto observer = whenDestroyed(*film, [](NSObject&) {}); },
      [&](int) {
        film->addObserverForKeyPathOptionsContext(observingRecord, "title", 0);
        film->removeObserverForKeyPath(observingRecord, "title");
      },
      [&](int) {
        // The block stops the loop of its own thread; without it the run below would not return.
        performBlockAfterDelay(
            film, [] { NSRunLoop::currentRunLoop()->stop(); }, 0);
        NSRunLoop::currentRunLoop()->run();
      },
      [&](int) { EXPECT_EQ(make<QWTypeAhead>("films")->stringsWithPrefix("st")->count(), 2u); },
      [&](int i) {
        // Only the identifiers 0, 1 and 2 occur, so the threads often ask for the same record at
        // once.
        auto id = std::to_string(i % 3);
        auto record = objectFromDictionary(SharedRecord::theClass(), dictionaryOf({{"title", "a"}, {"uniqueId", id}}));
        EXPECT_TRUE(equal(as<SharedRecord>(record)->title(), "a"));
      },
      [&](int i) {
        // Empties the cache at 0, 9, 18 and so on while other threads may be reading from it.
        if (i % 9 == 0) QWResetLanguageFileCache();
        EXPECT_TRUE(equal(QWGetLocalizedString("en", "key", ""), "text"));
        EXPECT_EQ(text->length(), 4u);
      }};
  for (auto& task : tasks) {
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
      threads.emplace_back([&] {
        for (int i = 0; i < 50; ++i) task(i);
      });
    // The threads refer to local variables and must end before these go out of scope.
    for (auto& thread : threads) thread.join();
  }
  // Later tests must not find this folder or texts cached from it.
  NSBundle::setMainBundle(nullptr);
  QWResetLanguageFileCache();
}

}  // namespace
