// The objects of a store that are in use, and their changes since the last save. Only for the main thread.
//
// Changes are written to the database before each fetch, so that the fetch takes them into account. They are part of a
// transaction that only `save` commits. If the process dies, the file is as it was last saved. If the disk is full, the
// changes stay in memory.
#pragma once
#include <unordered_map>

#include "platform/CoreData/NSFetchRequest.h"
#include "platform/CoreData/NSManagedObject.h"
#include "platform/CoreData/NSPersistentStoreCoordinator.h"

class NSManagedObjectContext : public NSObject {
  OBJECT(NSManagedObjectContext, NSObject)
  PROPERTY(Ref<NSPersistentStoreCoordinator>, persistentStoreCoordinator, setPersistentStoreCoordinator)

  // Returns null if there is no entity with this name.
  Ref<NSManagedObject> insertNewObjectForEntityForName(Key name);
  void deleteObject(const Ref<NSManagedObject>& object);

  // Returns null, and not an empty list, if the fetch fails.
  Array executeFetchRequestError(const Ref<NSFetchRequest>& request, Ref<NSError>* error = nullptr);
  // Returns `NSNotFound` if it fails.
  uint64_t countForFetchRequestError(const Ref<NSFetchRequest>& request, Ref<NSError>* error = nullptr);

  bool hasChanges() const { return !changed_.empty() || !deleted_.empty(); }
  bool save(Ref<NSError>* error = nullptr);  // if it fails, the changes are kept for the next attempt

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
  struct Selection {  // the end of a query, after the table's name; empty to find all objects
    std::string sql;
    std::vector<Object> arguments;
  };

  struct FetchPlan {
    Table* table = nullptr;  // null if the request can't be executed
    Selection selection;
    bool isExact = true;  // false if the query may find too many objects, which the predicate must then filter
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

  bool writeChanges();  // writes all changes to the database, or keeps them in memory if the file can't be written
  bool tryToWriteChanges();
  bool writeObject(NSManagedObject& object);
  void markAllChangesUnwritten();  // after a rollback, all changes since the last save have to be written again
  bool rollBackAndReportError(Ref<NSError>* error);

  std::unordered_map<std::string_view, Table> tables_;
  std::vector<Ref<NSManagedObject>> changed_;
  std::vector<NSManagedObject*> unwritten_;  // the objects in changed_ whose latest changes aren't in the database yet
  std::vector<Deletion> deleted_;
  size_t writtenDeletions_ = 0;  // the number of objects in deleted_ that are already deleted in the database
};
