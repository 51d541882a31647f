// An object that a store keeps. Its class declares the properties that its entity describes:
//
//   class Film : public NSManagedObject {
//     OBJECT(Film, NSManagedObject)
//     MANAGED(String, title, setTitle)
//     MANAGED(Ref<Studio>, studio, setStudio)  // a relation is written on its side to one
//     READONLY(Ref<NSSet>, roles)              // answers related("roles")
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
  Ref<NSManagedObjectContext> managedObjectContext() const;  // empty once it is deleted
  const NSEntityDescription& entity() const { return *entity_; }
  int64_t objectID() const { return id_; }  // within its entity
  bool isDeleted() const { return !context_; }

  void dealloc() override;

 protected:
  Object valueNamed(Key name) const;
  void setValueNamed(const Object& value, Key name);
  Ref<NSSet> relatedObjects(Key name) const;  // those that lead back to this object, as they are now

 private:
  friend class NSManagedObjectContext;
  struct Slot {
    Object value;        // of an attribute; of a relation to many once it was looked up
    int64_t target = 0;  // of a relation to one. Only the side to many owns, so that no circle closes.
  };
  Ref<NSMutableSet> loadedInverseSet(const NSPropertyDescription& relation) const;

  NSManagedObjectContext* context_ = nullptr;
  const NSEntityDescription* entity_;
  int64_t id_ = 0;
  bool isChanged_ = false, isWritten_ = true;  // since the last save; into the database
  std::vector<Slot> slots_;
};
