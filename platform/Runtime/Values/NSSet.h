// A set of objects, none of which are equal. Loops visit them in the order of their insertion.
#pragma once
#include "platform/Runtime/Values/HashedList.h"

class NSSet : public NSObject {
  OBJECT(NSSet, NSObject)
  void init() override {}
  void init(const Array& objects);

  size_t count() const { return entries_.count(); }
  bool containsObject(const Object& object) const { return entries_.find(object); }
  Object member(const Object& object) const;  // returns the object in the set that is equal to this one
  Object anyObject() const { return count() ? entries_.begin()->key : Object(); }
  Array allObjects() const;

  // Visits all objects: for (auto& object : set). The set must not change meanwhile.
  class Iterator {
   public:
    explicit Iterator(HashedList::Iterator at) : at_(at) {}
    const Object& operator*() const { return at_->key; }
    Iterator& operator++() {
      ++at_;
      return *this;
    }
    friend bool operator==(const Iterator&, const Iterator&) = default;

   private:
    HashedList::Iterator at_;
  };
  Iterator begin() const { return Iterator(entries_.begin()); }
  Iterator end() const { return Iterator(entries_.end()); }

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override;
  Object mutableCopy() const override;

 protected:
  HashedList entries_;
};

class NSMutableSet : public NSSet {
  OBJECT(NSMutableSet, NSSet)
  void addObject(const Object& object);
  void addObjectsFromArray(const Array& objects);
  void removeObject(const Object& object) { entries_.remove(entries_.find(object)); }
  void removeAllObjects() { auto removed = std::exchange(entries_, {}); }
  Object copy() const override;
};
