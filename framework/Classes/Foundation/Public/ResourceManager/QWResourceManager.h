// Finds resource files and images in the registered bundles, the main bundle first.
//
// While a live-reload tool is in the program, it answers in place of the bundles and tells observers which files have
// changed. Without one, observing does nothing.
#pragma once
#include "platform/Foundation/Files/NSBundle.h"

class UIImage;

class QWResourceManager : public NSObject {
  OBJECT(QWResourceManager, NSObject)
  // Gets the observer, and the path that has changed or the list of them.
  using Observation = std::function<void(const Object&, const Object&)>;

  static Array bundles();
  static void registerBundle(const Ref<NSBundle>& bundle);

  static String pathForResourceOfType(const String& name, const String& type);
  static String pathForResourceOfTypeObserverUsingBlock(const String& name, const String& type, const Object& observer,
                                                        const Observation& block);
  // Files in the sub-folder that is named like the extension. Nothing when no bundle has any.
  static Array pathsForResourcesWithExtension(const String& extension);
  static Array pathsForResourcesWithExtensionObserverUsingBlock(const String& extension, const Object& observer,
                                                                const Observation& block);
  // Files at the top of a bundle and in the folder of the language.
  static Array pathsForResourcesWithExtensionLocalization(const String& extension, const String& localization);
  // Those of the language in the sub-folder.
  static Array pathsForResourcesWithExtensionLocalizationObserverUsingBlock(const String& extension,
                                                                            const String& localization,
                                                                            const Object& observer,
                                                                            const Observation& block);

  static Ref<UIImage> imageNamed(const String& name);  // empty when no bundle has it
  static Ref<UIImage> imageNamedUpdate(const String& name, const Observation& block);
  static String pathForImageNamed(const String& name);  // known to the tool only

  static void addObserverForResourcesWithExtensionObjectUsingBlock(const String& extension, const Object& observer,
                                                                   const Observation& block);
  static void addObserverForPathObjectUsingBlock(const String& path, const Object& observer, const Observation& block);
  static void removeObserver(const Object& observer);

  static void setHudTitle(const String& title);  // in the tool's overlay; nothing hides it

  // The tool: a class called QWLiveReload that answers these operations itself. Looked up once.
  static Class* resourceManagerClass();
  static void setResourceManagerClass(Class* tool);
  static bool isResourceManagerConnected();
};
