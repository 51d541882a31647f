// A question that is asked of objects.
#pragma once
#include "platform/Runtime/Values.h"

class NSPredicate : public NSObject {
  OBJECT(NSPredicate, NSObject)
  using Test = std::function<bool(const Object&)>;  // the object may be nothing

  static Ref<NSPredicate> predicateWithBlock(Test block);
  static Ref<NSPredicate> predicateWithValue(bool value);

  // Comparisons (= == != IN MATCHES) of key paths, SELF, 'texts', numbers and the arguments put in for %@, joined by
  // AND and OR, grouped by parentheses. ANY films.title == 'Alba' is true as soon as one film has that title. A format
  // that can't be read raises.
  static Ref<NSPredicate> predicateWithFormatArgumentArray(const String& format, const Array& arguments);
  template <class... A>
  static Ref<NSPredicate> predicateWithFormat(const String& format, const A&... arguments) {
    return predicateWithFormatArgumentArray(format, arrayOf(arguments...));
  }

  bool evaluateWithObject(const Object& object) const { return test_(object); }

  // Predicates of one format with equal arguments are equal; others only to themselves.
  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override { return self(); }

 private:
  Test test_;
  String format_;
  Array arguments_;
};

Array filteredArrayUsingPredicate(const Array& array, const Ref<NSPredicate>& predicate);
