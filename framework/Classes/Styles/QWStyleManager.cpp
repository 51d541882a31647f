/*
 * Loads style sheets into managers, shares managers by file name and reloads them when their files
 * change. A file change starts a short delay, then a new tree is loaded on a background queue, and
 * the main queue copies it into the manager and posts a notification. The manager object stays the
 * same throughout, so references to it remain valid after a reload.
 */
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
  // The manager is allocated and never freed, so it can still be used while static objects are
  // destroyed at exit.
  static auto& manager = *new auto(make<QWStyleManager>());
  return manager;
}
Ref<QWStyleManager> QWStyleManager::styleManagerWithContentOfFileNamed(const String& name) {
  return sharedInstance<QWStyleManagerCache>()->styleManagerWithContentOfFileNamed(name);
}

// The cache refers to managers weakly, so a manager lives only as long as someone else uses it.
// When it goes away, the block removes its entry, and the next request for the name loads the file
// again.
Ref<QWStyleManager> QWStyleManagerCache::styleManagerWithContentOfFileNamed(const String& name) {
  if (auto cached = cache() ? as<QWWeakRef>(cache()->objectForKey(name)) : Ref<QWWeakRef>())
    return as<QWStyleManager>(cached->object());
  if (!cache()) setCache(make<NSMutableDictionary>());
  auto manager = make<QWStyleManager>();
  manager->loadContentOfFileNamed(name);
  auto removeFromCache = [cache = cache(), name](auto&) { cache->removeObjectForKey(name); };
  cache()->setObjectForKey(QWWeakRef::weakRefWithObjectBlock(manager, removeFromCache), name);
  return manager;
}

bool QWStyleManager::logEnabled() {
  static const bool enabled = [] {
    auto flag = as<NSNumber>(NSBundle::mainBundle()->objectForInfoDictionaryKey("QWDebugStyle"));
    // Only a real boolean turns logging on. A string such as "YES" or a plain number 1 leaves it
    // off.
    return flag && flag->isBool() && flag->boolValue();
  }();
  return enabled;
}

// ---- style sheets

static String pathOfStyleSheet(const String& name) { return QWCascadingTree::pathOfFileNamedOfType(name, "style"); }

void QWStyleManager::loadContentOfFileNamed(const String& name) {
  static bool isFrameworkSheetLoaded = false;
  // The flag is shared by all managers and is set before loading, so the framework's sheet is
  // loaded once per process, by the first manager that gets here.
  if (!std::exchange(isFrameworkSheetLoaded, true))
    loadContentOfFile(QWResourceManager::pathForResourceOfType("QWInlineDebugger", "style"));
  loadContentOfFile(pathOfStyleSheet(name));
}
bool QWStyleManager::importContentOfFileNamed(const String& name) {
  return appendContentOfFile(pathOfStyleSheet(name));
}

MutableDictionary QWStyleManager::styleForObjectPropertyName(const Object& object, const String& propertyName) const {
  return dictionaryForObjectPropertyName(object, propertyName);
}
bool QWStyleManager::isEmpty() const { return !tree() || !tree()->count(); }

// ---- reloading

void QWStyleManager::registerOnDependencies(const Ref<NSSet>& paths) {
  if (!paths) return;
  // The block captures nothing and receives the manager as its argument, so it doesn't keep the
  // manager alive.
  for (auto& path : paths)
    QWResourceManager::addObserverForPathObjectUsingBlock(
        as<NSString>(path), this,
        [](const Object& manager, const Object&) { as<QWStyleManager>(manager)->reloadAfterFileUpdate(); });
}

void QWStyleManager::reloadAfterFileUpdate() {
  // Each change cancels the pending reload and restarts the delay, so a burst of changes causes
  // one reload. With changes at 0 and 0.1 seconds, it runs at about 0.3 seconds.
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "reloadAfterDelay", nullptr);
  performSelectorWithObjectAfterDelay(this, "reloadAfterDelay", nullptr, 0.2);
}

namespace {
// Loads the new styles while the old ones are still in use. It doesn't observe the files, because the manager already
// does.
class LoadingStyleTree : public QWCascadingTree {
  OBJECT(LoadingStyleTree, QWCascadingTree)
  void load(const Array& files) {
    for (auto& file : files) loadContentOfFile(as<NSString>(file));
  }
  void observeFile(const String&) override {}
};
IMPLEMENT(LoadingStyleTree)
}  // namespace

void QWStyleManager::reloadAfterDelay() {
  static auto& queue = *new auto(make<DispatchQueue>("com.gloamridge.QWStyleManager.reload"));
  QWResourceManager::setHudTitle("Reloading Stylesheets...");
  // The list is taken before the work moves to the queue, so the background block doesn't read the
  // manager's files.
  auto files = loadedFiles()->allObjects();
  // The block gives its reference to the main thread, so the manager is never destroyed on this queue.
  queue->async([manager = Ref<QWStyleManager>(this), files]() mutable {
    auto newTree = make<LoadingStyleTree>();
    newTree->load(files);
    QWResourceManager::setHudTitle(nullptr);
    DispatchQueue::mainQueue()->async([manager = std::move(manager), newTree] {
      newTree->load(manager->loadedFiles()->allObjects());  // files that were added to the manager meanwhile
      // The old tree has to be taken before the new content is copied in, and observers are
      // notified last, so that they already find the new styles.
      manager->previousTree_ = manager->tree();
      manager->copyContentFrom(*newTree);
      manager->notifyStyleManagerDidReload();
    });
  });
}
void QWStyleManager::notifyStyleManagerDidReload() {
  // The manager is passed as the notification's object, so observers can register for a single
  // manager.
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QWStyleManagerDidReloadNotification, this);
}
