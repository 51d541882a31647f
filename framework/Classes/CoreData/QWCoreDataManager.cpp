#include "framework/Classes/CoreData/QWCoreDataManager.h"

#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QWCoreDataManager)

// ---- the store file

// The journal is a file next to the store. If the store was not closed properly, SQLite needs it to repair the store.
static constexpr char journalSuffix[] = "-journal";

static Ref<NSURL> storeURLInFolder(const String& folder, const String& name, const String& type) {
  bool isSQLite = type->isEqualToString(NSSQLiteStoreType);
  if (!isSQLite && !type->isEqualToString(NSBinaryStoreType)) assertionFailure(format("Unsupported %@", type)->utf8());
  return NSURL::fileURLWithPath(
      folder->stringByAppendingPathComponent(name)->stringByAppendingPathExtension(isSQLite ? "sqlite" : "db"));
}
Ref<NSURL> QWCoreDataManager::storeURLWithNameType(const String& name, const String& type) {
  auto folder = NSSearchPathForDirectory(NSLibraryDirectory)->stringByAppendingPathComponent("com.gloamridge.brenvold");
  NSFileManager::defaultManager()->createDirectoryAtPathWithIntermediateDirectories(folder);
  return storeURLInFolder(folder, name, type);
}

// Moves the journal before the store. Otherwise, if the program ended in between, the next start would open the moved
// store without its journal.
static void moveStore(const String& from, const String& to) {
  auto files = NSFileManager::defaultManager();
  auto sourceJournal = from->stringByAppendingString(journalSuffix),
       targetJournal = to->stringByAppendingString(journalSuffix);
  if (files->fileExistsAtPath(sourceJournal)) {
    files->removeItemAtPath(targetJournal);  // left over from a store that was deleted
    files->moveItemAtPathToPath(sourceJournal, targetJournal);
  }
  files->moveItemAtPathToPath(from, to);
}
// Earlier versions stored the file in the documents folder.
static void migrateFromDocumentToLibraryFolderIfNeeded(const String& name) {
  auto files = NSFileManager::defaultManager();
  auto library = QWCoreDataManager::storeURLWithNameType(name, NSSQLiteStoreType)->path();
  auto documents = storeURLInFolder(NSSearchPathForDirectory(NSDocumentDirectory), name, NSSQLiteStoreType)->path();
  if (!files->fileExistsAtPath(library) && files->fileExistsAtPath(documents)) moveStore(documents, library);
}

// ---- initialization

void QWCoreDataManager::initWithModelURL(const Ref<NSURL>& modelURL) {
  auto name = as<NSString>(NSBundle::mainBundle()->objectForInfoDictionaryKey("CFBundleName"));
  if (!name) name = "Store";  // the program has no bundle
  migrateFromDocumentToLibraryFolderIfNeeded(name);
  init(storeURLWithNameType(name, NSSQLiteStoreType), modelURL, NSSQLiteStoreType,
       dictionaryOf({{NSMigratePersistentStoresAutomaticallyOption, box(true)},
                     {NSInferMappingModelAutomaticallyOption, box(true)}}));
}
void QWCoreDataManager::init(const Ref<NSURL>& storeURL, const Ref<NSURL>& modelURL, const String& storeType,
                             const Dictionary& options) {
  setStoreURL(storeURL);
  setModelURL(modelURL);
  setStoreType(storeType);
  setStoreOptions(options);
  for (auto notice : {UIApplicationWillTerminateNotification, UIApplicationDidEnterBackgroundNotification})
    NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(self(), "applicationWillTerminate:", notice,
                                                                         UIApplication::sharedApplication());
}

Ref<NSManagedObjectModel> QWCoreDataManager::objectModel() const {
  auto& model = const_cast<QWCoreDataManager*>(this)->model_;
  if (!model)
    model = modelURL() ? NSManagedObjectModel::modelWithContentsOfURL(modelURL())
                       : NSManagedObjectModel::mergedModelFromBundles();
  return model;
}
Ref<NSPersistentStoreCoordinator> QWCoreDataManager::persistentStoreCoordinator() const {
  if (!coordinator_) const_cast<QWCoreDataManager*>(this)->openStore();
  return coordinator_;
}
Ref<NSManagedObjectContext> QWCoreDataManager::objectContext() const {
  auto& context = const_cast<QWCoreDataManager*>(this)->context_;
  if (!context) {
    context = make<NSManagedObjectContext>();
    context->setPersistentStoreCoordinator(persistentStoreCoordinator());
  }
  return context;
}

// ---- opening and saving

static void reportUnresolved(const Ref<NSError>& error) {
  assertionFailure(format("Unresolved error %@, %@", error, error->userInfo())->utf8());
}
static void moveDamagedStoreAside(const String& store) {
  auto files = NSFileManager::defaultManager();
  auto newPath = store->stringByAppendingPathExtension("damaged");
  for (int i = 2; files->fileExistsAtPath(newPath); ++i) newPath = format("%@.damaged%d", store, i);
  moveStore(store, newPath);
}

// A damaged store file is renamed and replaced by a new one. If the file can't be opened for another reason, the
// objects are only kept in memory until the program ends.
void QWCoreDataManager::openStore() {
  coordinator_ = make<NSPersistentStoreCoordinator>(objectModel());
  auto add = [&](const String& type, Ref<NSError>* error) {
    return coordinator_->addPersistentStoreWithTypeConfigurationURLOptionsError(type, nullptr, storeURL(),
                                                                                storeOptions(), error);
  };
  Ref<NSError> error;
  if (!storeURL()) return void(add(NSInMemoryStoreType, &error));
  if (add(storeType(), &error)) return;
  reportUnresolved(error);
  if (Database::isFileDamaged(*error)) {
    moveDamagedStoreAside(storeURL()->path());
    if (add(storeType(), &error)) return;
    reportUnresolved(error);
  }
  add(NSInMemoryStoreType, &error);
}

bool QWCoreDataManager::save(Ref<NSError>* error) {
  return !objectContext()->hasChanges() || objectContext()->save(error);
}
void QWCoreDataManager::save() {
  Ref<NSError> error;
  if (!save(&error)) reportUnresolved(error);
}
void QWCoreDataManager::applicationWillTerminate(const Ref<NSNotification>&) { save(); }
