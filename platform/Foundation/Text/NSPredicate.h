// A question that is asked of objects.
#pragma once
#include "platform/Runtime/Values/Values.h"

// What a format says, for whoever asks the same of something else than objects.
struct NSComparison {
  enum Operator { Equal, Different, In, Matches };
  struct Operand {
    bool isPath = false;
    std::string path;  // empty for the object itself
    Object constant;
  };
  bool matchesAny = false;  // one of the values that the left side leads to is enough
  Operand left, right;
  Operator relation = Equal;
};
struct NSCondition {
  enum Kind { Compares, All, Any };
  Kind kind = Compares;
  std::vector<NSCondition> parts;  // of All and Any
  NSComparison comparison;
};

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
    return predicateWithFormatArgumentArray(format, arrayOf(orNull(box(arguments))...));
  }

  bool evaluateWithObject(const Object& object) const { return test_(object); }

  const NSCondition* condition() const { return condition_.get(); }  // null for a block

  // Predicates of one format with equal arguments are equal; others only to themselves.
  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override { return self(); }

 private:
  static Object orNull(const Object& argument) { return argument ? argument : NSNull::null(); }

  Test test_;
  std::shared_ptr<const NSCondition> condition_;
  String format_;
  Array arguments_;
};

Array filteredArrayUsingPredicate(const Array& array, const Ref<NSPredicate>& predicate);
