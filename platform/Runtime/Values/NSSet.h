// Objects without order or doubles, told apart by equality. They are walked in their order of insertion.
#pragma once
#include "platform/Runtime/Values/HashedList.h"

class NSSet : public NSObject {
  OBJECT(NSSet, NSObject)
  void init() override {}
  void init(const Array& objects);

  size_t count() const { return entries_.count(); }
  bool containsObject(const Object& object) const { return entries_.find(object); }
  Object member(const Object& object) const;  // the equal one that is in the set
  Object anyObject() const { return count() ? entries_.begin()->key : Object(); }
  Array allObjects() const;

  // for (auto& object : set). It must not change while it is walked.
  class Iterator {
   public:
    explicit Walk(HashedList::Iterator at) : at_(at) {}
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
  void removeAllObjects() { auto gone = std::exchange(entries_, {}); }
  Object copy() const override;
};
