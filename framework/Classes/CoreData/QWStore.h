// Keeps named items with named values in domains:
//
//   auto events = QWStore::storeWithDomainName("events");
//   events->insertAttributesWithValuesForNamesForItemNamed(dictionaryOf({{"film", "Alba"}}), nullptr);
//   for (auto& item : events->fetchItems()) ...
//
// Nothing is on the disk until the shared manager saves.
#pragma once
#include "framework/Classes/CoreData/QWCoreDataManager.h"
#include "framework/Classes/CoreData/QWItem.h"

class QWStore : public NSObject {
  OBJECT(QWStore, NSObject)
  static Ref<QWCoreDataManager> storeCoreDataManager();         // one for all domains
  static Ref<QWStore> storeWithDomainName(const String& name);  // one for each
  void initWithDomainName(const String& name);

  PROPERTY(Ref<QWDomain>, domain, setDomain)
  Ref<NSManagedObjectContext> context() const { return storeCoreDataManager()->objectContext(); }

  // Items, the oldest first. A limit of 0 means all. Formats are those of predicates, asked of items of this domain.
  Array fetchItems() const { return fetchItemsWithLimit(0); }
  Array fetchItemsWithLimit(uint64_t limit) const;
  Array fetchItemsWithNames(const Array& names) const;
  Array fetchItemsWithPredicateFormatArguments(const String& format, const Array& arguments) const;
  Array fetchItemsWithPredicateFormatArgumentsLimit(const String& format, const Array& arguments, uint64_t limit) const;
  Array fetchItemsWithFormatArgumentsRangeSortedByKeys(const String& format, const Array& arguments, NSRange range,
                                                       const Array& keys) const;
  uint64_t countItems() const;
  void removeItems(const Array& items) const;
  void removeItemsWithNames(const Array& names) const { removeItems(fetchItemsWithNames(names)); }

  // Attributes of every domain. The first %@ of the format gets this store's domain.
  Array fetchAttributesWithFormatArguments(const String& format, const Array& arguments) const;
  Array fetchAttributesWithFormatArgumentsRangeSortedByKeys(const String& format, const Array& arguments, NSRange range,
                                                            const Array& keys) const;

  // Updates the item of that name, or makes one; without a name, a new one under a new name. Answers the name.
  String insertAttributesWithValuesForNamesForItemNamed(const Dictionary& valuesByName, const String& itemName) const;
  // The attributes; with another result type than 0, a dictionary of their values.
  Object fetchAttributesWithNamesForItemNamedResultType(const Array& names, const String& itemName,
                                                        int64_t resultType) const;
  Array fetchAttributesWithNamesForItemNamed(const Array& names, const String& itemName) const;

  Ref<QWItem> fetchItemWithPredicateCreateIfNotFoundWasCreated(const Ref<NSPredicate>& predicate, bool create,
                                                               bool* wasCreated) const;
  Ref<QWAttribute> fetchAttributeWithPredicateCreateIfNotFoundWasCreated(const Ref<NSPredicate>& predicate, bool create,
                                                                         bool* wasCreated) const;
  Ref<NSManagedObject> insertNewObjectForEntityForName(Key entity) const;
};
