/*
 * Answers requests for resources either through the live-reload tool or from the bundles. If a
 * tool class is set, file lookups go to it and its answer is final; otherwise the bundles are
 * searched in order and the first match wins. Images differ: they come from the bundles also when
 * the tool knows no path for them. Variants with an observer hand it to the tool, and without a
 * tool they are plain lookups. The tool class is read on each call, so a change takes effect with
 * the next request.
 */
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"

#include <mutex>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "platform/Graphics/UIImage.h"

IMPLEMENT(QWResourceManager)

using Observation = QWResourceManager::Observation;

// ---- the live-reload tool

namespace tool {

// The tool adds these two operations to UIImage.
constexpr Open<String(Class&, const String&)> imagePath{"resoucePathForImageNamed:"};
// Called without a check whether it exists, but only after the operation above has returned a
// path.
constexpr Open<Ref<UIImage>(Class&, const String&, const Observation&)> image{"imageWithContentsOfFile:update:"};

// The tool class implements these itself. Except for the title, they are called without a check,
// so a class that is passed to setResourceManagerClass() has to implement them.
constexpr Open<void(Class&, const Ref<NSBundle>&)> registerBundle{"registerBundle:"};
constexpr Open<bool(Class&)> isConnected{"isResourceManagerConnected"};
constexpr Open<String(Class&, const String&, const String&)> path{"pathForResource:ofType:"};
constexpr Open<String(Class&, const String&, const String&, const Object&, const Observation&)> observedPath{
    "pathForResource:ofType:observer:usingBlock:"};
constexpr Open<Array(Class&, const String&)> paths{"pathsForResourcesWithExtension:"};
constexpr Open<Array(Class&, const String&, const Object&, const Observation&)> observedPaths{
    "pathsForResourcesWithExtension:observer:usingBlock:"};
constexpr Open<Array(Class&, const String&, const String&)> localizedPaths{
    "pathsForResourcesWithExtension:localization:"};
constexpr Open<Array(Class&, const String&, const String&, const Object&, const Observation&)> observedLocalizedPaths{
    "pathsForResourcesWithExtension:localization:observer:usingBlock:"};
constexpr Open<void(Class&, const String&, const Object&, const Observation&)> observeExtension{
    "addObserverForResourcesWithExtension:object:usingBlock:"};
constexpr Open<void(Class&, const String&, const Object&, const Observation&)> observePath{
    "addObserverForPath:object:usingBlock:"};
constexpr Open<void(Class&, const Object&)> removeObserver{"removeObserver:"};
constexpr Open<void(Class&, const String&)> setHudTitle{"setHudTitle:"};

}  // namespace tool

// Atomic, because any thread can read the class while another one replaces it. The lookup by name
// happens at the first use and gives null if the program has no such class.
static std::atomic<Class*>& toolClass() {
  static std::atomic<Class*> found = Class::named("QWLiveReload");
  return found;
}
Class* QWResourceManager::resourceManagerClass() { return toolClass(); }
// Null switches back to the bundles. A tool is told about a bundle only at the moment of its
// registration, so one that is set later doesn't get the earlier bundles from here.
void QWResourceManager::setResourceManagerClass(Class* tool) { toolClass() = tool; }
bool QWResourceManager::isResourceManagerConnected() {
  auto c = resourceManagerClass();
  return c && tool::isConnected(*c);
}
void QWResourceManager::setHudTitle(const String& title) {
  if (auto c = resourceManagerClass()) tool::setHudTitle.callIfImplemented(*c, title);
}

// ---- bundles

static std::mutex lock;  // images are loaded on any thread
static auto& registeredBundles() {
  // Never freed, so the list stays valid for threads that still load images while the program
  // exits.
  static auto& bundles = *new std::vector<Object>;
  return bundles;
}
// Returns a copy, so callers can search it without the lock while another thread registers a
// bundle.
Array QWResourceManager::bundles() {
  std::vector<Object> all = {NSBundle::mainBundle()};
  std::lock_guard guard(lock);
  all.insert(all.end(), registeredBundles().begin(), registeredBundles().end());
  return make<NSArray>(std::move(all));
}
void QWResourceManager::registerBundle(const Ref<NSBundle>& bundle) {
  {
    // The block ends the lock before the tool is called. If the tool asked for bundles() while it
    // was held, the thread would wait for itself.
    std::lock_guard guard(lock);
    registeredBundles().push_back(bundle);
  }
  if (auto c = resourceManagerClass()) tool::registerBundle(*c, bundle);
}

// ---- resources

String QWResourceManager::pathForResourceOfType(const String& name, const String& type) {
  // If the tool finds nothing, the bundles aren't searched.
  if (auto c = resourceManagerClass()) return tool::path(*c, name, type);
  for (auto& bundle : bundles())
    if (auto path = as<NSBundle>(bundle)->pathForResourceOfType(name, type)) return path;
  return {};
}
String QWResourceManager::pathForResourceOfTypeObserverUsingBlock(const String& name, const String& type,
                                                                  const Object& observer, const Observation& block) {
  auto c = resourceManagerClass();
  // Without a tool, the observer and the block are dropped here.
  return c ? tool::observedPath(*c, name, type, observer, block) : pathForResourceOfType(name, type);
}

// Returns the paths from the first bundle that has any.
static Array firstPaths(FunctionRef<Array(NSBundle&)> find) {
  // Paths of several bundles are never merged. If the main bundle has none, the second has 2 and
  // the third has 5, the result is the 2 paths of the second.
  for (auto& bundle : QWResourceManager::bundles())
    if (auto paths = find(*as<NSBundle>(bundle)); paths->count()) return paths;
  return {};
}
Array QWResourceManager::pathsForResourcesWithExtension(const String& extension) {
  if (auto c = resourceManagerClass()) return tool::paths(*c, extension);
  // The extension serves as the type and as the folder: for "json", this finds "json/a.json" but
  // not "a.json" at the top level.
  return firstPaths([&](NSBundle& bundle) { return bundle.pathsForResourcesOfTypeInDirectory(extension, extension); });
}
Array QWResourceManager::pathsForResourcesWithExtensionObserverUsingBlock(const String& extension,
                                                                          const Object& observer,
                                                                          const Observation& block) {
  auto c = resourceManagerClass();
  return c ? tool::observedPaths(*c, extension, observer, block) : pathsForResourcesWithExtension(extension);
}
Array QWResourceManager::pathsForResourcesWithExtensionLocalization(const String& extension,
                                                                    const String& localization) {
  if (auto c = resourceManagerClass()) return tool::localizedPaths(*c, extension, localization);
  return firstPaths([&](NSBundle& bundle) {
    // Null as the folder means the top level, so here "a.json" is found and "json/a.json" isn't.
    return bundle.pathsForResourcesOfTypeInDirectoryForLocalization(extension, nullptr, localization);
  });
}
Array QWResourceManager::pathsForResourcesWithExtensionLocalizationObserverUsingBlock(const String& extension,
                                                                                      const String& localization,
                                                                                      const Object& observer,
                                                                                      const Observation& block) {
  if (auto c = resourceManagerClass())
    return tool::observedLocalizedPaths(*c, extension, localization, observer, block);
  // Can't call the variant without an observer as the other methods do, because that one searches
  // the top level and this one the subfolder.
  return firstPaths([&](NSBundle& bundle) {
    return bundle.pathsForResourcesOfTypeInDirectoryForLocalization(extension, extension, localization);
  });
}

// ---- images

static Ref<UIImage> imageInBundles(const String& name) {
  // The lookup of an image in a given bundle exists only from iOS 8 on. Before that, only the main
  // bundle is searched, and a missing image is logged.
  if (QWOSVersion()->floatValue() < 8) {
    auto image = UIImage::imageNamed(name);
    if (!image) NSLog("Could not find image %@. Asset Catalogs in bundles ar not supported on ios version < 8", name);
    return image;
  }
  for (auto& bundle : QWResourceManager::bundles())
    if (auto image = UIImage::imageNamedInBundleCompatibleWithTraitCollection(name, as<NSBundle>(bundle), nullptr))
      return image;
  return {};
}
static String imagePath(const String& name) {
  // The operation belongs to UIImage, but it is used only while a tool class is set. Null
  // therefore means that there is no tool, that UIImage lacks the operation, or that the tool
  // doesn't know the image.
  return QWResourceManager::resourceManagerClass() ? tool::imagePath.callIfImplemented(UIImage::theClass(), name)
                                                   : String();
}
Ref<UIImage> QWResourceManager::imageNamed(const String& name) {
  auto path = imagePath(name);
  // The path decides alone: if the file there can't be read, the result is null and the bundles
  // aren't tried.
  return path ? UIImage::imageWithContentsOfFile(path) : imageInBundles(name);
}
Ref<UIImage> QWResourceManager::imageNamedUpdate(const String& name, const Observation& block) {
  auto path = imagePath(name);
  // Only the tool gets the block. An image that comes from the bundles never triggers it.
  return path ? tool::image(UIImage::theClass(), path, block) : imageInBundles(name);
}
String QWResourceManager::pathForImageNamed(const String& name) {
  // Only logs the reason; the result is then null.
  if (!resourceManagerClass()) NSLog("The path of the image %@ is known only while a live-reload tool runs", name);
  return imagePath(name);
}

// ---- observing

void QWResourceManager::addObserverForResourcesWithExtensionObjectUsingBlock(const String& extension,
                                                                             const Object& observer,
                                                                             const Observation& block) {
  // Without a tool, nothing is stored, so an observer that was added before a tool is set isn't
  // passed on to it later.
  if (auto c = resourceManagerClass()) tool::observeExtension(*c, extension, observer, block);
}
void QWResourceManager::addObserverForPathObjectUsingBlock(const String& path, const Object& observer,
                                                           const Observation& block) {
  if (auto c = resourceManagerClass()) tool::observePath(*c, path, observer, block);
}
void QWResourceManager::removeObserver(const Object& observer) {
  // Goes to the current tool, so the tool class has to be the same as when the observer was added.
  if (auto c = resourceManagerClass()) tool::removeObserver(*c, observer);
}
