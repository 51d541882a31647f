#include "platform/CoreData/NSManagedObjectContext.h"

#include <algorithm>

#include "platform/CoreData/StoreCondition.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSSet.h"

IMPLEMENT(NSFetchRequest)
IMPLEMENT(NSManagedObjectContext)

using Kind = NSPropertyDescription::Kind;

void NSManagedObjectContext::dealloc() {
  for (auto& [name, table] : tables_)
    for (auto& [id, object] : table.objectsInUse) object->context_ = nullptr;
  if (auto d = database()) d->rollback();
}

// ---- tables and the objects that are alive

Database* NSManagedObjectContext::database() const {
  return persistentStoreCoordinator() ? persistentStoreCoordinator()->database() : nullptr;
}

auto NSManagedObjectContext::tableFor(std::string_view name) -> Table* {
  if (auto existing = tables_.find(name); existing != tables_.end()) return &existing->second;
  auto entity = database() ? persistentStoreCoordinator()->managedObjectModel()->entityNamed(name) : nullptr;
  auto type = entity ? Class::named(name) : nullptr;
  if (!type) return nullptr;
  Table t{entity, type, identityColumn, "?", 0, {}};
  for (auto& property : entity->properties)
    if (property.kind != Kind::ToMany) {
      t.columns += "," + quoted(property.name);
      t.insertStatement += ",?";
    }
  t.insertStatement =
      "INSERT OR REPLACE INTO " + quoted(name) + " (" + t.columns + ") VALUES (" + t.insertStatement + ")";
  Database::Query last(*database(), std::string("SELECT max(") + identityColumn + ") FROM " + quoted(name));
  if (last.next()) t.lastId = last.integer();
  return &tables_.emplace(entity->name, std::move(t)).first->second;
}

Ref<NSManagedObject> NSManagedObjectContext::newManagedObject(Table& table, int64_t id) {
  auto object = as<NSManagedObject>(table.type->create());
  object->context_ = this;
  object->entity_ = table.entity;
  object->id_ = id;
  object->slots_.resize(table.entity->properties.size());
  table.objectsInUse[id] = object.get();
  return object;
}
void NSManagedObjectContext::unregisterObject(NSManagedObject& object) {
  tableFor(object.entity_->name)->objectsInUse.erase(object.id_);
}

// ---- changes

Ref<NSManagedObject> NSManagedObjectContext::insertNewObjectForEntityForName(Key name) {
  auto t = tableFor(name);
  if (!t) return {};
  auto object = newManagedObject(*t, ++t->lastId);
  // No other object refers to a new one, so its to-many relations are empty.
  for (size_t i = 0; i < t->entity->properties.size(); ++i)
    if (t->entity->properties[i].kind == Kind::ToMany) object->slots_[i].value = make<NSMutableSet>();
  markChanged(*object);
  return object;
}

void NSManagedObjectContext::markChanged(NSManagedObject& object) {
  if (!std::exchange(object.isChanged_, true)) changed_.push_back(&object);
  if (std::exchange(object.isWritten_, false)) unwritten_.push_back(&object);
}

void NSManagedObjectContext::deleteObject(const Ref<NSManagedObject>& object) {
  if (!object || object->context_ != this) return;
  markChanged(*object);  // this also keeps the object alive until the next save
  for (auto& property : object->entity().properties) {
    if (property.kind == Kind::ToOne) object->setValueNamed(nullptr, property.name);
    if (property.kind != Kind::ToMany) continue;
    for (auto& other : object->relatedObjects(property.name)) {
      auto related = as<NSManagedObject>(other);
      property.cascades ? deleteObject(related) : related->setValueNamed(nullptr, property.inverse);
    }
  }
  auto t = tableFor(object->entity().name);
  t->objectsInUse.erase(object->id_);
  object->context_ = nullptr;
  deleted_.push_back({t, object->id_});
}

// ---- writing

bool NSManagedObjectContext::writeChanges() {
  auto d = database();
  if (!d) return false;
  if (tryToWriteChanges()) return true;
  if (d->isInMemory()) return false;
  rollBackAndReportError(nullptr);
  d->setInMemory(true);
  return tryToWriteChanges();
}
bool NSManagedObjectContext::tryToWriteChanges() {
  auto d = database();
  if (unwritten_.empty() && writtenDeletions_ == deleted_.size()) return !d->hasFailed();
  if (!d->beginTransaction()) return false;
  for (; writtenDeletions_ < deleted_.size(); ++writtenDeletions_) {
    auto& [table, id] = deleted_[writtenDeletions_];
    Database::Query query(*d, "DELETE FROM " + quoted(table->entity->name) + " WHERE " + identityColumn + "=?");
    query.bind(id).next();
    // The error may have ended the transaction, so further statements would be committed at once.
    if (d->hasFailed()) return false;
  }
  for (auto object : unwritten_)
    if (!object->isDeleted() && !writeObject(*object)) return false;
  for (auto object : unwritten_) object->isWritten_ = true;
  unwritten_.clear();
  return !d->hasFailed();
}
bool NSManagedObjectContext::writeObject(NSManagedObject& object) {
  Database::Query query(*database(), tableFor(object.entity_->name)->insertStatement);
  query.bind(object.id_);
  for (size_t i = 0; i < object.slots_.size(); ++i) {
    auto& slot = object.slots_[i];
    auto kind = object.entity_->properties[i].kind;
    if (kind == Kind::ToMany) continue;
    if (kind == Kind::ToOne && slot.target)
      query.bind(slot.target);
    else
      query.bind(slot.value);
  }
  query.next();
  return !database()->hasFailed();
}

bool NSManagedObjectContext::save(Ref<NSError>* error) {
  auto d = database();
  if (d && d->isInMemory()) {
    d->rollback();
    markAllChangesUnwritten();
    d->setInMemory(false);
  }
  if (!d || !tryToWriteChanges() || !d->commitTransaction()) return rollBackAndReportError(error);
  for (auto& object : changed_) {
    object->isChanged_ = false;
    // Releases the objects of to-many relations, which can be fetched again.
    for (size_t i = 0; i < object->slots_.size(); ++i)
      if (object->entity().properties[i].kind == Kind::ToMany) object->slots_[i].value = nullptr;
  }
  auto saved = std::exchange(changed_, {});
  deleted_.clear();
  writtenDeletions_ = 0;
  return true;
}
bool NSManagedObjectContext::rollBackAndReportError(Ref<NSError>* error) {
  auto d = database();
  if (!d) {
    NSError::report(error, NSSQLiteErrorDomain, 0, "the context has no store");
    return false;
  }
  auto reason = d->takeError();
  if (error) *error = reason;
  d->rollback();
  markAllChangesUnwritten();
  return false;
}
void NSManagedObjectContext::markAllChangesUnwritten() {
  if (database()->inTransaction()) return;
  unwritten_.clear();
  for (auto& object : changed_) {
    object->isWritten_ = false;
    unwritten_.push_back(object.get());
  }
  writtenDeletions_ = 0;
}

// ---- fetching

std::vector<Object> NSManagedObjectContext::fetchObjects(Table& table, const Selection& selection) {
  Database::Query query(*database(), "SELECT " + table.columns + " FROM " + quoted(table.entity->name) + selection.sql);
  for (auto& argument : selection.arguments) query.bind(argument);
  std::vector<Object> found;
  while (query.next()) {
    auto id = query.integer();
    if (auto inUse = table.objectsInUse.find(id); inUse != table.objectsInUse.end()) {
      found.push_back(inUse->second);
      continue;
    }
    auto object = newManagedObject(table, id);
    for (size_t i = 0; i < object->slots_.size(); ++i) {
      auto& slot = object->slots_[i];
      switch (table.entity->properties[i].kind) {
        case Kind::Text: slot.value = query.text(); break;
        case Kind::Date: slot.value = query.date(); break;
        case Kind::ToOne: slot.target = query.integer(); break;
        case Kind::ToMany: break;
      }
    }
    found.push_back(object);
  }
  return found;
}

Object NSManagedObjectContext::objectWithID(std::string_view entity, int64_t id) {
  auto t = tableFor(entity);
  if (!t) return {};
  if (auto inUse = t->objectsInUse.find(id); inUse != t->objectsInUse.end()) return inUse->second;
  auto found = objectsWhereColumnIs(*t, identityColumn, id);
  return found ? found->firstObject() : nullptr;
}
Object NSManagedObjectContext::objectsReferringTo(const NSManagedObject& object,
                                                  const NSPropertyDescription& relation) {
  auto t = tableFor(relation.destination);
  if (!t) return {};
  writeChanges();
  auto found = objectsWhereColumnIs(*t, relation.inverse, object.id_);
  return found ? make<NSMutableSet>(found) : nullptr;
}
// Returns null if the objects can't be read, or if earlier changes couldn't be written. The error is logged.
Array NSManagedObjectContext::objectsWhereColumnIs(Table& table, std::string_view column, int64_t id) {
  auto found = fetchObjects(table, {" WHERE " + quoted(column) + "=?", {box(id)}});
  if (!database()->hasFailed()) return make<NSArray>(std::move(found));
  Ref<NSError> error;
  rollBackAndReportError(&error);
  NSLog("%@ can't be looked up: %@", table.entity->name, error);
  return {};
}

auto NSManagedObjectContext::planFetch(const NSFetchRequest& request) -> FetchPlan {
  auto t = request.entity ? tableFor(request.entity->name) : nullptr;
  if (!t || !writeChanges()) return {};
  FetchPlan plan{t, {}, true};
  if (auto predicate = request.predicate()) {
    auto& model = *persistentStoreCoordinator()->managedObjectModel();
    auto condition = predicate->condition() ? storeCondition(*predicate->condition(), *t->entity, model) : std::nullopt;
    if (condition) plan.selection = {" WHERE " + condition->sql, std::move(condition->arguments)};
    plan.isExact = condition && condition->isExact;
  }
  return plan;
}

Array NSManagedObjectContext::executeFetchRequestError(const Ref<NSFetchRequest>& request, Ref<NSError>* error) {
  auto plan = planFetch(*request);
  if (!plan.table) return rollBackAndReportError(error), Array();
  auto& [sql, arguments] = plan.selection;
  sql += " ORDER BY ";
  for (auto& key : request->sortKeys() ? request->sortKeys() : make<NSArray>()) {
    auto name = as<NSString>(key);
    if (!name || !plan.table->entity->property(name->utf8()))
      return NSError::report(error, NSSQLiteErrorDomain, 0, format("there is no %@ to sort by", key)->utf8());
    sql += quoted(name->utf8()) + ",";
  }
  sql += identityColumn;

  auto offset = request->fetchOffset(), limit = request->fetchLimit();
  if (plan.isExact && (offset || limit)) {
    sql += " LIMIT ? OFFSET ?";
    arguments.push_back(box(limit ? int64_t(limit) : -1));
    arguments.push_back(box(int64_t(offset)));
  }
  auto found = make<NSArray>(fetchObjects(*plan.table, plan.selection));
  if (database()->hasFailed()) return rollBackAndReportError(error), Array();
  if (plan.isExact) return found;
  found = filteredArrayUsingPredicate(found, request->predicate());
  auto from = std::min<uint64_t>(offset, found->count()), rest = found->count() - from;
  return found->subarrayWithRange({from, limit ? std::min<uint64_t>(limit, rest) : rest});
}

uint64_t NSManagedObjectContext::countForFetchRequestError(const Ref<NSFetchRequest>& request, Ref<NSError>* error) {
  auto plan = planFetch(*request);
  if (!plan.table) return rollBackAndReportError(error), uint64_t(NSNotFound);
  if (!plan.isExact) {
    auto found = executeFetchRequestError(request, error);
    return found ? found->count() : uint64_t(NSNotFound);
  }
  Database::Query query(*database(), "SELECT count(*) FROM " + quoted(plan.table->entity->name) + plan.selection.sql);
  for (auto& argument : plan.selection.arguments) query.bind(argument);
  return query.next() ? uint64_t(query.integer()) : (rollBackAndReportError(error), uint64_t(NSNotFound));
}
