#include <gtest/gtest.h>

#include <thread>

#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Runtime/Values/NSString.h"

namespace {

class Settings : public NSObject {
  OBJECT(Settings, NSObject)
  static Object fresh(Class& receiver) {
    ++made;
    std::this_thread::yield();
    return receiver.create();
  }
  OPERATION("newSharedInstance", fresh)
  static inline int made = 0;
};
class SmallSettings : public Settings {
  OBJECT(SmallSettings, Settings)
};
IMPLEMENT(Settings)
IMPLEMENT(SmallSettings)

TEST(SharedInstance, IsMadeOnceForEachClass) {
  setSharedInstance(Settings::theClass(), nullptr);
  Settings::made = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < 8; ++i) threads.emplace_back([] { sharedInstance<Settings>(); });
  for (auto& thread : threads) thread.join();
  EXPECT_EQ(Settings::made, 1);
  auto small = sharedInstance<SmallSettings>();
  EXPECT_TRUE(small);
  EXPECT_NE(small, sharedInstance<Settings>());

  auto other = make<Settings>();
  setSharedInstance(Settings::theClass(), other);
  EXPECT_EQ(sharedInstance<Settings>(), other);
  EXPECT_EQ(sharedInstance<SmallSettings>(), small);
}

}  // namespace
