// A condition that can be tested for any object.
#pragma once
#include "platform/Runtime/Values/Values.h"

// A parsed format. CoreData translates it into a database query where possible, instead of testing each object.
struct NSComparison {
  enum Operator { Equal, Different, In, Matches };
  struct Operand {
    bool isPath = false;
    std::string path;  // empty for the object itself
    Object constant;
  };
  bool matchesAny = false;  // true if it is enough that one of the values at the left path fulfils the comparison
  Operand left, right;
  Operator relation = Equal;
};
struct NSCondition {
  enum Kind { Compares, All, Any };
  Kind kind = Compares;
  std::vector<NSCondition> parts;  // only for `All` and `Any`
  NSComparison comparison;
};

class NSPredicate : public NSObject {
  OBJECT(NSPredicate, NSObject)
  using Test = std::function<bool(const Object&)>;  // the object may be null

  static Ref<NSPredicate> predicateWithBlock(Test block);
  static Ref<NSPredicate> predicateWithValue(bool value);

  // The format consists of comparisons (= == != IN MATCHES), which are combined by AND, OR and parentheses. They
  // compare key paths, SELF, 'strings', numbers, and %@ for the next argument. For example, ANY films.title == 'Alba'
  // is true if at least one film has that title. An invalid format raises an exception.
  static Ref<NSPredicate> predicateWithFormatArgumentArray(const String& format, const Array& arguments);
  template <class... A>
  static Ref<NSPredicate> predicateWithFormat(const String& format, const A&... arguments) {
    return predicateWithFormatArgumentArray(format, arrayOf(orNull(box(arguments))...));
  }

  bool evaluateWithObject(const Object& object) const { return test_(object); }

  const NSCondition* condition() const { return condition_.get(); }  // null if the predicate was created with a block

  // Predicates are equal if they have the same format and equal arguments. One with a block is only equal to itself.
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
