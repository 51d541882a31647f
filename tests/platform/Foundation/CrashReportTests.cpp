/*
 * Checks, in child processes that are expected to die, that a crash inside a sort comparator
 * prints its cause followed by a trace naming the sorting method.
 */
#include <gtest/gtest.h>
#include <signal.h>

#include <thread>

#include "platform/Foundation/CrashReport.h"
#include "platform/Runtime/Values/Values.h"

namespace {

TEST(Crashes, ReportTheFunctionsThatWereRunning) {
  // Calling reportCrashes inside the dying statement keeps its effects out of the test process.
  auto sorted = [](const Comparison& comparison) {
    reportCrashes();
    arrayOf(1, 2)->sortedArrayUsingComparator(comparison);
  };
  EXPECT_DEATH(sorted([](auto&, auto&) { return raise(SIGSEGV); }),
               "crashed: Segmentation fault, in\n(.*\n)*.*NSArray::sortedArrayUsingComparator");
  auto throwing = [](auto&, auto&) -> int { throw NSException(NSRangeException, "too far"); };
  EXPECT_DEATH(std::thread([&] { sorted(throwing); }).join(),  // on a thread without an exception handler
               "Uncaught exception NSRangeException: too far\n(.*\n)*.*NSArray::sortedArrayUsingComparator");
}

}  // namespace
