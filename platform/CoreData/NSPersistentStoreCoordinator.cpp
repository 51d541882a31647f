/*
 * Opens a database, refuses it if its version number is higher than the one known here, and then
 * adds the tables, columns and indexes that the model needs. These additions and the new version
 * number form one transaction, so a failure halfway leaves the file as it was. The coordinator
 * takes over the database only after the commit; until then a local variable owns it.
 */
#include "platform/CoreData/NSPersistentStoreCoordinator.h"

#include <set>

#include "platform/CoreData/StoreCondition.h"
#include "platform/Runtime/Values/NSValue.h"

IMPLEMENT(NSPersistentStoreCoordinator)

namespace {

constexpr int64_t fileVersion = 1;
constexpr int64_t incompatibleVersion = 134100;

std::set<std::string> columnsOf(Database& database, const NSEntityDescription& entity) {
  std::set<std::string> names;
  Database::Query columns(database, "SELECT name FROM pragma_table_info(?)");
  columns.bind(String(entity.name));
  while (columns.next()) names.insert(columns.text()->utf8());
  return names;
}

// The columns have no type, otherwise SQLite might compare strings as numbers.
bool createOrExtendTable(Database& database, const NSEntityDescription& entity, bool mayMigrate) {
  auto table = quoted(entity.name);
  auto existingColumns = columnsOf(database, entity);
  // Each table created here has at least the identity column, so a table without columns doesn't
  // exist yet.
  bool isNew = existingColumns.empty();
  if (isNew && !database.execute("CREATE TABLE " + table + " (" + identityColumn + " INTEGER PRIMARY KEY)"))
    return false;
  for (auto& property : entity.properties) {
    // A to-many relation has no column of its own. Its objects are found through the inverse
    // column in the table of the destination.
    if (property.kind == NSPropertyDescription::ToMany || existingColumns.contains(property.name)) continue;
    // No statement has failed at this point, which is how the caller tells a file of another model
    // from a database error.
    if (!isNew && !mayMigrate) return false;
    if (!database.execute("ALTER TABLE " + table + " ADD COLUMN " + quoted(property.name))) return false;
  }
  for (auto& index : entity.indexes) {
    // An index on title and year of the entity Film is named Film_title_year. An index that
    // already has this name is kept as it is.
    std::string name = entity.name, columns;
    for (auto column : index) {
      name += std::string("_") + column;
      columns += (columns.empty() ? "" : ",") + quoted(column);
    }
    if (!database.execute("CREATE INDEX IF NOT EXISTS " + quoted(name) + " ON " + table + " (" + columns + ")"))
      return false;
  }
  return true;
}

bool isTrue(const Object& option) { return is<NSNumber>(option) && as<NSNumber>(option)->boolValue(); }

}  // namespace

bool NSPersistentStoreCoordinator::addPersistentStoreWithTypeConfigurationURLOptionsError(
    const String& type, const String&, const Ref<NSURL>& url, const Dictionary& options, Ref<NSError>* error) {
  bool inMemory = type->isEqualToString(NSInMemoryStoreType);
  auto database = Database::open(inMemory ? "" : url->path()->utf8(), error);
  if (!database) return false;

  Database::Query version(*database, "PRAGMA user_version");
  // SQLite reports version 0 for a new database, which passes the check below.
  auto storedVersion = version.next() ? version.integer() : 0;
  auto failIncompatible = [&](const std::string& reason) {
    database->rollback();
    NSError::report(error, NSSQLiteErrorDomain, incompatibleVersion, reason);
    return false;
  };
  if (storedVersion > fileVersion) return failIncompatible("the store was written by a newer version");

  bool mayMigrate = options && isTrue(options[NSMigratePersistentStoresAutomaticallyOption]) &&
                    isTrue(options[NSInferMappingModelAutomaticallyOption]);
  bool isReady = database->beginTransaction();
  // After the first failure, the remaining entities are skipped.
  for (auto entity : model_->entities()) isReady = isReady && createOrExtendTable(*database, *entity, mayMigrate);
  isReady = isReady && database->execute("PRAGMA user_version=" + std::to_string(fileVersion)) &&
            database->commitTransaction();
  if (!isReady && !database->hasFailed()) return failIncompatible("the store was written for another model");
  if (!isReady) {
    database->rollback();
    auto reason = database->takeError();
    if (error) *error = reason;
    return false;
  }
  database_ = std::move(database);
  return true;
}
