// A set of entities that refer to each other. Models are declared in code, with the name that their resource file would
// have:
//
//   static const bool declared = NSManagedObjectModel::declare("Films", {&film, &actor});
#pragma once
#include "platform/CoreData/NSEntityDescription.h"
#include "platform/Foundation/Web/NSURL.h"

class NSManagedObjectModel : public NSObject {
  OBJECT(NSManagedObjectModel, NSObject)
  using Entities = std::vector<const NSEntityDescription*>;

  static bool declare(const char* name, const Entities& entities);
  static Ref<NSManagedObjectModel> modelWithContentsOfURL(const Ref<NSURL>& url);  // null if no model has this name
  static Ref<NSManagedObjectModel> mergedModelFromBundles();  // contains the entities of all declared models

  const Entities& entities() const { return entities_; }
  const NSEntityDescription* entityNamed(Key name) const;  // null if there is no such entity

 private:
  Entities entities_;
};
