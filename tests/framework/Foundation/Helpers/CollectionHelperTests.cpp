/*
 * Exercises free functions over arrays, sets, predicates, errors, JSON and notifications by
 * comparing their results with literal values. Arrays are often flattened to comma-separated text,
 * which makes their order part of the comparison. Two small classes expose methods by selector
 * name: one supplies its own JSON text, the other records the notifications it receives.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Helpers/Collections/NSArray+Compare.h"
#include "framework/Classes/Foundation/Public/Helpers/Collections/NSArray+QWNSArrayAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Collections/NSPredicate+QWNSPredicateAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Collections/NSSet+QWNSSetAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectJSON.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectNotifications.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWAggregateError.h"

namespace {

std::string joined(const Array& array) { return array->componentsJoinedByString(",")->utf8(); }

TEST(ArrayAdditions, ReachElementsThatMayBeMissing) {
  auto none = arrayOf(), one = arrayOf("a"), three = arrayOf("a", "b", "c");
  // The whole chain is false only if each call gives null, including the second element of a
  // one-element array.
  EXPECT_FALSE(first(none) || last(none) || second(one) || first(nullptr) || reversedArray(nullptr));
  EXPECT_TRUE(equal(first(three), "a") && equal(second(three), "b") && equal(last(three), "c"));
  EXPECT_EQ(rest(none), none);
  EXPECT_EQ(rest(one)->count(), 0u);
  EXPECT_EQ(joined(rest(three)), "b,c");
  EXPECT_EQ(joined(reversedArray(three)), "c,b,a");
}

TEST(ArrayAdditions, ShuffleIntoEveryOrder) {
  std::set<std::string> orders;
  // Three elements have 3! = 6 orders. The loop ends once all have turned up, and the 1000
  // attempts keep it finite if the shuffle can't produce one of them.
  for (int i = 0; i < 1000 && orders.size() < 6; ++i) orders.insert(joined(shuffledArray(arrayOf("a", "b", "c"))));
  EXPECT_EQ(orders, (std::set<std::string>{"a,b,c", "a,c,b", "b,a,c", "b,c,a", "c,a,b", "c,b,a"}));
  EXPECT_EQ(shuffledArray(arrayOf())->count(), 0u);
}

TEST(ArrayAdditions, SearchAndCallTheirElements) {
  // The number 5 doesn't count as the string "5", although both print alike.
  EXPECT_TRUE(containsString(arrayOf(5, "5"), "5"));
  EXPECT_FALSE(containsString(arrayOf(5), "5"));
  EXPECT_TRUE(containsObjectWithPredicate(arrayOf(1, "a"), predicateForValidString()));
  // Sets are accepted as well. Neither element matches: 1 isn't a string and "" is too short.
  EXPECT_FALSE(containsObjectWithPredicate(make<NSSet>(arrayOf(1, "")), predicateForValidString()));
  // An element that doesn't respond to the selector gives NSNull, so results stay at the positions
  // of their elements.
  EXPECT_EQ(
      joined(arrayWithValuesByMakingObjectsPerformSelectorWithObject(arrayOf("a", 1), "uppercaseString", nullptr)),
      "A,<null>");
}

TEST(ArrayComparison, FindsAddedAndRemovedElements) {
  // The first call creates both sets and later calls add to them, so each expectation below
  // includes indexes from earlier comparisons.
  Ref<NSMutableIndexSet> added, removed;
  // Removed indexes refer to the first array, added ones to the second: "a" is at 0 in the first,
  // "d" at 2 in the second.
  compareToArrayAddedIndexSetRemovedIndexSet(arrayOf("a", "b", "c"), arrayOf("b", "c", "d"), added, removed);
  EXPECT_TRUE(equal(removed, make<NSIndexSet>(0)) && equal(added, make<NSIndexSet>(2)));
  // Losing one of two equal elements is not a removal, so both counts stay at 1 from the first
  // call.
  compareToArrayAddedIndexSetRemovedIndexSet(arrayOf("a", "a"), arrayOf("a"), added, removed);
  EXPECT_TRUE(removed->count() == 1 && added->count() == 1);
  // Index 0 joins the 2 kept from the first comparison.
  compareToArrayAddedIndexSetRemovedIndexSet(arrayOf(), arrayOf("a"), added, removed);
  EXPECT_EQ(added->description()->utf8(), "{0, 2}");
  compareToArrayAddedIndexSetRemovedIndexSet(arrayOf("a", "b"), nullptr, added, removed);  // null counts as empty
  EXPECT_EQ(removed->count(), 2u);
}

TEST(ValidationPredicates, CheckTheirBounds) {
  struct Case {
    Ref<NSPredicate> predicate;
    Object value;
    bool valid;
  };
  // The range is a start and a length, so {1, 2} accepts 1 to 1 + 2 = 3 with both ends included.
  auto range = predicateForFloatInRange({1, 2}), text = predicateForValidString();
  // The maximum is exclusive: with 3, "ab" passes and "abc" doesn't.
  auto two = predicateForValidStringWithMaximumLength(3);
  for (auto& c : {Case{range, box(1), true},
                  {range, box(2.5), true},
                  {range, box(3), true},
                  {range, box(0.99), false},
                  {range, box(3.01), false},
                  {range, "2", false},
                  {range, nullptr, false},
                  {text, "a", true},
                  {text, "", false},
                  {text, box(1), false},
                  {two, "ab", true},
                  {two, "abc", false},
                  {two, "", false}})
    EXPECT_EQ(c.predicate->evaluateWithObject(c.value), c.valid) << format("%@", c.value)->utf8();
}

TEST(AggregatedError, CollectsFailuresUnderTheFirstCode) {
  auto error = aggregateError(nullptr, "QWMappingErrorDomain", 1, "no title");
  // A later failure is appended to the existing error, which keeps its first code, 1. Null details
  // leave their key out of the entry.
  EXPECT_EQ(aggregateError(error, "QWMappingErrorDomain", 2, nullptr), error);
  EXPECT_TRUE(equal(error->domain(), "QWMappingErrorDomain") && error->code() == 1);
  auto failures = as<NSArray>(error->userInfo()[QWErrorsKey]);
  EXPECT_TRUE(equal(failures, arrayOf(dictionaryOf({{QWErrorCodeKey, box(1)}, {QWErrorDetailsKey, "no title"}}),
                                      dictionaryOf({{QWErrorCodeKey, box(2)}}))));
  // An error made directly, without a list of failures, is also handed back rather than replaced.
  auto other = make<NSError>("d", 3);
  EXPECT_EQ(aggregateError(other, "d", 4, nullptr), other);
}

class Station : public NSObject {  // has a JSON representation of its own
  OBJECT(Station, NSObject)
  String JSONRepresentation() { return "\"on air\""; }
  // The returned text goes into the output unchanged, so it has to bring its own quotes.
  OPERATION("JSONRepresentation", JSONRepresentation)
};
IMPLEMENT(Station)

TEST(JSON, CanBeReadAfterWriting) {
  auto values = dictionaryOf(
      {{"a \"b\"\\", arrayOf(1, NSNull::null(), true, 0.5)}, {"text\n\x01\té", "x\ny"}, {box(7), make<Station>()}});
  auto text = JSONRepresentation(*values);
  EXPECT_EQ(text->utf8(), R"({"a \"b\"\\":[1,null,1,0.5],"text\n\u0001\té":"x\ny","7":"on air"})");
  auto back = as<NSDictionary>(objectFromJSONData(make<NSData>(text->utf8())));
  ASSERT_TRUE(back);
  EXPECT_TRUE(equal(back["text\n\x01\té"], "x\ny") && equal(back["a \"b\"\\"], values["a \"b\"\\"]));
  // JSON has no infinity, so null is written.
  EXPECT_EQ(JSONRepresentation(*Object(box(1 / 0.0)))->utf8(), "null");
  auto circle = make<NSMutableArray>();
  // The array contains itself directly and through an inner array. Both inner references become
  // null, which ends the recursion.
  circle->addObjectsFromArray(arrayOf(circle, arrayOf(circle), 1));
  EXPECT_EQ(JSONRepresentation(*circle)->utf8(), "[null,[null],1]");
  Array deep = arrayOf();
  for (int i = 0; i < 20'000; ++i) deep = arrayOf(deep);
  // No element is null here, so "[null]" shows that nesting is cut off at some depth instead of
  // being followed through all 20,000 levels.
  EXPECT_TRUE(JSONRepresentation(*deep)->containsString("[null]"));
  // Breaks the array's reference to itself, which would otherwise keep it alive.
  circle->removeAllObjects();
}

TEST(JSON, CanHaveTextAfterItsEnd) {
  auto read = [](const char* text, Ref<NSError>* error) { return objectFromJSONDataError(make<NSData>(text), error); };
  Ref<NSError> error;
  // Reading stops after the first complete value, so the text behind it is neither parsed nor
  // reported as an error.
  EXPECT_TRUE(equal(read("{\"a\": 1} // one\n and more", &error), dictionaryOf({{"a", box(1)}})));
  EXPECT_FALSE(error);
  EXPECT_FALSE(read("{\"a\": }", &error));
  EXPECT_TRUE(error);
}

// Appends the name and user info of each notification it receives, so one string shows their
// number, order and content.
class NotificationRecorder : public NSObject {
  OBJECT(NotificationRecorder, NSObject)
  void record(const Ref<NSNotification>& n) { lines += n->name()->utf8() + format(" %@;", n->userInfo())->utf8(); }
  OPERATION("record:", record)
  std::string lines;
};
IMPLEMENT(NotificationRecorder)

TEST(NotificationShortcuts, ObserveAnySenderUntilTheyAreRemoved) {
  auto recorder = make<NotificationRecorder>();
  observeNotificationNameSelector(recorder, "Changed", "record:");
  postNotificationNameUserInfo("sender", "Changed", dictionaryOf({{"a", "b"}}));
  postNotificationNameUserInfo("sender", "Other", nullptr);
  // The post after this must leave no trace, and neither does "Other", which was never observed:
  // one entry remains.
  unobserveNotifications(recorder);
  postNotificationNameUserInfo("sender", "Changed", nullptr);
  EXPECT_EQ(recorder->lines, "Changed {a = b};");
}

}  // namespace
