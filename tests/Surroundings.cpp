// Tests find the same around them on each machine and in any order, and leave the developer's own data alone.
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
#include "tests/Environment.h"
#include "tests/Folder.h"

namespace {

class Surroundings : public testing::Environment {
  struct Own {
    Folder home;
    EnvironmentVariable data{"XDG_DATA_HOME", home.path->utf8()}, zone{"TZ", "UTC"};
    EnvironmentVariable language{"LC_ALL", "C.UTF-8"}, others{"LANGUAGE"};
    const char* texts = setlocale(LC_ALL, "");  // of the system, which knows the developer's language already
  };
  void SetUp() override {
    if (testing::GTEST_FLAG(internal_run_death_test).empty()) own_.emplace();  // who dies has its parent's
  }
  void TearDown() override {
    own_.reset();
#ifdef __SANITIZE_ADDRESS__
    atexit(__lsan_do_leak_check);  // before libraries end, since some forget then what they hold and don't free it
#endif
  }
  std::optional<Own> own_;
};
[[maybe_unused]] auto surroundings = testing::AddGlobalTestEnvironment(new Surroundings);

// What a test leaves behind would reach the next ones, whichever these are.
class Leftovers : public testing::EmptyTestEventListener {
  void OnTestEnd(const testing::TestInfo&) override {
    hideWindows();  // of a test that has failed before it closed them, and which would take the fingers of the others
    DeviceProfile::current() = DeviceProfile::tablet();
    NSBundle::setMainBundle(nullptr);
    NetworkReachability::setStatus({});
    forgetFilesOfTrees();
    showTextsOfProgram();
    forgetDefaults();
    UIPasteboard::generalPasteboard()->setString(nullptr);
    // It keeps objects alive, and would come in the midst of another test.
    NSRunLoop::mainRunLoop()->pendingCalls().cancel([](auto&) { return true; });
  }

  static void hideWindows() {
    for (auto& each : UIApplication::sharedApplication()->windows()->copied()) {
      auto window = as<UIWindow>(each);
      window->setHidden(true);
      window->setRootViewController(nullptr);
    }
  }
  static void forgetFilesOfTrees() {
    QWStyleManager::defaultManager()->copyContentFrom(*make<QWCascadingTree>());
    QWMappingManager::defaultManager()->copyContentFrom(*make<QWCascadingTree>());
  }
  static void showTextsOfProgram() {
    auto texts = QWLocalizationManager::sharedManager();
    texts->resetToSystemDefaultLanguage();
    texts->setLocalizedBundle(nullptr);
    texts->setNeedsLiveUpdateRefresh(false);
  }
  static void forgetDefaults() {
    auto defaults = NSUserDefaults::standardUserDefaults();
    for (auto& entry : defaults->dictionaryRepresentation()) defaults->removeObjectForKey(as<NSString>(entry.key));
  }
};
[[maybe_unused]] auto leftovers = (testing::UnitTest::GetInstance()->listeners().Append(new Leftovers), true);

}  // namespace
