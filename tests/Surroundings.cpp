// Gives the tests the same environment on each machine and in any order, and protects the developer's own data.
#include <gtest/gtest.h>
#include <sanitizer/lsan_interface.h>

#include <clocale>

#include "framework/Classes/Foundation/Public/Localization/QWLocalizationManager.h"
#include "framework/Classes/Mappings/QWMappingManager.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/PendingCalls.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Device/UIPasteboard.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "tests/Environment.h"
#include "tests/Folder.h"

namespace {

class Surroundings : public testing::Environment {
  struct Setup {
    Folder home;
    EnvironmentVariable dataFolder{"XDG_DATA_HOME", home.path->utf8()}, timeZone{"TZ", "UTC"};
    EnvironmentVariable language{"LC_ALL", "C.UTF-8"}, languages{"LANGUAGE"};
    const char* locale = setlocale(LC_ALL, "");  // also resets the language of system messages
  };
  void SetUp() override {
    if (testing::GTEST_FLAG(internal_run_death_test).empty()) setup_.emplace();  // death tests use their parent's home
  }
  void TearDown() override {
    setup_.reset();
#ifdef __SANITIZE_ADDRESS__
    // The leak check overlooks the stack of a thread if an earlier thread had the same ID. It would then report the
    // message that a browser's thread has read last.
    Browser::stopAll();
    atexit(__lsan_do_leak_check);  // checks for leaks before libraries exit: some drop pointers then without freeing
                                   // the memory
#endif
  }
  std::optional<Setup> setup_;
};
[[maybe_unused]] auto surroundings = testing::AddGlobalTestEnvironment(new Surroundings);

// Removes what a test leaves behind, because it would affect the following tests.
class Leftovers : public testing::EmptyTestEventListener {
  void OnTestEnd(const testing::TestInfo&) override {
    hideWindows();  // windows of a failed test would receive the next tests' touches
    DeviceProfile::current() = DeviceProfile::tablet();
    NSBundle::setMainBundle(nullptr);
    NetworkReachability::setStatus({});
    clearStylesAndMappings();
    resetLanguage();
    removeUserDefaults();
    UIPasteboard::generalPasteboard()->setString(nullptr);
    // Pending calls keep objects alive, and would run during another test.
    NSRunLoop::mainRunLoop()->pendingCalls().cancel([](auto&) { return true; });
  }

  static void hideWindows() {
    for (auto& each : UIApplication::sharedApplication()->windows()->copied()) {
      auto window = as<UIWindow>(each);
      window->setHidden(true);
      window->setRootViewController(nullptr);
    }
  }
  static void clearStylesAndMappings() {
    QWStyleManager::defaultManager()->copyContentFrom(*make<QWCascadingTree>());
    QWMappingManager::defaultManager()->copyContentFrom(*make<QWCascadingTree>());
  }
  static void resetLanguage() {
    auto localization = QWLocalizationManager::sharedManager();
    localization->resetToSystemDefaultLanguage();
    localization->setLocalizedBundle(nullptr);
    localization->setNeedsLiveUpdateRefresh(false);
  }
  static void removeUserDefaults() {
    auto defaults = NSUserDefaults::standardUserDefaults();
    for (auto& entry : defaults->dictionaryRepresentation()) defaults->removeObjectForKey(as<NSString>(entry.key));
  }
};
[[maybe_unused]] auto leftovers = (testing::UnitTest::GetInstance()->listeners().Append(new Leftovers), true);

}  // namespace
