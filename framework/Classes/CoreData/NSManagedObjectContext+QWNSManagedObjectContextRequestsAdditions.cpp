/*
 * Builds fetch requests from an entity name, a predicate and sort keys, and runs them on a
 * context. The variants that return objects differ in how they take keys and range, and all pass
 * through `fetch`, which logs an error and returns null. The array functions turn this null into
 * an empty array, while the function that can create a missing object needs it to tell a failure
 * from no match. Counting uses the same request builder, but not `fetch`.
 */
#include "framework/Classes/CoreData/NSManagedObjectContext+QWNSManagedObjectContextRequestsAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"

// Without a key, the result is null and not an array that contains null, so the request stays
// unsorted.
static Array keysOf(const String& key) { return key ? arrayOf(key) : Array(); }

// The entity is looked up in the model of the context's coordinator, so the context must already
// have one. Sort keys and range are left to the caller.
Ref<NSFetchRequest> fetchRequestWithEntityForNamePredicate(const Ref<NSManagedObjectContext>& context, Key entity,
                                                           const Ref<NSPredicate>& predicate) {
  auto request = make<NSFetchRequest>();
  request->entity = context->persistentStoreCoordinator()->managedObjectModel()->entityNamed(entity);
  request->setPredicate(predicate);
  return request;
}
Ref<NSManagedObject> insertNewObjectForEntityForName(const Ref<NSManagedObjectContext>& context, Key entity) {
  auto object = context->insertNewObjectForEntityForName(entity);
  // The setter is called by name, as not every entity has this attribute. The check avoids sending
  // an operation that the object lacks.
  if (object && hasOperation(*object, "setCreatedAt:")) send(*object, "setCreatedAt:", {NSDate::date()});
  return object;
}

// Returns null if the request fails.
static Array fetch(const Ref<NSManagedObjectContext>& context, Key entity, const Ref<NSPredicate>& predicate,
                   const Array& keys, NSRange range) {
  auto request = fetchRequestWithEntityForNamePredicate(context, entity, predicate);
  request->setSortKeys(keys);
  // A range of {20, 10} skips the first 20 matches and returns at most 10.
  request->setFetchOffset(range.location);
  request->setFetchLimit(range.length);
  Ref<NSError> error;
  auto found = context->executeFetchRequestError(request, &error);
  if (!found) QWDebugLog(context, "Error [%@] while fetching objects for [%@]", error, predicate);
  return found;
}
Array fetchObjectsForEntityForNamePredicateSortedByKeysRange(const Ref<NSManagedObjectContext>& context, Key entity,
                                                             const Ref<NSPredicate>& predicate, const Array& keys,
                                                             NSRange range) {
  auto found = fetch(context, entity, predicate, keys, range);
  return found ? found : make<NSArray>();
}
Array fetchObjectsForEntityForNamePredicateSortedByKeysLimit(const Ref<NSManagedObjectContext>& context, Key entity,
                                                             const Ref<NSPredicate>& predicate, const Array& keys,
                                                             uint64_t limit) {
  return fetchObjectsForEntityForNamePredicateSortedByKeysRange(context, entity, predicate, keys, {0, limit});
}
Array fetchObjectsForEntityForNamePredicateSortedByRange(const Ref<NSManagedObjectContext>& context, Key entity,
                                                         const Ref<NSPredicate>& predicate, const String& key,
                                                         NSRange range) {
  return fetchObjectsForEntityForNamePredicateSortedByKeysRange(context, entity, predicate, keysOf(key), range);
}
Array fetchObjectsForEntityForNamePredicateSortedByLimit(const Ref<NSManagedObjectContext>& context, Key entity,
                                                         const Ref<NSPredicate>& predicate, const String& key,
                                                         uint64_t limit) {
  return fetchObjectsForEntityForNamePredicateSortedByKeysLimit(context, entity, predicate, keysOf(key), limit);
}
Ref<NSManagedObject> fetchFirstObjectForEntityForNamePredicateSortedBy(const Ref<NSManagedObjectContext>& context,
                                                                       Key entity, const Ref<NSPredicate>& predicate,
                                                                       const String& key) {
  // A failed request arrives here as an empty array, so callers can't tell it from one without a
  // match.
  auto first = fetchObjectsForEntityForNamePredicateSortedByLimit(context, entity, predicate, key, 1);
  return as<NSManagedObject>(first->firstObject());
}

uint64_t countObjectsForEntityForNamePredicate(const Ref<NSManagedObjectContext>& context, Key entity,
                                               const Ref<NSPredicate>& predicate) {
  Ref<NSError> error;
  auto request = fetchRequestWithEntityForNamePredicate(context, entity, predicate);
  auto count = context->countForFetchRequestError(request, &error);
  // `NSNotFound` marks a failed request. Callers get 0 for it, the same as for no match.
  if (count != NSNotFound) return count;
  QWDebugLog(context, "Error [%@] while fetching objects for [%@]", error, predicate);
  return 0;
}

Ref<NSManagedObject> fetchObjectForEntityForNamePredicateCreateIfNotFoundWasCreated(
    const Ref<NSManagedObjectContext>& context, Key entity, const Ref<NSPredicate>& predicate, bool create,
    bool* wasCreated) {
  // The empty range sets no limit. With a limit of 1, a second match would go unnoticed.
  auto found = fetch(context, entity, predicate, nullptr, {});
  if (!found) return {};  // the object may exist although the request failed, and a second one would make both unusable
  bool isMissing = !found->count();
  if (isMissing && !create) return {};
  // Not reached if the request failed, or if nothing was found and `create` is false: the caller's
  // variable then keeps its old value. With several matches it becomes false, although null is
  // returned.
  if (wasCreated) *wasCreated = isMissing;
  if (isMissing) return insertNewObjectForEntityForName(context, entity);
  if (found->count() == 1) return as<NSManagedObject>(found->firstObject());
  QWDebugLog(context, "Expected 1 object of type %@ but got %lu [%@]", String(std::string(entity)), found->count(),
             predicate);
  return {};
}

void removeObjects(const Ref<NSManagedObjectContext>& context, const Array& objects) {
  if (!objects) return;
  // The loop runs over a copy, so it isn't disturbed if a deletion changes the passed array.
  for (auto& object : objects->copied()) context->deleteObject(as<NSManagedObject>(object));
}
