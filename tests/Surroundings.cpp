// Tests find the same around them on each machine, and leave the developer's own data alone.
#include <gtest/gtest.h>

#include <clocale>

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
  void TearDown() override { own_.reset(); }
  std::optional<Own> own_;
};
[[maybe_unused]] auto surroundings = testing::AddGlobalTestEnvironment(new Surroundings);

}  // namespace
