#include <gtest/gtest.h>

#include <cmath>

#include "platform/Foundation/Archives/NSKeyedArchiver.h"
#include "platform/Foundation/Archives/NSKeyedUnarchiver.h"
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Foundation/Web/NSURL.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

class Node : public NSObject, public NSCoding {
  OBJECT(Node, NSObject)
  void encodeWithCoder(NSCoder& coder) override {
    coder.encodeObjectForKey(name, "name");
    coder.encodeObjectForKey(links, "links");
    coder.encodeObjectForKey(parent.get(), "parent");
  }
  bool initWithCoder(NSCoder& coder) override {
    links = as<NSArray>(coder.decodeObjectForKey("links"));
    name = as<NSString>(coder.decodeObjectForKey("name"));  // decoded in another order than encoded
    parent = as<Node>(coder.decodeObjectForKey("parent"));
    hasParentKey = coder.containsValueForKey("parent") && !coder.containsValueForKey("other");
    return !equal(name, "refused");
  }
  String name;
  Array links;
  Weak<Node> parent;
  bool hasParentKey = false;
};
IMPLEMENT(Node)

Ref<Node> node(const String& name, const Array& links = {}) {
  auto result = make<Node>();
  result->name = name;
  result->links = links;
  return result;
}
Object archivedAndRestored(const Object& object) {
  return NSKeyedUnarchiver::unarchiveObjectWithData(NSKeyedArchiver::archivedDataWithRootObject(object));
}

TEST(Archives, KeepEveryValue) {
  struct Point {
    double x, y;
  } point = {1, 2.5};
  auto data = make<NSMutableData>(std::string("\0\xFF", 2));
  Object values[] = {"text \x01\"é",
                     box(true),
                     box(INT64_MAX),
                     box(UINT64_MAX),
                     box(0.3f),
                     box(-1e300),
                     box(HUGE_VAL),
                     data,
                     make<NSDate>(1427889600.123456),
                     NSURL::URLWithString("a?b#c"),
                     NSNull::null(),
                     make<NSMutableString>("é"),
                     make<NSSet>(arrayOf(1, "b")),
                     dictionaryOf({{"k", arrayOf()}, {box(1), "v"}}),
                     boxBytes(&point, sizeof point, "{CGPoint=dd}")};
  auto all =
      as<NSArray>(archivedAndRestored(make<NSMutableArray>(std::vector<Object>(std::begin(values), std::end(values)))));
  ASSERT_TRUE(is<NSMutableArray>(all));
  for (size_t i = 0; i < std::size(values); ++i) {
    EXPECT_TRUE(equal(all[i], values[i])) << values[i]->description()->utf8();
    EXPECT_EQ(is<NSNumber>(all[i]) ? nullptr : &all[i]->isa(), is<NSNumber>(all[i]) ? nullptr : &values[i]->isa());
  }
  EXPECT_FALSE(archivedAndRestored(nullptr));
}

TEST(Archives, KeepReferencesBetweenObjects) {
  auto child = node("child"), root = node("root", arrayOf(child, child));
  child->parent = root;
  auto restored = as<Node>(archivedAndRestored(root));
  ASSERT_TRUE(restored && restored->links->count() == 2);
  auto first = as<Node>(restored->links[0]);
  EXPECT_EQ(first, restored->links[1]);
  EXPECT_EQ(first->parent.get(), restored);
  EXPECT_TRUE(restored->hasParentKey);  // although its value was null
}

TEST(Archives, SkipObjectsOfUnknownClasses) {
  Log log;
  auto text = NSKeyedArchiver::archivedDataWithRootObject(arrayOf(node("refused"), node("b"), node("c")))->text();
  auto changed = text->stringByReplacingOccurrencesOfStringWithString("\"Node\",\"values\":{\"name\":\"c\"",
                                                                      "\"Gone\",\"values\":{\"name\":\"c\"");
  auto restored = as<NSArray>(NSKeyedUnarchiver::unarchiveObjectWithData(make<NSData>(changed->utf8())));
  ASSERT_EQ(restored->count(), 1u);
  EXPECT_TRUE(equal(as<Node>(restored[0])->name, "b"));
  EXPECT_TRUE(log.has("contains a Gone, but the program has no such class"));
}

class Unfilled : public NSObject {  // can't be archived, and is only usable after its init
  OBJECT(Unfilled, NSObject)
  void init() override { part = make<NSMutableArray>(); }
  void dealloc() override {
    EXPECT_TRUE(part);
    super::dealloc();
  }
  Object part;
};
IMPLEMENT(Unfilled)

TEST(Archives, ThatAreDamagedReturnAnError) {
  for (auto text :
       {"", "{", "[]", R"({"root":[0],"objects":[]})", R"({"root":[0],"objects":[{"class":"Node"}]})",
        R"({"root":[0],"objects":[{"class":"NSArray","items":[[7]]}]})",
        R"({"root":[0],"objects":[{"class":"NSDate","items":["x"]}]})",
        R"({"root":[0e3],"objects":[{"class":"NSArray","items":[]}]})",
        R"({"root":[0],"objects":[{"class":"NSArray","items":[[1],[2]]},{"class":"NSMutableArray","items":[[1]]},)"
        R"({"class":"NSDate","items":[]}]})",
        R"({"root":[0],"objects":[{"class":"NSArray","items":[[1],[2]]},{"class":"NSMutableSet","items":[[1]]},)"
        R"({"class":"NSDate","items":[]}]})",
        R"({"root":[0],"objects":[{"class":"NSArray","items":[[1],[2]]},)"
        R"({"class":"NSMutableDictionary","items":["k",[1]]},{"class":"NSDate","items":[]}]})",
        R"({"root":[0],"objects":[{"class":"NSSet","items":[[1],[2]]},{"class":"NSArray","items":[[1]]},)"
        R"({"class":"NSArray","items":[[2]]}]})",
        R"({"root":[0],"objects":[{"class":"NSMutableArray","items":[[1]]},)"
        R"({"class":"NSArray","items":[[2]]},{"class":"NSDictionary","items":["k",[1]]}]})",
        R"({"root":[0],"objects":[{"class":"NSTimeZone","items":[[1]]},{"class":"NSSet","items":[[0]]}]})",
        R"({"root":[0],"objects":[{"class":"NSValue","items":["^v","AAAAAAAAAAA="]}]})",
        R"({"root":[0],"objects":[{"class":"NSObject","items":[]}]})",
        R"({"root":[0],"objects":[{"class":"Unfilled","items":[]}]})"}) {
    Ref<NSError> error;
    EXPECT_FALSE(NSKeyedUnarchiver::unarchiveObjectWithData(make<NSData>(text), &error)) << text;
    EXPECT_TRUE(error) << text;
  }
}

TEST(Archives, FindAValueAmongManyKeys) {
  std::string values;
  for (int i = 0; i < 1'000; ++i) values += format("\"k%d\":null,", i)->utf8();
  auto text = R"({"root":[0],"objects":[{"class":"Node","values":{)" + values + R"("name":"Alba"}}]})";
  auto restored = as<Node>(NSKeyedUnarchiver::unarchiveObjectWithData(make<NSData>(text)));
  ASSERT_TRUE(restored);
  EXPECT_TRUE(equal(restored->name, "Alba"));
  EXPECT_FALSE(restored->hasParentKey);
}

// Each object in this long chain refers to the next and to the previous one.
TEST(Archives, MayContainLongChains) {
  constexpr int count = 8'000;
  auto first = node("last");
  for (int i = 1; i < count; ++i) {
    auto next = first;
    first = node("node", arrayOf(next));
    next->parent = first;
  }
  int length = 0;
  for (auto current = as<Node>(archivedAndRestored(first)); current;
       current = current->links ? as<Node>(current->links[0]) : nullptr)
    ++length;
  EXPECT_EQ(length, count);
}

TEST(Archives, MayContainListsThatContainThemselves) {
  auto text = R"({"root":[0],"objects":[{"class":"NSSet","items":[[1],[2]]},{"class":"NSMutableArray","items":[[1]]},)"
              R"({"class":"NSMutableArray","items":[[2]]}]})";
  auto lists = as<NSSet>(NSKeyedUnarchiver::unarchiveObjectWithData(make<NSData>(text)))->allObjects();
  EXPECT_EQ(lists->count(), 2u);
  for (auto& list : lists) as<NSMutableArray>(list)->removeAllObjects();
}

TEST(Archives, MayContainALargeSetOfLists) {  // the lists differ only in their elements
  std::vector<Object> lists;
  for (int i = 0; i < 5'000; ++i) lists.push_back(arrayOf("film", arrayOf(i)));
  auto set = make<NSSet>(make<NSArray>(lists));
  EXPECT_TRUE(equal(archivedAndRestored(set), set));
}

TEST(Archives, ThatNestTooDeeplyAreRejected) {
  std::string text = R"({"root":[0],"objects":[)";
  for (int i = 1; i <= 5000; ++i) text += R"({"class":"NSArray","items":[[)" + std::to_string(i) + "]]},";
  Ref<NSError> error;
  auto data = make<NSData>(text + R"({"class":"NSArray","items":[]}]})");
  EXPECT_FALSE(NSKeyedUnarchiver::unarchiveObjectWithData(data, &error));
  EXPECT_TRUE(error->localizedDescription()->containsString("too deeply"));

  Log log;
  Array lists = arrayOf();
  for (int i = 1; i < 1000; ++i) lists = arrayOf(lists);
  EXPECT_TRUE(equal(archivedAndRestored(lists), lists));
  EXPECT_FALSE(NSKeyedArchiver::archivedDataWithRootObject(arrayOf(lists)));
}

TEST(Archives, SurviveDamageAndFailedWrites) {
  Folder folder;
  Log log;
  auto file = folder.write("list.archive", R"({"root":[0],"objects":[{"class")");
  EXPECT_FALSE(NSKeyedUnarchiver::unarchiveObjectWithFile(file));
  EXPECT_TRUE(log.has("list.archive can't be read"));
  EXPECT_FALSE(NSKeyedArchiver::archiveRootObjectToFile(arrayOf(NSCharacterSet::newlineCharacterSet()), file));
  EXPECT_TRUE(log.has("NSCharacterSet has no archived form"));
  EXPECT_TRUE(NSData::dataWithContentsOfFile(file)->text()->hasSuffix("{\"class\""));
  EXPECT_TRUE(NSKeyedArchiver::archiveRootObjectToFile(arrayOf(), file));
  EXPECT_TRUE(NSData::dataWithContentsOfFile(folder.at("list.archive.damaged"))->text()->hasSuffix("{\"class\""));
  EXPECT_TRUE(equal(NSKeyedUnarchiver::unarchiveObjectWithFile(file), arrayOf()));
}

}  // namespace
