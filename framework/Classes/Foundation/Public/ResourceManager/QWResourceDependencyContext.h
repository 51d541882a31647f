// Collects the paths of the files that are read while a style is applied, so that it can be applied anew when one of
// them changes. Each thread has its own.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWResourceDependencyContext : public NSObject {
  OBJECT(QWResourceDependencyContext, NSObject)
  static void beginContext();      // inside another one, too
  static Ref<NSSet> endContext();  // the paths of the innermost one; empty when none is open

  static Ref<NSMutableSet> currentContext();
  static void addDependency(const String& path);
};
