// Lists of objects. A list can't contain null, so NSNull stands for a missing object.
#pragma once
#include "platform/Runtime/Runtime.h"
#include "platform/Runtime/Values/NSRange.h"

class NSPredicate;
using Comparison = std::function<int(const Object&, const Object&)>;

class NSArray : public NSObject {
  OBJECT(NSArray, NSObject)
  void init() override {}
  void init(std::vector<Object> objects);

  // Returns the objects. All functions that read the list use this one, so a subclass only has to override it. The list
  // must not change during a loop over it; if it might, loop over array->copied().
  virtual const std::vector<Object>& objects() const { return objects_; }
  auto begin() const { return objects().begin(); }
  auto end() const { return iteratedObjects().end(); }
  Array copied() const;

  size_t count() const { return objects().size(); }
  Object objectAtIndex(size_t index) const;  // throws an exception if there is no such index
  Object operator[](size_t index) const { return objectAtIndex(index); }
  Object firstObject() const { return count() ? objects().front() : Object(); }
  Object lastObject() const { return count() ? objects().back() : Object(); }
  Array objectsAtIndexes(const IndexSet& indexes) const;
  Array subarrayWithRange(NSRange range) const;

  bool containsObject(const Object& object) const { return indexOfObject(object) != NSNotFound; }
  uint64_t indexOfObject(const Object& object) const;             // compares values
  uint64_t indexOfObjectIdenticalTo(const Object& object) const;  // compares identity

  Array arrayByAddingObject(const Object& object) const;
  Array arrayByAddingObjectsFromArray(const Array& objects) const;
  Array sortedArrayUsingComparator(const Comparison& comparison) const;
  String componentsJoinedByString(Key separator) const;

  Object valueForKey(Key key) override;  // returns a list with the value of each element, or NSNull if it has none

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override;
  Object mutableCopy() const override;

 protected:
  // Returns the list over which a loop is running. A subclass that creates a new list in each call of `objects` returns
  // the latest one here, so that begin() and end() belong to the same list.
  virtual const std::vector<Object>& iteratedObjects() const { return objects(); }
  std::vector<Object> objects_;
};

// A subclass can store its objects anywhere by overriding `objects` and the first three functions, which then make all
// its edits.
class NSMutableArray : public NSArray {
  OBJECT(NSMutableArray, NSArray)
  virtual void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes);
  virtual void removeObjectsAtIndexes(const IndexSet& indexes);
  virtual void replaceObjectsAtIndexesWithObjects(const IndexSet& indexes, const Array& objects);

  void addObject(const Object& object);
  void addObjectsFromArray(const Array& objects);
  void insertObjectAtIndex(const Object& object, size_t index);
  void replaceObjectAtIndexWithObject(size_t index, const Object& object);
  void removeObjectAtIndex(size_t index);
  void removeLastObject();
  void removeAllObjects();
  void removeObject(const Object& object);             // removes all objects that are equal to this one
  void removeObjectIdenticalTo(const Object& object);  // removes this object wherever it occurs
  void setArray(const Array& objects);

  Object copy() const override;

 private:
  bool isExactlyMutableArray() const { return &isa() == &theClass(); }
};

// Returns a list of the given values, which are converted to objects: arrayOf(1, "two", view)
template <class... A>
Array arrayOf(const A&... values) {
  std::vector<Object> objects;
  objects.reserve(sizeof...(values));
  (objects.push_back(box(values)), ...);
  return make<NSArray>(std::move(objects));
}
