// A small store of films and studios, in a file or in memory.
#pragma once
#include "platform/CoreData/NSManagedObjectContext.h"
#include "tests/Folder.h"

class StoredStudio : public NSManagedObject {
  OBJECT(StoredStudio, NSManagedObject)
  MANAGED(String, name, setName)
  READONLY(Ref<NSSet>, films)
};
class StoredFilm : public NSManagedObject {
  OBJECT(StoredFilm, NSManagedObject)
  MANAGED(String, title, setTitle)
  MANAGED(Date, shown, setShown)
  MANAGED(Ref<StoredStudio>, studio, setStudio)
};

class Library {
 public:
  explicit Library(const String& file) {
    auto model = NSManagedObjectModel::modelWithContentsOfURL(NSURL::fileURLWithPath("/Library.momd"));
    auto store = make<NSPersistentStoreCoordinator>(model);
    isOpen = store->addPersistentStoreWithTypeConfigurationURLOptionsError(
        file ? NSSQLiteStoreType : NSInMemoryStoreType, nullptr, file ? NSURL::fileURLWithPath(file) : nullptr, nullptr,
        &error);
    context->setPersistentStoreCoordinator(store);
  }
  Ref<StoredFilm> film(const String& title, const Ref<StoredStudio>& studio = nullptr) {
    auto film = as<StoredFilm>(context->insertNewObjectForEntityForName("StoredFilm"));
    film->setTitle(title);
    film->setStudio(studio);
    return film;
  }
  Ref<StoredStudio> studio(const String& name) {
    auto studio = as<StoredStudio>(context->insertNewObjectForEntityForName("StoredStudio"));
    studio->setName(name);
    return studio;
  }
  Ref<NSFetchRequest> request(Key entity, const Ref<NSPredicate>& predicate = nullptr) {
    auto request = make<NSFetchRequest>();
    request->entity = context->persistentStoreCoordinator()->managedObjectModel()->entityNamed(entity);
    request->setPredicate(predicate);
    return request;
  }
  Array fetch(Key entity, const Ref<NSPredicate>& predicate = nullptr) {
    return context->executeFetchRequestError(request(entity, predicate), &error);
  }

  Ref<NSManagedObjectContext> context = make<NSManagedObjectContext>();
  Ref<NSError> error;
  bool isOpen;
};
