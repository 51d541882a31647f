/*
 * Gives access to the items and attributes of one domain, with one shared QWStore per domain name
 * and one data manager for the whole program. The shorter fetch methods fill in defaults and pass
 * on to the longest variant, which builds the predicate and runs it in the managed object context.
 * Item queries are limited to the domain automatically, while attribute queries have to name it in
 * their format. Inserted and removed objects reach the disk when the data manager saves.
 */
#include "framework/Classes/CoreData/QWStore.h"

#include "framework/Classes/CoreData/NSManagedObjectContext+QWNSManagedObjectContextRequestsAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringAdditions.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/NSValueTransformer.h"

IMPLEMENT(QWStore)

// ---- the store of a domain

Ref<QWCoreDataManager> QWStore::storeCoreDataManager() {
  // C++ runs this initializer once, even if several threads arrive together. The reference is
  // allocated with `new` and never deleted, so the manager still exists while the program shuts
  // down and saves.
  static auto& manager = *new Ref<QWCoreDataManager>([] {
    auto model = NSBundle::mainBundle()->pathForResourceOfType("Duskwren", "momd");
    auto newManager = Ref<QWCoreDataManager>::adopt(new QWCoreDataManager);
    // Without the compiled model in the bundle, the URL is null and the manager merges all models
    // it finds.
    newManager->initWithModelURL(model ? NSURL::fileURLWithPath(model) : nullptr);
    return newManager;
  }());
  return manager;
}
Ref<QWStore> QWStore::storeWithDomainName(const String& name) {
  static std::mutex lock;
  static auto& stores = *new MutableDictionary(make<NSMutableDictionary>());
  // The lock is held until the new store is registered. Otherwise two threads asking for the same
  // new name could each create a store and a domain. The mutex isn't recursive, so
  // initWithDomainName must not call this function.
  std::lock_guard guard(lock);
  if (auto existing = stores[name]) return as<QWStore>(existing);
  auto store = make<QWStore>();
  store->initWithDomainName(name);
  stores->setObjectForKey(store, name);
  return store;
}
void QWStore::initWithDomainName(const String& name) {
  bool isNew = false;
  auto predicate = NSPredicate::predicateWithFormat("name == %@", name);
  // Finds the domain or creates it. A created domain has no name yet, which is why `isNew` is
  // needed further down. Without the name, the next start wouldn't find this domain and would
  // create another.
  setDomain(as<QWDomain>(
      fetchObjectForEntityForNamePredicateCreateIfNotFoundWasCreated(context(), "QWDomain", predicate, true, &isNew)));
  // If there are several domains with this name, the oldest one is used. The call above has logged the problem.
  if (!domain())
    setDomain(
        as<QWDomain>(fetchFirstObjectForEntityForNamePredicateSortedBy(context(), "QWDomain", predicate, "createdAt")));
  if (isNew) domain()->setName(name);
}

// ---- items

static Array withDomainFirst(const Ref<QWDomain>& domain, const Array& arguments) {
  // The domain always becomes the first argument, so the first %@ of the format must stand for it.
  // A missing domain is passed as NSNull, because an array can't contain null and the later
  // arguments would move up.
  auto allArguments = arrayOf(domain ? Object(domain) : NSNull::null());
  return arguments ? allArguments->arrayByAddingObjectsFromArray(arguments) : allArguments;
}

Array QWStore::fetchItemsWithLimit(uint64_t limit) const {
  return fetchItemsWithPredicateFormatArgumentsLimit(nullptr, nullptr, limit);
}
Array QWStore::fetchItemsWithNames(const Array& names) const {
  // Null means no restriction, whereas an empty list matches no item. The names are wrapped in
  // another array because the whole list fills a single placeholder.
  return names ? fetchItemsWithPredicateFormatArguments("(name IN %@)", arrayOf(names)) : fetchItems();
}
Array QWStore::fetchItemsWithPredicateFormatArguments(const String& format, const Array& arguments) const {
  return fetchItemsWithPredicateFormatArgumentsLimit(format, arguments, 0);
}
Array QWStore::fetchItemsWithPredicateFormatArgumentsLimit(const String& format, const Array& arguments,
                                                           uint64_t limit) const {
  // Items come back in the order of their creation dates.
  return fetchItemsWithFormatArgumentsRangeSortedByKeys(format, arguments, {0, limit}, arrayOf("createdAt"));
}
Array QWStore::fetchItemsWithFormatArgumentsRangeSortedByKeys(const String& format, const Array& arguments,
                                                              NSRange range, const Array& keys) const {
  // For example, "(name IN %@)" becomes "(domain == %@) AND ((name IN %@))" with the arguments
  // domain and names. The added parentheses keep an OR in the caller's format from reaching items
  // of other domains.
  auto fullFormat = "(domain == %@)" + (format ? " AND (" + format->utf8() + ")" : "");
  auto predicate = NSPredicate::predicateWithFormatArgumentArray(fullFormat, withDomainFirst(domain(), arguments));
  return fetchObjectsForEntityForNamePredicateSortedByKeysRange(context(), "QWItem", predicate, keys, range);
}
uint64_t QWStore::countItems() const {
  auto predicate = NSPredicate::predicateWithFormat("(domain == %@)", domain());
  return countObjectsForEntityForNamePredicate(context(), "QWItem", predicate);
}
void QWStore::removeItems(const Array& items) const { removeObjects(context(), items); }

// Updates the item with this name in the domain, or creates it first. Without a name, a new UUID
// is used and returned, so that the caller can find the item again.
String QWStore::insertAttributesWithValuesForNamesForItemNamed(const Dictionary& valuesByName,
                                                               const String& itemName) const {
  auto name = itemName ? itemName : stringWithNewUUID();
  bool isNew = false;
  auto predicate = NSPredicate::predicateWithFormat("(name == %@) AND (domain == %@)", name, domain());
  auto item = fetchItemWithPredicateCreateIfNotFoundWasCreated(predicate, true, &isNew);
  if (!item) return name;  // the fetch has failed or found several items, which was logged
  // A created item matches the predicate only after both values are set. Without them, the next
  // call with this name would create a second item.
  if (isNew) {
    item->setName(name);
    item->setDomain(domain());
  }
  item->updateAttributes(valuesByName);
  return name;
}

// ---- attributes

Array QWStore::fetchAttributesWithFormatArguments(const String& format, const Array& arguments) const {
  return fetchAttributesWithFormatArgumentsRangeSortedByKeys(format, arguments, {}, arrayOf("createdAt"));
}
// Unlike the item queries, this adds no domain condition to the format, but it still passes the
// domain as the first argument. The caller's format must therefore begin with a placeholder for
// it, such as "(item.domain == %@) AND (name == %@)" with one further argument.
Array QWStore::fetchAttributesWithFormatArgumentsRangeSortedByKeys(const String& format, const Array& arguments,
                                                                   NSRange range, const Array& keys) const {
  auto predicate = NSPredicate::predicateWithFormatArgumentArray(format, withDomainFirst(domain(), arguments));
  return fetchObjectsForEntityForNamePredicateSortedByKeysRange(context(), "QWAttribute", predicate, keys, range);
}

Array QWStore::fetchAttributesWithNamesForItemNamed(const Array& names, const String& itemName) const {
  // Result type 0 returns the attributes themselves, so the cast to an array fits.
  return as<NSArray>(fetchAttributesWithNamesForItemNamedResultType(names, itemName, 0));
}
// Null `names` selects all attributes of the item. Any result type other than 0 converts them to a
// dictionary of values by name, in which attributes of the same name share one entry.
Object QWStore::fetchAttributesWithNamesForItemNamedResultType(const Array& names, const String& itemName,
                                                               int64_t resultType) const {
  auto ofItem = "(item.name == %@) AND (item.domain == %@)";
  auto predicate =
      names ? NSPredicate::predicateWithFormat(std::string("(name IN %@) AND ") + ofItem, names, itemName, domain())
            : NSPredicate::predicateWithFormat(ofItem, itemName, domain());
  auto found = fetchObjectsForEntityForNamePredicateSortedByKeysLimit(context(), "QWAttribute", predicate, nullptr, 0);
  if (!resultType) return found;
  return NSValueTransformer::valueTransformerForName("QWDictionaryFromAttributesTransformer")->transformedValue(found);
}

// ---- finding and creating objects

Ref<QWItem> QWStore::fetchItemWithPredicateCreateIfNotFoundWasCreated(const Ref<NSPredicate>& predicate, bool create,
                                                                      bool* wasCreated) const {
  return as<QWItem>(fetchObjectForEntityForNamePredicateCreateIfNotFoundWasCreated(context(), "QWItem", predicate,
                                                                                   create, wasCreated));
}
// Uses the predicate as it is, without adding the domain. The lookup by unique id depends on this
// to find items of other domains.
Ref<QWAttribute> QWStore::fetchAttributeWithPredicateCreateIfNotFoundWasCreated(const Ref<NSPredicate>& predicate,
                                                                                bool create, bool* wasCreated) const {
  return as<QWAttribute>(fetchObjectForEntityForNamePredicateCreateIfNotFoundWasCreated(context(), "QWAttribute",
                                                                                        predicate, create, wasCreated));
}
Ref<NSManagedObject> QWStore::insertNewObjectForEntityForName(Key entity) const {
  // The `::` selects the free function. Without it, the name would refer to this method, which
  // hides the function and takes no context.
  return ::insertNewObjectForEntityForName(context(), entity);
}
