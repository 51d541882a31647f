// Stores managed objects in a file in the application's library folder, and saves them when the application ends or
// enters the background.
#pragma once
#include "platform/CoreData/NSManagedObjectContext.h"
#include "platform/Foundation/NSNotification.h"

class QWCoreDataManager : public NSObject {
  OBJECT(QWCoreDataManager, NSObject)
  // Uses a store file that is named like the application's bundle.
  void initWithModelURL(const Ref<NSURL>& modelURL);
  void init(const Ref<NSURL>& storeURL, const Ref<NSURL>& modelURL, const String& storeType, const Dictionary& options);

  PROPERTY(Ref<NSURL>, storeURL, setStoreURL)
  PROPERTY(Ref<NSURL>, modelURL, setModelURL)  // null means all models of the program
  PROPERTY(String, storeType, setStoreType)
  PROPERTY(Dictionary, storeOptions, setStoreOptions)

  // These objects are created on first use.
  READONLY(Ref<NSManagedObjectModel>, objectModel)
  READONLY(Ref<NSPersistentStoreCoordinator>, persistentStoreCoordinator)
  READONLY(Ref<NSManagedObjectContext>, objectContext)

  bool save(Ref<NSError>* error);
  void save();
  void applicationWillTerminate(const Ref<NSNotification>& notification);
  OPERATION("applicationWillTerminate:", applicationWillTerminate)

  static Ref<NSURL> storeURLWithNameType(const String& name, const String& type);

 private:
  void openStore();

  Ref<NSManagedObjectModel> model_;
  Ref<NSPersistentStoreCoordinator> coordinator_;
  Ref<NSManagedObjectContext> context_;
};
