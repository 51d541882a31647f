/*
 * Checks that records are stored as items with named values, grouped in domains, that they can be
 * loaded again, and that the store's file is saved, moved and replaced as needed. ObjectStore
 * shares one store among its tests and gives each test a domain of its own, so that counts aren't
 * disturbed. StoreFile opens separate managers on one file, so that releasing one and opening the
 * next shows what was saved. Tests that load a record let go of the live one first, because
 * loading returns the living object if there is one.
 */
#include <gtest/gtest.h>

#include "framework/Classes/CoreData/NSManagedObjectContext+QWNSManagedObjectContextRequestsAdditions.h"
#include "framework/Classes/CoreData/QWObject+QWStoreAddition.h"
#include "framework/Classes/CoreData/QWObject+QWStoreAddition_private.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Helpers/Dates/NSDate+QWNSDateConversionsAdditions.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

class StoredRecord : public QWObject {
  OBJECT(StoredRecord, QWObject)
  PROPERTY(String, title, setTitle)
  PROPERTY(int, year, setYear)
  PROPERTY(Ref<StoredRecord>, sequel, setSequel)
  PROPERTY(Array, actors, setActors)
  PROPERTY(Dictionary, notes, setNotes)  // neither this type nor the next one can be converted from a string
  PROPERTY(Object, anything, setAnything)
  PROPERTY(Date, seen, setSeen)
  PROPERTY(Date, released, setReleased)
  void releasedExtendedAttributes(QWPropertyExtendedAttributes& attributes) { attributes.setDateFormat("yyyy"); }
  // Gives "released" a date format with the year alone, while "seen" has none; the registered name
  // is the property's name plus a suffix.
  OPERATION("releasedExtendedAttributes:", releasedExtendedAttributes)
  void postInit() override {
    super::postInit();
    // This default makes a null title after loading meaningful: it shows that the null was
    // restored.
    setTitle("untitled");
  }
};
IMPLEMENT(StoredRecord)

// Opens the store that all tests of the program share, in a home folder that outlives the tests.
void openStore() {
  // The reference is bound to a heap object that isn't deleted, so the manager stays alive until
  // the program ends. Being static, it is initialized on the first call alone.
  [[maybe_unused]] static auto& once = *new Ref<QWCoreDataManager>([] {
    auto previousBundle = NSBundle::mainBundle();
    Home home;
    home.write("Info.plist", "<plist><dict><key>CFBundleName</key><string>Tests</string></dict></plist>");
    NSBundle::setMainBundle(NSBundle::bundleWithPath(home.path));
    auto manager = QWStore::storeCoreDataManager();
    // The result doesn't matter: the context is asked for while the bundle named Tests is still
    // the main one.
    manager->objectContext()->hasChanges();
    NSBundle::setMainBundle(previousBundle);
    return manager;
  }());
}

class ObjectStore : public testing::Test {
 protected:
  ObjectStore() {
    openStore();
    static int tests = 0;
    name = format("domain %d", ++tests);
    store = QWStore::storeWithDomainName(name);
  }
  Dictionary valuesOf(const String& item) {
    return as<NSDictionary>(store->fetchAttributesWithNamesForItemNamedResultType(nullptr, item, 1));
  }
  String name;
  Ref<QWStore> store;
};

TEST_F(ObjectStore, KeepsNamedValuesInDomains) {
  EXPECT_EQ(QWStore::storeWithDomainName(name), store);
  auto itemName = store->insertAttributesWithValuesForNamesForItemNamed(dictionaryOf({{"film", "Alba"}}), nullptr);
  EXPECT_EQ(itemName->length(), 36u);
  // The second call adds to the item instead of replacing it, so "film" stays. The boxed number
  // reads back as an empty array.
  store->insertAttributesWithValuesForNamesForItemNamed(dictionaryOf({{"second", "12"}, {"count", box(3)}}), itemName);
  EXPECT_TRUE(valuesOf(itemName)->isEqual(dictionaryOf({{"film", "Alba"}, {"second", "12"}, {"count", arrayOf()}})))
      << valuesOf(itemName)->description()->utf8();
  EXPECT_EQ(store->countItems(), 1u);
  auto otherStore = QWStore::storeWithDomainName("elsewhere");
  EXPECT_EQ(otherStore->countItems(), 0u);
  otherStore->insertAttributesWithValuesForNamesForItemNamed(dictionaryOf({{"film", "Notte"}}), itemName);
  EXPECT_TRUE(equal(valuesOf(itemName)["film"], "Alba")) << "the other domain has its own item of this name";

  for (auto item : {"b", "a", "c"}) store->insertAttributesWithValuesForNamesForItemNamed(dictionaryOf({}), item);
  // Items come oldest first: the one with the generated name, then "b" and "a", with "c" cut off
  // by the limit.
  auto oldest = store->fetchItemsWithLimit(3);
  ASSERT_EQ(oldest->count(), 3u);
  EXPECT_TRUE(as<QWItem>(oldest[1])->name()->isEqualToString("b"));
  EXPECT_EQ(store->fetchItemsWithNames(arrayOf("a", "c", "x"))->count(), 2u);
  auto removedItem = as<QWItem>(oldest[0]);
  auto value = removedItem->attributeNamedCreateIfNotFound("film", false);
  store->removeItemsWithNames(arrayOf(itemName, "a"));
  EXPECT_TRUE(value->isDeleted()) << "the attributes of an item are removed with it";
  // The removed item is still referenced here. Writing to it or asking it to create an attribute
  // must not bring it back, so "b" and "c" are the two items left.
  removedItem->updateAttributes(dictionaryOf({{"film", "Brume"}, {"seen", arrayOf(oldest[1])}}));
  EXPECT_FALSE(removedItem->attributeNamedCreateIfNotFound("film", true));
  EXPECT_EQ(store->countItems(), 2u);
  EXPECT_EQ(store->fetchAttributesWithFormatArguments("item.domain == %@", nullptr)->count(), 0u);
}

TEST_F(ObjectStore, SavesRecordsThatReferToEachOther) {
  auto alba = make<StoredRecord>(), brume = make<StoredRecord>();
  alba->setTitle("Alba");
  alba->setYear(1960);
  alba->setNotes(dictionaryOf({{"a", "b"}}));
  alba->setAnything("c");
  alba->setSequel(brume);
  // The records refer to each other and alba also to itself, so saving has to stop at a record
  // that it has already met; the result is two items.
  alba->setActors(arrayOf(brume, alba));
  brume->setSequel(alba);
  saveObjectToDomainNamed(alba, name);
  EXPECT_EQ(store->countItems(), 2u);
  brume->setTitle(nullptr);
  // This save writes the null title of brume. The items stay in their first domain although
  // another one is named, so the count here is still 2.
  saveObjectToDomainNamedRecursive(alba, "another", true);  // their existing items are written again
  EXPECT_EQ(store->countItems(), 2u);
  EXPECT_EQ(itemsWithClassWithPropertiesAndValuesInDomainNamed(
                StoredRecord::theClass(), dictionaryOf({{"year", box(1960)}, {"title", "Alba"}}), name)
                ->count(),
            1u);

  auto id = alba->uniqueId(), other = brume->uniqueId();
  EXPECT_EQ(loadObjectWithUniqueId(id), alba);
  // The sequels and actors form reference cycles that would keep both records alive. They are cut
  // so that the next load has to build the records from the store.
  for (auto& film : {alba, brume}) film->setSequel(nullptr);
  alba->setActors(nullptr);
  alba = brume = nullptr;
  ASSERT_FALSE(objectWithUniqueId(id));

  auto loaded = as<StoredRecord>(loadObjectWithUniqueId(id));
  ASSERT_TRUE(loaded);
  EXPECT_TRUE(loaded->title()->isEqualToString("Alba"));
  EXPECT_EQ(loaded->year(), 1960);
  ASSERT_TRUE(loaded->sequel());
  EXPECT_EQ(loaded->sequel()->sequel(), loaded);
  EXPECT_FALSE(loaded->sequel()->title()) << "the title was removed before the record was saved";
  EXPECT_EQ(loaded->actors()->count(), 2u);

  // Removes the item of this record alone and leaves that of its sequel. The cycles are then cut
  // again so that the loaded records are freed.
  removeObjectFromDomainNamed(loaded, name);
  EXPECT_EQ(store->countItems(), 1u);
  loaded->sequel()->setSequel(nullptr);
  loaded->setActors(nullptr);
}

TEST_F(ObjectStore, LogsWhatCannotBeSaved) {
  auto alba = make<StoredRecord>(), brume = make<StoredRecord>();
  alba->setUniqueId("alba");
  // A string is no record, so it is dropped from the actors with a log entry, while brume becomes
  // an item beside alba.
  alba->setActors(arrayOf("Ada", brume));
  alba->setNotes(dictionaryOf({{"a", "b"}}));
  Log log;
  saveObjectToDomainNamed(alba, name);
  EXPECT_TRUE(log.has("\"actors\" of StoredRecord alba is saved without its NSString"));
  EXPECT_TRUE(log.has("\"notes\" of StoredRecord alba can't be saved"));
  EXPECT_EQ(store->countItems(), 2u) << "the other actor is saved";
}

TEST_F(ObjectStore, KeepsTheTimeOfDayUnlessAPropertyDeclaresAFormat) {
  // The moment is five seconds past noon in UTC, so a lost time of day would show, and it is far
  // enough from New Year to give 2015 in every time zone.
  auto moment = NSDate::dateWithTimeIntervalSince1970(1427889605);
  auto record = make<StoredRecord>();
  record->setSeen(moment);
  record->setReleased(moment);
  saveObjectToDomainNamed(record, name);
  auto id = record->uniqueId();
  auto attribute = [&](const char* attributeName) {
    return itemWithUniqueIdInDomainNamed(id, name)->attributeNamedCreateIfNotFound(attributeName, false);
  };
  EXPECT_EQ(attribute("released")->value()->utf8(), "2015");
  record = nullptr;
  EXPECT_TRUE(equal(as<StoredRecord>(loadObjectWithUniqueId(id))->seen(), moment));
  attribute("seen")->setValue("2014-05-06");  // the format in which earlier versions stored dates
  auto formerDate = as<StoredRecord>(loadObjectWithUniqueId(id))->seen();
  EXPECT_TRUE(formerDate && equal(stringFromDateWithDateFormat(formerDate, "yyyy-MM-dd"), "2014-05-06"));
}

TEST_F(ObjectStore, StoresLongChainsOfRecords) {
  // Saving, releasing and loading all have to cope with a chain of 1,000 records; the loop below
  // starts at 1 because the first record exists already.
  constexpr int count = 1'000;
  auto first = make<StoredRecord>();
  for (int i = 1; i < count; ++i) {
    auto next = first;
    first = make<StoredRecord>();
    first->setSequel(next);
  }
  saveObjectToDomainNamed(first, name);
  auto id = first->uniqueId();
  first = nullptr;
  int length = 0;
  for (auto record = as<StoredRecord>(loadObjectWithUniqueId(id)); record; record = record->sequel()) ++length;
  EXPECT_EQ(length, count);
}

class StoreFile : public testing::Test {
 protected:
  StoreFile() {
    home.write("Info.plist", "<plist><dict><key>CFBundleName</key><string>Films</string></dict></plist>");
    NSBundle::setMainBundle(NSBundle::bundleWithPath(home.path));
    documents = NSSearchPathForDirectory(NSDocumentDirectory)->stringByAppendingPathComponent("Films.sqlite");
    library = QWCoreDataManager::storeURLWithNameType("Films", NSSQLiteStoreType)->path();
  }
  // Runs before the members are destroyed, so the main bundle is put back while the home object
  // still exists.
  ~StoreFile() override { NSBundle::setMainBundle(previousBundle); }
  Ref<QWCoreDataManager> open() {
    // The reference that new creates is taken over, not added to. Each call makes a manager of its
    // own, unlike the shared one above.
    auto manager = Ref<QWCoreDataManager>::adopt(new QWCoreDataManager);
    manager->initWithModelURL(nullptr);
    return manager;
  }
  static void insert(const Ref<QWCoreDataManager>& manager) {
    insertNewObjectForEntityForName(manager->objectContext(), "QWDomain");
  }
  static uint64_t count(const Ref<QWCoreDataManager>& manager) {
    return countObjectsForEntityForNamePredicate(manager->objectContext(), "QWDomain", nullptr);
  }
  bool exists(const String& path) { return NSFileManager::defaultManager()->fileExistsAtPath(path); }

  Ref<NSBundle> previousBundle = NSBundle::mainBundle();
  Home home;
  String documents, library;
};

TEST_F(StoreFile, IsSavedWhenTheApplicationEntersTheBackground) {
  insert(open());  // its changes are never saved
  {
    auto manager = open();
    EXPECT_EQ(count(manager), 0u);
    insert(manager);
    // The manager must react to this notification by saving, which leaves its context without
    // changes.
    NSNotificationCenter::defaultCenter()->postNotificationNameObject(UIApplicationDidEnterBackgroundNotification,
                                                                      UIApplication::sharedApplication());
    EXPECT_FALSE(manager->objectContext()->hasChanges());
  }
  EXPECT_EQ(count(open()), 1u);
}

TEST_F(StoreFile, IsMovedFromTheDocumentsOnce) {
  auto write = [&](const String& path, const char* text) { make<NSData>(text)->writeToFileAtomically(path); };
  auto journal = [](const String& path) { return path->stringByAppendingString("-journal"); };
  insert(open());
  {
    // The block releases this manager before the file is moved. One domain is saved; the one
    // inserted above went with its manager.
    auto manager = open();
    insert(manager);
    manager->save();
  }
  auto files = NSFileManager::defaultManager();
  files->moveItemAtPathToPath(library, documents);
  write(journal(documents), "");
  // Opening finds no file in the library folder, so it takes the one from the documents and leaves
  // neither that file nor its journal there.
  EXPECT_EQ(count(open()), 1u);
  EXPECT_FALSE(exists(documents));
  EXPECT_FALSE(exists(journal(documents)));
  // Now the library has a file, so the one in the documents is left alone.
  write(documents, "another one");
  EXPECT_EQ(count(open()), 1u);
  EXPECT_TRUE(exists(documents));
}

TEST_F(StoreFile, IsRenamedWhenItIsDamaged) {
  make<NSData>(std::string(5000, 'x'))->writeToFileAtomically(library);
  Log log;
  auto manager = open();
  EXPECT_EQ(count(manager), 0u);
  EXPECT_TRUE(log.has("Unresolved error"));
  // The damaged file is kept under another name with its full 5,000 bytes, and an empty store
  // takes its place.
  EXPECT_EQ(NSData::dataWithContentsOfFile(library->stringByAppendingString(".damaged"))->length(), 5000u);
  insert(manager);
  manager->save();

  auto second = open();  // the file is in use, so this store doesn't write its changes
  insert(second);
  second->save();
  // Both managers are released before the file is opened again; it holds the domain of the first
  // manager, not that of the second.
  second = manager = nullptr;
  EXPECT_EQ(count(open()), 1u);
}

TEST_F(StoreFile, ReportsSeveralMatchesWhereOneIsExpected) {
  auto manager = open();
  auto context = manager->objectContext();
  auto predicate = NSPredicate::predicateWithFormat("name == 'a'");
  auto find = [&](bool create, bool* wasCreated) {
    return as<QWDomain>(fetchObjectForEntityForNamePredicateCreateIfNotFoundWasCreated(context, "QWDomain", predicate,
                                                                                       create, wasCreated));
  };
  bool wasCreated = true;
  // Without a match and without creation the flag is left as it was, which its initial true makes
  // visible.
  EXPECT_FALSE(find(false, &wasCreated));
  EXPECT_TRUE(wasCreated);
  auto domain = find(true, &wasCreated);
  EXPECT_TRUE(wasCreated && domain->createdAt());
  domain->setName("a");
  EXPECT_EQ(find(true, &wasCreated), domain);
  EXPECT_FALSE(wasCreated);
  as<QWDomain>(insertNewObjectForEntityForName(context, "QWDomain"))->setName("a");
  Log log;
  // Two matches give null and a log entry even though creation is allowed; the pointer to the flag
  // may be null.
  EXPECT_FALSE(find(true, nullptr));
  EXPECT_TRUE(log.has("Expected 1 object of type QWDomain but got 2 [name == 'a']"));
}

}  // namespace
