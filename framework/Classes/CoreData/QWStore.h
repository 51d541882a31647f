// Stores items with named values, grouped in domains:
//
//   auto events = QWStore::storeWithDomainName("events");
//   events->insertAttributesWithValuesForNamesForItemNamed(dictionaryOf({{"film", "Alba"}}), nullptr);
//   for (auto& item : events->fetchItems()) ...
//
// Changes are only written to the disk when the shared manager saves.
#pragma once
#include "framework/Classes/CoreData/QWCoreDataManager.h"
#include "framework/Classes/CoreData/QWItem.h"

class QWStore : public NSObject {
  OBJECT(QWStore, NSObject)
  static Ref<QWCoreDataManager> storeCoreDataManager();         // shared by all domains
  static Ref<QWStore> storeWithDomainName(const String& name);  // returns the same store for the same name
  void initWithDomainName(const String& name);

  PROPERTY(Ref<QWDomain>, domain, setDomain)
  Ref<NSManagedObjectContext> context() const { return storeCoreDataManager()->objectContext(); }

  // Functions for the items of this domain. Lists start with the oldest item, unless `keys` specifies another order. A
  // limit of 0 means all items. `format` is a predicate format for the items.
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

  // Functions for the attributes of all domains. The first %@ in `format` is replaced by this store's domain.
  Array fetchAttributesWithFormatArguments(const String& format, const Array& arguments) const;
  Array fetchAttributesWithFormatArgumentsRangeSortedByKeys(const String& format, const Array& arguments, NSRange range,
                                                            const Array& keys) const;

  // Updates the item with this name, or creates it. Without a name, creates an item with a new unique name. Returns the
  // name.
  String insertAttributesWithValuesForNamesForItemNamed(const Dictionary& valuesByName, const String& itemName) const;
  // Returns a list of the attributes if `resultType` is 0, otherwise a dictionary of their values by name.
  Object fetchAttributesWithNamesForItemNamedResultType(const Array& names, const String& itemName,
                                                        int64_t resultType) const;
  Array fetchAttributesWithNamesForItemNamed(const Array& names, const String& itemName) const;

  Ref<QWItem> fetchItemWithPredicateCreateIfNotFoundWasCreated(const Ref<NSPredicate>& predicate, bool create,
                                                               bool* wasCreated) const;
  Ref<QWAttribute> fetchAttributeWithPredicateCreateIfNotFoundWasCreated(const Ref<NSPredicate>& predicate, bool create,
                                                                         bool* wasCreated) const;
  Ref<NSManagedObject> insertNewObjectForEntityForName(Key entity) const;
};
