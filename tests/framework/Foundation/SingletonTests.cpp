/*
 * Checks that a shared instance is created once for each class, even when eight threads ask for it
 * together, and that replacing it for one class leaves that of a subclass alone.
 */
#include <gtest/gtest.h>

#include <thread>

#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Runtime/Values/NSString.h"

namespace {

class Settings : public NSObject {
  OBJECT(Settings, NSObject)
  static Object createInstance(Class& receiver) {
    ++instances;
    // Gives other threads a chance to run in the middle of creation, so that a missing lock would
    // show up as a second instance.
    std::this_thread::yield();
    // The receiver is the class asked for, so the subclass gets an object of its own type through
    // this inherited method.
    return receiver.create();
  }
  OPERATION("newSharedInstance", createInstance)
  static inline int instances = 0;
};
class SmallSettings : public Settings {
  OBJECT(SmallSettings, Settings)
};
IMPLEMENT(Settings)
IMPLEMENT(SmallSettings)

TEST(SharedInstance, IsCreatedOnceForEachClass) {
  // Clears what an earlier run may have left, so the count starts from nothing.
  setSharedInstance(Settings::theClass(), nullptr);
  Settings::instances = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < 8; ++i) threads.emplace_back([] { sharedInstance<Settings>(); });
  for (auto& thread : threads) thread.join();
  // Checked before the subclass is used, since both share this counter.
  EXPECT_EQ(Settings::instances, 1);
  auto small = sharedInstance<SmallSettings>();
  EXPECT_TRUE(small);
  EXPECT_NE(small, sharedInstance<Settings>());

  auto other = make<Settings>();
  setSharedInstance(Settings::theClass(), other);
  EXPECT_EQ(sharedInstance<Settings>(), other);
  EXPECT_EQ(sharedInstance<SmallSettings>(), small);
}

}  // namespace
