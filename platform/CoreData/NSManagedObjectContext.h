// The objects of a store that are in use, and their changes since the last save. For the main thread.
//
// Changes go into the database before anything is fetched, in a transaction that only a save completes: so every fetch
// sees them, and a process that dies leaves the file as it was last saved. Where the disk is full, they stay in memory.
#pragma once
#include <unordered_map>

#include "platform/CoreData/NSFetchRequest.h"
#include "platform/CoreData/NSManagedObject.h"
#include "platform/CoreData/NSPersistentStoreCoordinator.h"

class NSManagedObjectContext : public NSObject {
  OBJECT(NSManagedObjectContext, NSObject)
  PROPERTY(Ref<NSPersistentStoreCoordinator>, persistentStoreCoordinator, setPersistentStoreCoordinator)

  // Empty when it has no entity of that name.
  Ref<NSManagedObject> insertNewObjectForEntityForName(Key name);
  void deleteObject(const Ref<NSManagedObject>& object);

  // Empty, not only without objects, when it fails.
  Array executeFetchRequestError(const Ref<NSFetchRequest>& request, Ref<NSError>* error = nullptr);
  uint64_t countForFetchRequestError(const Ref<NSFetchRequest>& request,
                                     Ref<NSError>* error = nullptr);  // or NSNotFound

  bool hasChanges() const { return !changed_.empty() || !deleted_.empty(); }
  bool save(Ref<NSError>* error = nullptr);  // one that fails keeps the changes for the next

  void dealloc() override;

 private:
  friend class NSManagedObject;
  struct Table {
    const NSEntityDescription* entity;
    Class* type;
    std::string columns, insertStatement;
    int64_t lastId;
    std::unordered_map<int64_t, NSManagedObject*> objectsInUse;
  };
  struct Deletion {
    Table* table;
    int64_t id;
  };
  struct Selection {  // the end of a query, from WHERE on
    std::string sql;
    std::vector<Object> arguments;
  };

  struct FetchPlan {
    Table* table = nullptr;  // null when the request can't be answered
    Selection selection;
    bool isExact = true;  // otherwise the predicate has to look at what the database finds
  };

  Database* database() const;
  FetchPlan planFetch(const NSFetchRequest& request);
  Table* tableFor(std::string_view entity);
  Ref<NSManagedObject> newManagedObject(Table& table, int64_t id);
  Object objectWithID(std::string_view entity, int64_t id);
  Object objectsReferringTo(const NSManagedObject& object, const NSPropertyDescription& relation);
  std::vector<Object> fetchObjects(Table& table, const Selection& selection);
  Array objectsWhereColumnIs(Table& table, std::string_view column, int64_t id);
  void markChanged(NSManagedObject& object);
  void unregisterObject(NSManagedObject& object);

  bool writeChanges();  // brings the database up to date
  bool tryToWriteChanges();
  bool writeObject(NSManagedObject& object);
  void markAllUnwritten();  // what was written since the last save is to be written again
  bool rollBackAndReport(Ref<NSError>* error);

  std::unordered_map<std::string_view, Table> tables_;
  std::vector<Ref<NSManagedObject>> changed_;
  std::vector<NSManagedObject*> unwritten_;  // of those
  std::vector<Deletion> deleted_;
  size_t writtenDeletions_ = 0;  // the first of those
};
