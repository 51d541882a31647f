// Fetches, counts, creates and removes managed objects in one call. Errors are logged, and the result is then empty.
#pragma once
#include "platform/CoreData/NSManagedObjectContext.h"

Ref<NSFetchRequest> fetchRequestWithEntityForNamePredicate(const Ref<NSManagedObjectContext>& context, Key entity,
                                                           const Ref<NSPredicate>& predicate);
// Also sets `createdAt` to the current time, if the entity has this attribute.
Ref<NSManagedObject> insertNewObjectForEntityForName(const Ref<NSManagedObjectContext>& context, Key entity);

// The results are sorted in ascending order by the first key, then by the next one. A length or limit of 0 means all
// objects.
Array fetchObjectsForEntityForNamePredicateSortedByKeysRange(const Ref<NSManagedObjectContext>& context, Key entity,
                                                             const Ref<NSPredicate>& predicate, const Array& keys,
                                                             NSRange range);
Array fetchObjectsForEntityForNamePredicateSortedByKeysLimit(const Ref<NSManagedObjectContext>& context, Key entity,
                                                             const Ref<NSPredicate>& predicate, const Array& keys,
                                                             uint64_t limit);
Array fetchObjectsForEntityForNamePredicateSortedByRange(const Ref<NSManagedObjectContext>& context, Key entity,
                                                         const Ref<NSPredicate>& predicate, const String& key,
                                                         NSRange range);
Array fetchObjectsForEntityForNamePredicateSortedByLimit(const Ref<NSManagedObjectContext>& context, Key entity,
                                                         const Ref<NSPredicate>& predicate, const String& key,
                                                         uint64_t limit);
Ref<NSManagedObject> fetchFirstObjectForEntityForNamePredicateSortedBy(const Ref<NSManagedObjectContext>& context,
                                                                       Key entity, const Ref<NSPredicate>& predicate,
                                                                       const String& key);
uint64_t countObjectsForEntityForNamePredicate(const Ref<NSManagedObjectContext>& context, Key entity,
                                               const Ref<NSPredicate>& predicate);

// Returns the only object that matches the predicate. If there are several, logs that and returns null. Without a
// match, creates an object if `create` is true.
Ref<NSManagedObject> fetchObjectForEntityForNamePredicateCreateIfNotFoundWasCreated(
    const Ref<NSManagedObjectContext>& context, Key entity, const Ref<NSPredicate>& predicate, bool create,
    bool* wasCreated = nullptr);

void removeObjects(const Ref<NSManagedObjectContext>& context, const Array& objects);
