#include "framework/Classes/Styles/QWStyleManager.h"

#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"

IMPLEMENT(QWStyleManager)
IMPLEMENT(QWStyleManagerCache)

// ---- managers

Ref<QWStyleManager> QWStyleManager::defaultManager() {
  static auto& manager = *new auto(make<QWStyleManager>());
  return manager;
}
Ref<QWStyleManager> QWStyleManager::styleManagerWithContentOfFileNamed(const String& name) {
  return sharedInstance<QWStyleManagerCache>()->styleManagerWithContentOfFileNamed(name);
}

Ref<QWStyleManager> QWStyleManagerCache::styleManagerWithContentOfFileNamed(const String& name) {
  if (auto known = cache() ? as<QWWeakRef>(cache()->objectForKey(name)) : Ref<QWWeakRef>())
    return as<QWStyleManager>(known->object());
  if (!cache()) setCache(make<NSMutableDictionary>());
  auto manager = make<QWStyleManager>();
  manager->loadContentOfFileNamed(name);
  auto forget = [cache = cache(), name](auto&) { cache->removeObjectForKey(name); };
  cache()->setObjectForKey(QWWeakRef::weakRefWithObjectBlock(manager, forget), name);
  return manager;
}

bool QWStyleManager::logEnabled() {
  static const bool enabled = [] {
    auto flag = as<NSNumber>(NSBundle::mainBundle()->objectForInfoDictionaryKey("QWDebugStyle"));
    return flag && flag->isBool() && flag->boolValue();
  }();
  return enabled;
}

// ---- sheets

static String pathOfSheet(const String& name) { return QWCascadingTree::pathOfFileNamedOfType(name, "style"); }

void QWStyleManager::loadContentOfFileNamed(const String& name) {
  static bool hasFrameworkSheet = false;
  if (!std::exchange(hasFrameworkSheet, true))
    loadContentOfFile(QWResourceManager::pathForResourceOfType("QWInlineDebugger", "style"));
  loadContentOfFile(pathOfSheet(name));
}
bool QWStyleManager::importContentOfFileNamed(const String& name) { return appendContentOfFile(pathOfSheet(name)); }

MutableDictionary QWStyleManager::styleForObjectPropertyName(const Object& object, const String& propertyName) const {
  return dictionaryForObjectPropertyName(object, propertyName);
}
bool QWStyleManager::isEmpty() const { return !tree() || !tree()->count(); }

// ---- reloading

void QWStyleManager::registerOnDependencies(const Ref<NSSet>& paths) {
  if (!paths) return;
  for (auto& path : paths)
    QWResourceManager::addObserverForPathObjectUsingBlock(
        as<NSString>(path), this,
        [](const Object& manager, const Object&) { as<QWStyleManager>(manager)->reloadAfterFileUpdate(); });
}

void QWStyleManager::reloadAfterFileUpdate() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "reloadAfterDelay", nullptr);
  performSelectorWithObjectAfterDelay(this, "reloadAfterDelay", nullptr, 0.2);
}

namespace {
// A tree in the making. The manager goes on observing the files.
class QWStyleTreeInTheMaking : public QWCascadingTree {
  OBJECT(QWStyleTreeInTheMaking, QWCascadingTree)
  void load(const Array& files) {
    for (auto& file : files) loadContentOfFile(as<NSString>(file));
  }
  void observe(const String&) override {}
};
IMPLEMENT(QWStyleTreeInTheMaking)
}  // namespace

void QWStyleManager::reloadAfterDelay() {
  static auto& queue = *new auto(make<DispatchQueue>("com.gloamridge.QWStyleManager.reload"));
  QWResourceManager::setHudTitle("Reloading Stylesheets...");
  auto files = loadedFiles()->allObjects();
  // The main thread alone lets go of the manager.
  queue->async([manager = Ref<QWStyleManager>(this), files]() mutable {
    auto fresh = make<QWStyleTreeInTheMaking>();
    fresh->load(files);
    QWResourceManager::setHudTitle(nullptr);
    DispatchQueue::mainQueue()->async([manager = std::move(manager), fresh] {
      fresh->load(manager->loadedFiles()->allObjects());  // some may have come meanwhile
      manager->previousTree_ = manager->tree();
      manager->takeOver(*fresh);
      manager->notifyStyleManagerDidReload();
    });
  });
}
void QWStyleManager::notifyStyleManagerDidReload() {
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QWStyleManagerDidReloadNotification, this);
}
