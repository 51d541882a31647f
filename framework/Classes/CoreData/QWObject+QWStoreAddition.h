// Saves model objects in the object store and loads them again:
//
//   saveObjectToDomainNamed(recipe, "recipes");
//   for (auto& item : QWStore::storeWithDomainName("recipes")->fetchItems()) {
//     auto id = as<QWItem>(item)->propertyListRepresentation()["uniqueId"];
//     if (auto saved = as<Recipe>(loadObjectWithUniqueId(as<NSString>(id)))) recipes->addObject(saved);
//   }
//
// The domain also contains the objects that the recipes refer to, such as their ingredients.
// Lists may only contain objects of QWObject, and their order isn't saved. Values that can't be saved are logged.
#pragma once
#include "framework/Classes/Foundation/Public/Document/ModelObjectRegistry.h"

class QWObject;

// Saves the object as it is now. After a change, it has to be saved again. Objects that it refers to are saved too if
// they aren't in the store yet, or in any case if `recursive` is true. All this is only written to the disk when
// `QWStore::storeCoreDataManager()` saves, for example at the end of the program.
void saveObjectToDomainNamed(const Ref<QWObject>& object, const String& domain);
void saveObjectToDomainNamedRecursive(const Ref<QWObject>& object, const String& domain, bool recursive);
// Removes the object from the store, but not the objects that it refers to.
void removeObjectFromDomainNamed(const Ref<QWObject>& object, const String& domain);

// Returns the object if it is in memory, otherwise creates it from the stored attributes.
Object loadObjectWithUniqueId(const String& uniqueId);
