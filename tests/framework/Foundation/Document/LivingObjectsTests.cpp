/*
 * Checks that an identifier leads to the object registered with it last, and that the registry
 * keeps no object alive.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Document/ModelObjectRegistry.h"
#include "platform/Runtime/Values/NSArray.h"

namespace {

TEST(LiveObjects, AreFoundByTheirIdentifierUntilTheyAreDestroyed) {
  auto first = make<NSArray>(), second = make<NSArray>();
  registerObjectWithUniqueId(first, nullptr);
  registerObjectWithUniqueId(first, "a");
  registerObjectWithUniqueId(second, "a");
  first = nullptr;  // the identifier belongs to the second object now
  EXPECT_EQ(objectWithUniqueId("a"), second);
  // This was the last reference, so a registry that owned its objects would still find one here.
  second = nullptr;
  EXPECT_FALSE(objectWithUniqueId("a"));
  EXPECT_FALSE(objectWithUniqueId("b"));
}

}  // namespace
