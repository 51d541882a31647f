// Keeps the objects of a model in a file, a table for each entity.
#pragma once
#include "platform/CoreData/Database.h"
#include "platform/CoreData/NSManagedObjectModel.h"

inline constexpr char NSSQLiteStoreType[] = "SQLite";
inline constexpr char NSBinaryStoreType[] = "Binary";  // the same file under another name
inline constexpr char NSInMemoryStoreType[] = "InMemory";
// Whether tables and columns that an older model had not yet are added to its file.
inline constexpr char NSMigratePersistentStoresAutomaticallyOption[] = "NSMigratePersistentStoresAutomaticallyOption";
inline constexpr char NSInferMappingModelAutomaticallyOption[] = "NSInferMappingModelAutomaticallyOption";

class NSPersistentStoreCoordinator : public NSObject {
  OBJECT(NSPersistentStoreCoordinator, NSObject)
  void init(const Ref<NSManagedObjectModel>& model) { model_ = model; }
  void init() override { init(make<NSManagedObjectModel>()); }

  // False and an error when the file can't be opened, is damaged, or was written by a newer version. It stays as it is.
  bool addPersistentStoreWithTypeConfigurationURLOptionsError(const String& type, const String& configuration,
                                                              const Ref<NSURL>& url, const Dictionary& options,
                                                              Ref<NSError>* error = nullptr);

  const Ref<NSManagedObjectModel>& managedObjectModel() const { return model_; }
  Database* database() const { return database_.get(); }  // null until a store was added

 private:
  Ref<NSManagedObjectModel> model_;
  std::unique_ptr<Database> database_;
};
