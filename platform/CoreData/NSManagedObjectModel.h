// The entities that belong together. Models are declared in code, under the name that their resource would have:
//
//   static const bool declared = NSManagedObjectModel::declare("Films", {&film, &actor});
#pragma once
#include "platform/CoreData/NSEntityDescription.h"
#include "platform/Foundation/Web/NSURL.h"

class NSManagedObjectModel : public NSObject {
  OBJECT(NSManagedObjectModel, NSObject)
  using Entities = std::vector<const NSEntityDescription*>;

  static bool declare(const char* name, const Entities& entities);
  static Ref<NSManagedObjectModel> modelWithContentsOfURL(const Ref<NSURL>& url);  // empty when none has that name
  static Ref<NSManagedObjectModel> mergedModelFromBundles();                       // all that were declared

  const Entities& entities() const { return entities_; }
  const NSEntityDescription* entityNamed(Key name) const;  // null when it has none

 private:
  Entities entities_;
};
