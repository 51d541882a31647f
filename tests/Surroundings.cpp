// Tests find the same around them on each machine and in any order, and leave the developer's own data alone.
#include <gtest/gtest.h>
#include <sanitizer/lsan_interface.h>

#include <clocale>

#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/PendingCalls.h"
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

// What a test has left to the main run loop keeps objects alive, and would come in the midst of another test.
class Leftovers : public testing::EmptyTestEventListener {
  void OnTestEnd(const testing::TestInfo&) override {
    NSRunLoop::mainRunLoop()->calls().callOff([](auto&) { return true; });
  }
};
[[maybe_unused]] auto leftovers = (testing::UnitTest::GetInstance()->listeners().Append(new Leftovers), true);

}  // namespace
