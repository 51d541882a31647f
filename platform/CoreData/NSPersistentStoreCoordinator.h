// Stores the objects of a model in a file, with a table for each entity.
#pragma once
#include "platform/CoreData/Database.h"
#include "platform/CoreData/NSManagedObjectModel.h"

inline constexpr char NSSQLiteStoreType[] = "SQLite";
inline constexpr char NSBinaryStoreType[] = "Binary";  // stored in the same format as NSSQLiteStoreType
inline constexpr char NSInMemoryStoreType[] = "InMemory";
// If both options are true, columns that are missing in the file of an older model are added. Otherwise, such a file
// can't be opened.
inline constexpr char NSMigratePersistentStoresAutomaticallyOption[] = "NSMigratePersistentStoresAutomaticallyOption";
inline constexpr char NSInferMappingModelAutomaticallyOption[] = "NSInferMappingModelAutomaticallyOption";

class NSPersistentStoreCoordinator : public NSObject {
  OBJECT(NSPersistentStoreCoordinator, NSObject)
  void init(const Ref<NSManagedObjectModel>& model) { model_ = model; }
  void init() override { init(make<NSManagedObjectModel>()); }

  // Creates missing tables. Returns false and an error if the file can't be opened, is damaged, was written by a newer
  // version, or lacks a column that the options don't allow to add. The stored objects then remain unchanged.
  bool addPersistentStoreWithTypeConfigurationURLOptionsError(const String& type, const String& configuration,
                                                              const Ref<NSURL>& url, const Dictionary& options,
                                                              Ref<NSError>* error = nullptr);

  const Ref<NSManagedObjectModel>& managedObjectModel() const { return model_; }
  Database* database() const { return database_.get(); }  // null until a store has been added

 private:
  Ref<NSManagedObjectModel> model_;
  std::unique_ptr<Database> database_;
};
