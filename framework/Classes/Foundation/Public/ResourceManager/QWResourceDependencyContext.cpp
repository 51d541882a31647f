/*
 * Keeps a stack of path sets for each thread. beginContext() pushes a set, addDependency() fills
 * only the innermost one, and endContext() removes it, so the two calls have to be paired.
 */
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceDependencyContext.h"

IMPLEMENT(QWResourceDependencyContext)

static auto& contextStack() {
  static thread_local std::vector<Ref<NSMutableSet>> stack;
  return stack;
}

void QWResourceDependencyContext::beginContext() { contextStack().push_back(make<NSMutableSet>()); }
Ref<NSSet> QWResourceDependencyContext::endContext() {
  auto paths = currentContext();
  if (paths) contextStack().pop_back();
  return paths;
}
Ref<NSMutableSet> QWResourceDependencyContext::currentContext() {
  return contextStack().empty() ? Ref<NSMutableSet>() : contextStack().back();
}
void QWResourceDependencyContext::addDependency(const String& path) {
  // Without an open context, the path is dropped.
  if (auto paths = currentContext()) paths->addObject(path);
}
