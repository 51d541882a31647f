/*
 * Checks how a graph of objects is built from a file of nested dictionaries with classes,
 * references and variables. A test writes such a file with load(), which also builds the graph,
 * then fetches objects by their ids and compares their properties. Mistakes in a file are expected
 * to be logged and skipped, so several tests check both the message in a Log and the objects that
 * were still created.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/ObjectGraph/QWObjectGraph.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Log.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

// Has one property for each kind of value that the tests assign. The partner is weak because two
// people may refer to each other; strong references would keep both alive for good.
class GraphPerson : public NSObject {
  OBJECT(GraphPerson, NSObject)
  PROPERTY(String, name, setName)
  PROPERTY(String, uniqueId, setUniqueId)
  PROPERTY(int, age, setAge)
  PROPERTY(Weak<GraphPerson>, partner, setPartner)
  PROPERTY(Ref<GraphPerson>, child, setChild)
  PROPERTY(Array, friends, setFriends)
  PROPERTY(Object, kind, setKind)
  PROPERTY(Ref<QWCollection>, guests, setGuests)
};
IMPLEMENT(GraphPerson)

class ObjectGraph : public testing::Test {
 protected:
  // Replaces the file and the graph, so the objects of an earlier load can't be found any more.
  void load(const std::string& content) {
    folder.write("people.objectgraph", content);
    graph = QWObjectGraph::objectGraphWithContentOfFileNamed("people");
  }
  // An unknown id gives null, which several tests use to show that an object isn't there.
  Ref<GraphPerson> person(const char* id) { return as<GraphPerson>(graph->objectWithUniqueId(id)); }
  std::string names(const Array& people) {
    std::string all;
    // Anything that isn't a person becomes a question mark, so a wrong entry is seen instead of
    // being left out.
    for (auto& p : people) all += is<GraphPerson>(p) ? as<GraphPerson>(p)->name()->utf8() + " " : "? ";
    return all;
  }
  TreeFolder folder;
  Ref<QWObjectGraph> graph;
};

TEST_F(ObjectGraph, CreatesObjectsThatReferToEachOther) {
  load(
      "{'anna':{'@class':'GraphPerson','name':'Anna','age':'41','kind':'GraphPerson','partner':{'@reference':'ben'}},"
      " 'ben':{'@class':'GraphPerson','partner':{'@reference':'anna'},"
      "        'child':{'@class':'GraphPerson','name':'Cleo'}},"
      " '$draft':{'@class':'GraphPerson'}, 'group':{'dan':{'@class':'GraphPerson'}}}");
  auto anna = person("anna"), ben = person("ben");
  // Anna stands before Ben in the file and each refers to the other, so a reference must also work
  // for an object that is defined later.
  EXPECT_EQ(anna->partner(), ben);
  EXPECT_EQ(ben->partner(), anna);
  EXPECT_EQ(anna->age(), 41);
  // The text becomes a number for the property age and a class for the property kind, which takes
  // any object.
  EXPECT_EQ(anna->kind(), Object(&GraphPerson::theClass()));
  // An object inside another takes its key as its id, but the graph doesn't find it by that id.
  // The same goes for objects in a plain group and for keys such as $draft.
  EXPECT_TRUE(equal(ben->uniqueId(), "ben") && equal(ben->child()->uniqueId(), "child"));
  EXPECT_FALSE(person("$draft") || person("dan") || person("child"));
}

TEST_F(ObjectGraph, KeepsThePositionsOfReferencesInLists) {
  Log log;
  load(
      "{'x':{'@class':'GraphPerson','name':'X'},"
      " 'a':{'@class':'GraphPerson','friends':[{'@class':'GraphPerson','name':'1'},{'@class':'NoSuchClass'},"
      "      {'@reference':'gone'},{'@reference':'x'},{'@class':'GraphPerson','name':'2'}]}}");
  // The unknown class and the unknown reference leave no gap: X is fourth in the file and second
  // in the result, still between 1 and 2.
  EXPECT_EQ(names(person("a")->friends()), "1 X 2 ");
  EXPECT_TRUE(log.has("object not found"));

  load(
      "{'x':{'@class':'GraphPerson','name':'X'},'a':{'@class':'GraphPerson',"
      "  'child':{'@class':'GraphPerson','friends':[{'@reference':'x'}]},"
      "  'child.friends':[{'@class':'GraphPerson','name':'1'}]}}");
  // Both keys fill the same list of the child. Neither replaces the other, and the reference comes
  // after the object.
  EXPECT_EQ(names(person("a")->child()->friends()), "1 X ");

  load(
      "{'x':{'@class':'GraphPerson','name':'X'},"
      " 'a':{'@class':'GraphPerson','guests':[{'@reference':'x'},{'@class':'GraphPerson','name':'1'}]}}");
  EXPECT_EQ(names(person("a")->guests()->allObjects()), "X 1 ");

  load(
      "{'x':{'@class':'UILabel','text':'X'},'y':{'@class':'UILabel','text':'Y'},"
      " 'a':{'@class':'UIView','subviews':[{'@class':'UILabel','text':'1'},{'@reference':'x'},"
      "      {'@class':'UILabel','text':'2'},{'@reference':'y'},{'@class':'UILabel','text':'3'}]}}");
  // Two references between three new views must land at positions 1 and 3, which fails if they are
  // added at the end.
  auto texts = as<UIView>(graph->objectWithUniqueId("a"))->subviews()->valueForKey("text");
  EXPECT_TRUE(equal(texts, arrayOf("1", "X", "2", "Y", "3"))) << texts->description()->utf8();
}

TEST_F(ObjectGraph, ReplacesVariables) {
  load(
      "{'@vars':{'size':1,'who':'b','alias':{'@var':'size'}},"
      " 'a':{'@class':'GraphPerson','age':{'@var':'alias'},'partner':{'@reference':{'@var':'who'}}},"
      " 'b':{'@class':'GraphPerson','@vars':{'size':2,'alias':{'@var':'alias'}},'age':{'@var':'size'},"
      "      'child':{'@class':'GraphPerson','age':{'@var':'alias'}}}}");
  // The alias leads to size, which is 1 outside of b.
  EXPECT_EQ(person("a")->age(), 1);
  EXPECT_EQ(person("a")->partner(), person("b"));
  EXPECT_EQ(person("b")->age(), 2);
  // Inside b, alias is defined by the variable of the same name outside, so it isn't circular. It
  // keeps the outer value 1, although size is 2 within b.
  EXPECT_EQ(person("b")->child()->age(), 1);

  load(
      "{'@vars':{'age':41,'b':'c'},'a':{'@class':'GraphPerson','age':{'@var':'age'},'kind':{'@reference':'b'},"
      "  'partner':{'@reference':{'@var':'b'}},"
      "  'child':{'@class':'GraphPerson','age':'5','kind':'GraphPerson'}},'b':{'@class':'GraphPerson'},"
      " 'c':{'@class':'GraphPerson'}}");
  // Variables here share their names with a property and an id. They are used just where @var asks
  // for them: the partner is c, the value of variable b, and the child's own age stays 5.
  EXPECT_EQ(person("a")->age(), 41);
  EXPECT_EQ(person("a")->partner(), person("c"));
  EXPECT_EQ(person("a")->child()->age(), 5);
  EXPECT_EQ(person("a")->child()->kind(), Object(&GraphPerson::theClass()));
}

TEST_F(ObjectGraph, CanLoadFurtherFiles) {
  load("{'@vars':{'who':'ben'},'a':{'@class':'GraphPerson','name':{'@var':'who'}},'ben':{'@class':'GraphPerson'}}");
  EXPECT_TRUE(graph->loadContentOfFile(folder.write("more.objectgraph", "{'c':{'@class':'GraphPerson'}}")));
  EXPECT_TRUE(person("c") && person("ben"));
  // The value of the variable equals the id of an object, but without @reference it remains a
  // text.
  EXPECT_TRUE(equal(person("a")->name(), "ben"));

  load("{'a':{'@class':'GraphPerson','child':{'@class':'GraphPerson','name':'Cleo'}}}");
  // A file that can't be read is refused, and the graph must keep the objects it had.
  EXPECT_FALSE(graph->loadContentOfFile(folder.write("more.objectgraph", "{")));
  auto a = as<NSMutableDictionary>(graph->dictionaryForKey("a"));
  // Asking again for the child returns the object that was already created, not a second one.
  EXPECT_EQ(graph->instanceWithUniqueIdFromDictionary("child", a), Object(person("a")->child()));
}

TEST_F(ObjectGraph, StopsAtCircularVariables) {
  load("{'@vars':{'x':{'@class':'GraphPerson','age':7,'child':{'@var':'x'}}},'a':{'@var':'x'}}");
  // The variable contains itself. The outer object is created with its age, and the inner use is
  // left out.
  EXPECT_EQ(person("a")->age(), 7);
  EXPECT_FALSE(person("a")->child());

  std::string variables, opening, closing;
  // The chain isn't circular, since v100 is a number, but following it means 100 * 400 = 40000
  // nested levels. It must be given up with the same message as a circle, and the other objects
  // must still load.
  for (int i = 0; i < 400; ++i) opening += "{'in':", closing += "}";
  for (int i = 0; i < 100; ++i) variables += format("'v%d':%s{'@var':'v%d'}%s,", i, opening, i + 1, closing)->utf8();
  Log log;
  load("{'@vars':{" + variables + "'v100':1},'a':{'@class':'GraphPerson'},'b':{'@var':'v0'}}");
  EXPECT_TRUE(person("a") && log.has("leads back to itself"));
}

TEST_F(ObjectGraph, ReportsMistakes) {
  // Each content has one mistake inside or below the person a, and the warning is a part of the
  // expected message. The person itself must be created nevertheless.
  struct {
    const char *content, *warning;
  } cases[] = {
      {"{'a':{'@class':'GraphPerson','age':{'@var':'no'}}}", "variable not found"},
      {"{'@vars':{'x':{'@var':'y'},'y':{'@var':'x'}},'a':{'@class':'GraphPerson','age':{'@var':'x'}}}",
       "variable 'x' leads back to itself"},
      {"{'a':{'@class':'GraphPerson','friends':'none'}}", "invalid type"},
      {"{'a':{'@class':'GraphPerson','friends':['none']}}", "invalid value type"},
      {"{'a':{'@class':'GraphPerson','child':{'name':'no class'}}}", "invalid value type"},
      {"{'a':{'@class':'GraphPerson','partner':{'@reference':'b'}},'g':{'b':{'@class':'GraphPerson'}}}",
       "object not found"},
      {"{'a':{'@class':'GraphPerson','child':'text'}}", "'child' can't be set"},
      {"{'a':{'@class':'GraphPerson','kind':{'@class':'UIView','gestureRecognizers':[{'@class':'GraphPerson'}]}}}",
       "'gestureRecognizers' can't be set"},
  };
  for (auto& c : cases) {
    Log log;
    load(c.content);
    EXPECT_TRUE(log.has(c.warning)) << c.content;
    EXPECT_TRUE(person("a")) << c.content;
  }
  Log log;
  // A file that can't be parsed leaves no object to find.
  load("{");
  EXPECT_FALSE(person("a"));
}

}  // namespace
