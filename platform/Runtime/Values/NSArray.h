// Lists of objects. An empty reference has no place in them; NSNull stands for it.
#pragma once
#include "platform/Runtime/Runtime.h"
#include "platform/Runtime/Values/NSRange.h"

class NSPredicate;
using Comparison = std::function<int(const Object&, const Object&)>;

class NSArray : public NSObject {
  OBJECT(NSArray, NSObject)
  void init() override {}
  void init(std::vector<Object> objects);

  // Everything else reads through this one. The list must not change while it is walked:
  // for (auto& object : array), or over array->copied() where it might.
  virtual const std::vector<Object>& objects() const { return objects_; }
  auto begin() const { return objects().begin(); }
  auto end() const { return iteratedObjects().end(); }
  Array copied() const;

  size_t count() const { return objects().size(); }
  Object objectAtIndex(size_t index) const;  // a bad index raises
  Object operator[](size_t index) const { return objectAtIndex(index); }
  Object firstObject() const { return count() ? objects().front() : Object(); }
  Object lastObject() const { return count() ? objects().back() : Object(); }
  Array objectsAtIndexes(const IndexSet& indexes) const;
  Array subarrayWithRange(NSRange range) const;

  bool containsObject(const Object& object) const { return indexOfObject(object) != NSNotFound; }
  uint64_t indexOfObject(const Object& object) const;             // by equality
  uint64_t indexOfObjectIdenticalTo(const Object& object) const;  // by identity

  Array arrayByAddingObject(const Object& object) const;
  Array arrayByAddingObjectsFromArray(const Array& objects) const;
  Array sortedArrayUsingComparator(const Comparison& comparison) const;
  String componentsJoinedByString(Key separator) const;

  Object valueForKey(Key key) override;  // the list of the objects' values; nothing comes as NSNull

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override;
  Object mutableCopy() const override;

 protected:
  // A list that is gathered for whoever asks answers here the one that it gave last: the end belongs to the beginning.
  virtual const std::vector<Object>& iteratedObjects() const { return objects(); }
  std::vector<Object> objects_;
};

// The first three are the primitives: a subclass that overrides them and objects() is any list.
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
  void removeObject(const Object& object);             // every equal one
  void removeObjectIdenticalTo(const Object& object);  // every place of this one
  void setArray(const Array& objects);

  Object copy() const override;

 private:
  bool isPlainArray() const { return &isa() == &theClass(); }
};

// A list of what is given, each boxed: arrayOf(1, "two", view)
template <class... A>
Array arrayOf(const A&... values) {
  std::vector<Object> all;
  all.reserve(sizeof...(values));
  (all.push_back(box(values)), ...);
  return make<NSArray>(std::move(all));
}
