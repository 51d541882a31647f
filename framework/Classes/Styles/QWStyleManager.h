// Holds style sheets, and answers which style applies to an object.
//
//   QWStyleManager::defaultManager()->loadContentOfFileNamed("QVDStyles");
//   auto style = manager->styleForObjectPropertyName(controller, nullptr);
//
// A sheet is a file of a cascading tree, with the extension "style". Its nodes are the styles.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

// Posted by a manager when a changed sheet has been read anew.
inline constexpr char QWStyleManagerDidReloadNotification[] = "QWStyleManagerDidReloadNotification";

class QWStyleManager : public QWCascadingTree {
  OBJECT(QWStyleManager, QWCascadingTree)
  static Ref<QWStyleManager> defaultManager();
  // One manager for all who ask for the sheet, for as long as one of them keeps it.
  static Ref<QWStyleManager> styleManagerWithContentOfFileNamed(const String& name);
  static bool logEnabled();  // whether look-ups are logged: QWDebugStyle in the Info list

  // The first sheet that the program loads brings the framework's own along.
  void loadContentOfFileNamed(const String& name);
  bool importContentOfFileNamed(const String& name);  // made ready by the next load

  MutableDictionary styleForObjectPropertyName(const Object& object, const String& propertyName) const;
  bool isEmpty() const;  // no sheet, or none that could be found

  // Changes of these files lead to a reload: soon, and once for all that change together. Until the new styles are
  // complete, the old ones are found.
  void registerOnDependencies(const Ref<NSSet>& paths);
  void reloadAfterFileUpdate() override;
  void reloadAfterDelay();
  void notifyStyleManagerDidReload();
  OPERATION("reloadAfterDelay", reloadAfterDelay)
  OPERATION("notifyStyleManagerDidReload", notifyStyleManagerDidReload)

 private:
  MutableDictionary previousTree_;  // what is still styled by it finds the styles around there
};

// The managers by the names of their sheets. It keeps none of them alive.
class QWStyleManagerCache : public NSObject {
  OBJECT(QWStyleManagerCache, NSObject)
  PROPERTY(MutableDictionary, cache, setCache)
  Ref<QWStyleManager> styleManagerWithContentOfFileNamed(const String& name);
};

// The style for an object, or for a property of the object that the style belongs to: found in it or around it.
inline MutableDictionary styleForObjectPropertyName(const MutableDictionary& style, const Object& object,
                                                    const String& propertyName) {
  return dictionaryForObjectPropertyName(style, object, propertyName);
}
