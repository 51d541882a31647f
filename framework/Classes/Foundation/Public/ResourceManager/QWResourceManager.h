// Finds resource files and images in the registered bundles, the main bundle first.
//
// If the program contains a live-reload tool, it finds the files instead, and notifies observers when they change.
// Without one, observers are never called.
#pragma once
#include "platform/Foundation/Files/NSBundle.h"

class UIImage;

class QWResourceManager : public NSObject {
  OBJECT(QWResourceManager, NSObject)
  // The arguments are the observer, and the path that has changed or a list of paths.
  using Observation = std::function<void(const Object&, const Object&)>;

  static Array bundles();
  static void registerBundle(const Ref<NSBundle>& bundle);

  static String pathForResourceOfType(const String& name, const String& type);
  static String pathForResourceOfTypeObserverUsingBlock(const String& name, const String& type, const Object& observer,
                                                        const Observation& block);
  // Searches the subfolder that is named like the extension. Returns null if no bundle has such files.
  static Array pathsForResourcesWithExtension(const String& extension);
  static Array pathsForResourcesWithExtensionObserverUsingBlock(const String& extension, const Object& observer,
                                                                const Observation& block);
  // Searches the top level of a bundle, and the folder of the language there.
  static Array pathsForResourcesWithExtensionLocalization(const String& extension, const String& localization);
  // Searches the subfolder that is named like the extension, also inside the folder of the language.
  static Array pathsForResourcesWithExtensionLocalizationObserverUsingBlock(const String& extension,
                                                                            const String& localization,
                                                                            const Object& observer,
                                                                            const Observation& block);

  static Ref<UIImage> imageNamed(const String& name);  // null if no bundle has it
  static Ref<UIImage> imageNamedUpdate(const String& name, const Observation& block);
  static String pathForImageNamed(const String& name);  // null without a live-reload tool

  static void addObserverForResourcesWithExtensionObjectUsingBlock(const String& extension, const Object& observer,
                                                                   const Observation& block);
  static void addObserverForPathObjectUsingBlock(const String& path, const Object& observer, const Observation& block);
  static void removeObserver(const Object& observer);

  static void setHudTitle(const String& title);  // shown by the live-reload tool; null hides it

  // The live-reload tool: a class named QWLiveReload that implements the operations of this class. It is looked up only
  // once.
  static Class* resourceManagerClass();
  static void setResourceManagerClass(Class* tool);
  static bool isResourceManagerConnected();
};
