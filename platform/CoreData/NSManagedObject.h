// An object that is saved in a store. Its class declares the properties that its entity describes:
//
//   class Film : public NSManagedObject {
//     OBJECT(Film, NSManagedObject)
//     MANAGED(String, title, setTitle)
//     MANAGED(Ref<Studio>, studio, setStudio)  // only the to-one side of a relation can be set
//     READONLY(Ref<NSSet>, roles)              // returns relatedObjects("roles")
//   };
#pragma once
#include "platform/CoreData/NSEntityDescription.h"
#include "platform/Runtime/Runtime.h"

class NSManagedObjectContext;
class NSSet;
class NSMutableSet;

#define MANAGED(Type, name, setName)                                                      \
  virtual Read<Type> name() const { return Read<Type>::known(valueNamed(#name).root()); } \
  virtual void setName(Read<Type> value) { setValueNamed(value, #name); }                 \
  DESCRIBED(Type, name, setName, 0)

class NSManagedObject : public NSObject {
  OBJECT(NSManagedObject, NSObject)
  NSManagedObject();
  // Returns null once the object has been deleted or the context destroyed.
  Ref<NSManagedObjectContext> managedObjectContext() const;
  const NSEntityDescription& entity() const { return *entity_; }
  int64_t objectID() const { return id_; }  // unique within the entity
  bool isDeleted() const { return !context_; }

  void dealloc() override;

 protected:
  Object valueNamed(Key name) const;
  void setValueNamed(const Object& value, Key name);
  Ref<NSSet> relatedObjects(Key name) const;  // returns the current objects of a to-many relation

 private:
  friend class NSManagedObjectContext;
  struct Slot {
    Object value;        // the value of an attribute, or the objects of a to-many relation once they have been fetched
    int64_t target = 0;  // the objectID of a to-one relation; the object isn't owned
  };
  Ref<NSMutableSet> inverseSetIfLoaded(const NSPropertyDescription& relation) const;

  NSManagedObjectContext* context_ = nullptr;
  const NSEntityDescription* entity_;
  int64_t id_ = 0;
  // Whether the object has changed since the last save, and whether the database has its latest changes.
  bool isChanged_ = false, isWritten_ = true;
  std::vector<Slot> slots_;
};
