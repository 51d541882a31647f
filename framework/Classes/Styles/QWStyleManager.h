// Loads style sheets and finds the style of an object.
//
//   QWStyleManager::defaultManager()->loadContentOfFileNamed("QVDStyles");
//   auto style = manager->styleForObjectPropertyName(controller, nullptr);
//
// A style sheet is a cascading tree in a file with the extension "style". Each node of the tree is a style.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

// Posted by a manager after it has reloaded changed style sheets.
inline constexpr char QWStyleManagerDidReloadNotification[] = "QWStyleManagerDidReloadNotification";

class QWStyleManager : public QWCascadingTree {
  OBJECT(QWStyleManager, QWCascadingTree)
  static Ref<QWStyleManager> defaultManager();
  // Returns a manager for this style sheet. Callers share one manager for as long as any of them retains it.
  static Ref<QWStyleManager> styleManagerWithContentOfFileNamed(const String& name);
  static bool logEnabled();  // whether style lookups are logged: "QWDebugStyle" in the application's Info.plist

  // The first call in the program also loads the style sheet of the inline debugger.
  void loadContentOfFileNamed(const String& name);
  // Adds a file. Its keywords and references are only resolved by the next load.
  bool importContentOfFileNamed(const String& name);

  MutableDictionary styleForObjectPropertyName(const Object& object, const String& propertyName) const;
  bool isEmpty() const;  // true until a style sheet was found

  // Reloads the style sheets soon after one of these files has changed, if the program contains a live-reload tool.
  // Several changes in a short time cause one reload. Lookups return the old styles until the new ones are complete.
  void registerOnDependencies(const Ref<NSSet>& paths);
  void reloadAfterFileUpdate() override;
  void reloadAfterDelay();
  void notifyStyleManagerDidReload();
  OPERATION("reloadAfterDelay", reloadAfterDelay)
  OPERATION("notifyStyleManagerDidReload", notifyStyleManagerDidReload)

 private:
  MutableDictionary previousTree_;  // keeps the parents of old styles alive, because objects may still use these styles
};

// The managers by the names of their style sheets. The references are weak, so an unused manager is destroyed.
class QWStyleManagerCache : public NSObject {
  OBJECT(QWStyleManagerCache, NSObject)
  PROPERTY(MutableDictionary, cache, setCache)
  Ref<QWStyleManager> styleManagerWithContentOfFileNamed(const String& name);
};

// Finds the style of an object in `style` or its nearest parent that has one. In each of them, an entry for the
// property name takes precedence over those for the object's class.
inline MutableDictionary styleForObjectPropertyName(const MutableDictionary& style, const Object& object,
                                                    const String& propertyName) {
  return dictionaryForObjectPropertyName(style, object, propertyName);
}
