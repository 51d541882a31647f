// Collects the paths of the image files that are loaded while a style is applied. The style can then be applied again
// when one of them changes. Each thread has its own contexts.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWResourceDependencyContext : public NSObject {
  OBJECT(QWResourceDependencyContext, NSObject)
  static void beginContext();      // contexts can be nested
  static Ref<NSSet> endContext();  // returns the paths of the innermost context, or null without one

  static Ref<NSMutableSet> currentContext();
  static void addDependency(const String& path);
};
