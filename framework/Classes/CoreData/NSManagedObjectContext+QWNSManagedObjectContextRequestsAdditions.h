// Fetching, counting, making and removing managed objects in one call. Errors are logged, and find nothing.
#pragma once
#include "platform/CoreData/NSManagedObjectContext.h"

Ref<NSFetchRequest> fetchRequestWithEntityForNamePredicate(const Ref<NSManagedObjectContext>& context, Key entity,
                                                           const Ref<NSPredicate>& predicate);
// With the present moment as its createdAt, where it has one.
Ref<NSManagedObject> insertNewObjectForEntityForName(const Ref<NSManagedObjectContext>& context, Key entity);

// Sorted by one key after the other, the smallest value first. A length or limit of 0 means all.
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

// The one object that the predicate describes. Empty also when there are several, which is logged.
Ref<NSManagedObject> fetchObjectForEntityForNamePredicateCreateIfNotFoundWasCreated(
    const Ref<NSManagedObjectContext>& context, Key entity, const Ref<NSPredicate>& predicate, bool create,
    bool* wasCreated = nullptr);

void removeObjects(const Ref<NSManagedObjectContext>& context, const Array& objects);
