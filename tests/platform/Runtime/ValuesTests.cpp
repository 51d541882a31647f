#include <gtest/gtest.h>

#include <cmath>

#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values/Values.h"

namespace {

class Echo : public NSString {  // a string class that only implements the two required operations
  OBJECT(Echo, NSString)
  size_t length() const override { return text->length(); }
  char16_t characterAtIndex(size_t i) const override { return text->characterAtIndex(i); }
  String text = "";
};
IMPLEMENT(Echo)

std::string joined(const Array& parts) { return parts->componentsJoinedByString("|")->utf8(); }

TEST(Texts, CountInUtf16) {
  String t = "né😀";
  EXPECT_EQ(t->length(), 4u);
  EXPECT_EQ(t->characterAtIndex(2), 0xD83D);
  EXPECT_TRUE(equal(t->substringFromIndex(2), "😀"));
  EXPECT_THROW(t->substringWithRange({3, 2}), NSException);
  EXPECT_EQ(t->rangeOfString("😀"), (NSRange{2, 2}));
  EXPECT_EQ(String("aXbx")->rangeOfString("x", NSCaseInsensitiveSearch | NSBackwardsSearch), (NSRange{3, 1}));
  EXPECT_EQ(String("Straße X")->rangeOfString("x", NSCaseInsensitiveSearch), (NSRange{7, 1}));
  EXPECT_EQ(t->rangeOfString("x").location, NSNotFound);
  EXPECT_THROW(t->stringByReplacingCharactersInRangeWithString({UINT64_MAX, 2}, ""), NSException);
}

TEST(Texts, SubclassesBehaveLikeAnyString) {
  auto echo = make<Echo>();
  echo->text = "Été, 12";
  const std::string& before = echo->utf8();
  EXPECT_TRUE(equal(echo, "Été, 12") && equal(Object("Été, 12"), echo));
  EXPECT_EQ(echo->hash(), String("Été, 12")->hash());
  EXPECT_EQ(joined(echo->componentsSeparatedByString(", ")), "Été|12");
  EXPECT_EQ(dictionaryOf({{"Été, 12", "found"}})[echo]->description()->utf8(), "found");
  echo->text = "winter";
  EXPECT_TRUE(equal(echo->uppercaseString(), "WINTER"));
  EXPECT_EQ(before, "Été, 12");
}

TEST(Texts, SplitTrimAndReadNumbers) {
  EXPECT_EQ(joined(String(",a,,b")->componentsSeparatedByString(",")), "|a||b");
  EXPECT_TRUE(
      equal(String(" \t a b ")->stringByTrimmingCharactersInSet(NSCharacterSet::whitespaceCharacterSet()), "a b"));
  auto signs = NSCharacterSet::characterSetWithCharactersInString("(-");
  auto numbers = signs->united(NSCharacterSet::decimalDigitCharacterSet());
  EXPECT_TRUE(numbers->characterIsMember('(') && numbers->characterIsMember('7') && !signs->characterIsMember('7'));
  EXPECT_EQ(String("  -12x")->integerValue(), -12);
  EXPECT_EQ(String("99999999999999999999")->integerValue(), INT64_MAX);
  EXPECT_EQ(String("1.5e2km")->doubleValue(), 150);
  EXPECT_EQ(String("infinity")->doubleValue(), 0);
  EXPECT_EQ(String("-1e999")->doubleValue(), -INFINITY);
  EXPECT_EQ(String("+.5")->doubleValue(), 0.5);
  EXPECT_EQ(String("+-5")->integerValue(), 0);
  EXPECT_TRUE(String("YES")->boolValue() && !String("no")->boolValue() && String("007")->boolValue());
}

TEST(Texts, SplitPaths) {
  struct Case {
    const char *path, *last, *extension, *folder;
  };
  for (auto& c : {Case{"/tmp/a.txt", "a.txt", "txt", "/tmp"},
                  {"/tmp/dir/", "dir", "", "/tmp"},
                  {"a", "a", "", ""},
                  {"/", "/", "", "/"},
                  {".hidden", ".hidden", "", ""}}) {
    String path = c.path;
    EXPECT_EQ(path->lastPathComponent()->utf8(), c.last);
    EXPECT_EQ(path->pathExtension()->utf8(), c.extension);
    EXPECT_EQ(path->stringByDeletingLastPathComponent()->utf8(), c.folder);
  }
  EXPECT_TRUE(equal(String("/a/")->stringByAppendingPathComponent("/b"), "/a/b"));
}

TEST(Formats, WriteObjectsAndNumbers) {
  EXPECT_TRUE(equal(format("%@ %s %d %ld %lu", arrayOf(1, "b"), "c", -4, 5l, 6ul), "(1, b) c -4 5 6"));
  EXPECT_TRUE(
      equal(format("%02X|%5.2f|%g|%.0f|%c|%%|%@", 10, 1.005, 0.1, 2.5, 'x', nullptr), "0A| 1.00|0.1|2|x|%|(null)"));
  EXPECT_TRUE(equal(format("%2$@ %1$@ %@", "a", "b"), "b a a"));
  EXPECT_TRUE(equal(format("%@"), "(null)"));
  EXPECT_TRUE(equal(format("%-3@|%3@|%2$--3s|%.1@|%.-1@", "a", "b", "cd", "e"), "a  |  b|b  |c|"));
  for (auto pattern : {"%2000000000s", "%2000000000d", "%.2000000000d"}) EXPECT_EQ(format(pattern, 1)->length(), 511u);
}

TEST(Formats, WriteStructuresOfNumbers) {
  EXPECT_EQ(format("%@ %@", box(CGRectMake(0, -1.5, 320, 480)), box(NSRange{3, NSNotFound}))->utf8(),
            "{{0, -1.5}, {320, 480}} {3, 9223372036854775807}");
  int number = 7;
  EXPECT_EQ(boxBytes(&number, sizeof number, "{int}")->description()->utf8(), "<07000000>");
}
TEST(Numbers, PrintTheirExactValue) {
  auto text = [](const Object& n) { return n->description()->utf8(); };
  EXPECT_EQ(text(box(0.3f)), "0.3");
  EXPECT_EQ(text(box(0.1 + 0.2)), "0.30000000000000004");
  EXPECT_EQ(text(box(123456789012.0)), "123456789012");
  EXPECT_EQ(text(box(1e21)), "1000000000000000000000");
  EXPECT_EQ(text(box(true)), "1");
  EXPECT_EQ(text(box(UINT64_MAX)), "18446744073709551615");
  EXPECT_TRUE(equal(box(1), box(1.0)) && !equal(box(1), box(1.5)) && !equal(box(1ll << 53), box((1ll << 53) + 1)));
  EXPECT_TRUE(equal(box(NAN), box(NAN)) && !equal(box(NAN), box(1)));
  EXPECT_EQ(as<NSNumber>(box(NAN))->integerValue(), 0);
}

TEST(Boxes, ReferToObjectsWithoutRetainingThem) {
  Object object = make<NSMutableArray>();
  auto value = NSValue::valueWithNonretainedObject(object);
  size_t hash = value->hash();
  EXPECT_EQ(value->nonretainedObjectValue(), object);
  EXPECT_TRUE(equal(value, NSValue::valueWithNonretainedObject(object)));
  auto address = value->pointerValue();
  object = nullptr;
  EXPECT_FALSE(value->nonretainedObjectValue());
  EXPECT_EQ(value->hash(), hash);
  EXPECT_TRUE(equal(value, NSValue::valueWithPointer(address)));

  double eightBytes = 0.5;
  auto structure = make<NSValue>(&eightBytes, sizeof eightBytes, "{Length=d}");
  EXPECT_FALSE(structure->nonretainedObjectValue() || structure->pointerValue());
}

TEST(Dictionaries, KeepTheLastValueOfARepeatedKey) {
  for (int keys : {1, 4, 100}) {
    std::vector<HashedList::Entry> entries;
    for (int i = 0; i < 3 * keys; ++i) entries.push_back({box(i % keys), box(i), box(i % keys)->hash()});
    auto d = make<NSDictionary>(HashedList(std::move(entries)));
    EXPECT_EQ(int(d->count()), keys);
    for (int i = 0; i < keys; ++i) EXPECT_TRUE(equal(d->objectForKey(box(i)), box(2 * keys + i)));
  }
}

TEST(Dictionaries, KeepTheirOrderWhenKeysAreRemoved) {
  auto d = make<NSMutableDictionary>();
  for (int i = 0; i < 40; ++i) d->setObjectForKey(box(i), format("k%d", i));
  for (int i = 0; i < 40; ++i)
    if (i % 10) d->removeObjectForKey(format("k%d", i));
  d->setObjectForKey(box(7), "new");
  d->setObjectForKey(box(-10), "k10");
  EXPECT_EQ(d->description()->utf8(), "{k0 = 0; k10 = -10; k20 = 20; k30 = 30; new = 7}");
  EXPECT_FALSE(d["k1"]);
  EXPECT_EQ(d->count(), 5u);
  auto copy = d->copy();
  d->setDictionary(make<NSDictionary>());
  EXPECT_EQ(d->count(), 0u);
  EXPECT_EQ(as<NSDictionary>(copy)->count(), 5u);
  EXPECT_THROW(d->setObjectForKey(nullptr, "k"), NSException);
}

TEST(Lists, LiveAsLongAsALoopOverThem) {
  std::string text;
  for (auto& object : arrayOf("a", "b")) text += object->description()->utf8();
  for (auto& entry : dictionaryOf({{"c", "d"}})) text += entry.key->description()->utf8();
  EXPECT_EQ(text, "abc");
}

TEST(Lists, CanBeEditedAtIndexSets) {
  auto list = make<NSMutableArray>(std::vector<Object>{"b", "d"});
  list->insertObjectsAtIndexes(arrayOf("a", "c", "e"), make<NSIndexSet>(std::initializer_list<uint64_t>{0, 2, 4}));
  EXPECT_EQ(joined(list), "a|b|c|d|e");
  list->removeObjectsAtIndexes(make<NSIndexSet>(std::initializer_list<uint64_t>{0, 2, 3}));
  EXPECT_EQ(joined(list), "b|e");
  EXPECT_THROW(list->insertObjectAtIndex("x", 3), NSException);
  for (size_t beyond : {size_t(2), size_t(-1)}) {
    EXPECT_THROW(list->objectAtIndex(beyond), NSException);
    EXPECT_THROW(list->removeObjectAtIndex(beyond), NSException);
    EXPECT_THROW(list->replaceObjectAtIndexWithObject(beyond, "x"), NSException);
  }
  EXPECT_THROW(list->insertObjectAtIndex("x", size_t(-1)), NSException);
  EXPECT_THROW(list->subarrayWithRange({1, UINT64_MAX}), NSException);
  EXPECT_EQ(joined(list), "b|e");
  list->setArray(arrayOf("a", "b", "c", "d", "e", "f"));
  list->removeObjectsAtIndexes(make<NSIndexSet>(NSRange{3, 3}));
  list->insertObjectsAtIndexes(list, make<NSIndexSet>(NSRange{1, 3}));
  list->setArray(list);
  EXPECT_EQ(joined(list), "a|a|b|c|b|c");
}

TEST(Lists, HaveEqualHashesIfTheyAreEqual) {
  auto editable = make<NSMutableArray>(std::vector<Object>{"a", box(2.0)});
  auto first = dictionaryOf({{"x", editable}, {"y", arrayOf()}}),
       second = dictionaryOf({{"y", arrayOf()}, {"x", editable}});
  std::string longText(5000, 'x');
  std::pair<Object, Object> equals[] = {{editable, arrayOf("a", 2)},
                                        {first, second},
                                        {make<NSSet>(arrayOf(first, 3)), make<NSSet>(arrayOf(3, second))},
                                        {arrayOf(arrayOf(editable)), arrayOf(arrayOf(arrayOf("a", 2)))},
                                        {longText, make<NSMutableString>(longText)}};
  for (auto& [a, b] : equals) {
    EXPECT_TRUE(equal(a, b)) << a->description()->utf8();
    EXPECT_EQ(a->hash(), b->hash()) << a->description()->utf8();
  }
  std::set<size_t> hashes;
  for (int i = 0; i < 500; ++i) {
    Object lists[] = {arrayOf("film", i), make<NSSet>(arrayOf("film", i)), dictionaryOf({{"film", arrayOf(i)}})};
    for (auto& list : lists) hashes.insert(list->hash());
  }
  EXPECT_EQ(hashes.size(), 1500u);
}

// A naive recursion through these collections would never end, or only after many years.
TEST(Lists, MayContainThemselvesAndEachOtherManyTimes) {
  auto circle = make<NSMutableArray>(std::vector<Object>{"a"}), other = make<NSMutableArray>(std::vector<Object>{"a"});
  circle->addObject(make<NSSet>(arrayOf(circle, dictionaryOf({{"k", circle}}))));
  other->addObject(make<NSSet>(arrayOf(other, dictionaryOf({{"k", other}}))));
  EXPECT_TRUE(equal(Object(circle), Object(circle)));
  EXPECT_FALSE(equal(Object(circle), Object(other)));
  EXPECT_EQ(circle->hash(), circle->hash());
  EXPECT_TRUE(circle->description()->containsString("…"));
  for (auto& list : {circle, other}) list->removeAllObjects();

  Object many[] = {arrayOf("a"), arrayOf("a"), arrayOf("b")};
  for (auto& list : many)
    for (int i = 0; i < 90; ++i)
      list = i % 2 ? Object(arrayOf(list, list)) : Object(dictionaryOf({{"1", list}, {"2", list}}));
  EXPECT_TRUE(equal(many[0], many[1]));
  EXPECT_FALSE(equal(many[0], many[2]));
  EXPECT_EQ(many[0]->hash(), many[1]->hash());
  EXPECT_LT(many[0]->description()->length(), 20'000'000u);
}

TEST(IndexSets, MergeShiftAndIterate) {
  auto set = make<NSMutableIndexSet>();
  for (uint64_t i : {5, 1, 2, 7, 6, 2}) set->addIndex(i);
  EXPECT_EQ(set->description()->utf8(), "{1-2, 5-7}");
  set->shiftIndexesStartingAtIndexBy(2, 3);
  EXPECT_EQ(set->description()->utf8(), "{1, 5, 8-10}");
  set->shiftIndexesStartingAtIndexBy(8, -3);
  EXPECT_EQ(set->description()->utf8(), "{1, 5-7}");
  std::vector<uint64_t> indexes(set->begin(), set->end());
  EXPECT_EQ(indexes, (std::vector<uint64_t>{1, 5, 6, 7}));
  EXPECT_EQ(set->indexGreaterThanIndex(1), 5u);
  EXPECT_EQ(set->lastIndex(), 7u);
  set->shiftIndexesStartingAtIndexBy(7, -6);  // also removes the indexes in between
  EXPECT_EQ(set->description()->utf8(), "{1}");
}

}  // namespace
