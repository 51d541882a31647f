// Checks the trees that result from loading files. In the cases, ' stands for ", and ` for a selector's own '.
#include <gtest/gtest.h>

#include "platform/Foundation/DeviceProfile.h"
#include "tests/Log.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

struct Case {
  const char *content, *result;
  const char* warning = nullptr;
  DeviceProfile device = DeviceProfile::tablet();
};
void PrintTo(const Case& c, std::ostream* out) { *out << c.content; }

class Loading : public testing::TestWithParam<Case> {
 protected:
  ~Loading() { DeviceProfile::current() = DeviceProfile::tablet(); }
  TreeFolder folder;
};

TEST_P(Loading, ResultsInTheTree) {
  auto& c = GetParam();
  DeviceProfile::current() = c.device;
  Log log;
  auto tree = make<QWCascadingTree>(folder.write("main.style", c.content));
  EXPECT_EQ(json(tree->tree()), c.result);
  EXPECT_EQ(log.lines.size(), c.warning ? 1u : 0u);
  EXPECT_TRUE(!c.warning || log.has(c.warning));
}

DeviceProfile phone(double width, double height) {
  auto device = DeviceProfile::phone();
  device.nativeWidth = width;
  device.nativeHeight = height;
  return device;
}
constexpr char oneVariant[] = "{'A':{'h':1,'@iPhone5':{'h':2,'@ipad':{'h':3},'@iphone':{'w':4}}}}";

INSTANTIATE_TEST_SUITE_P(
    Variants, Loading,
    testing::Values(Case{oneVariant, "{'A':{'h':2,'w':4}}", nullptr, phone(640, 1136)},
                    Case{oneVariant, "{'A':{'h':1}}", nullptr, phone(750, 1334)}, Case{oneVariant, "{'A':{'h':1}}"},
                    Case{"{'@iPad':{'A':{'x':1}},'A':{'x':2},'B':'@iPad'}",
                         "{'A':{'x':1},'B':'@device[userInterfaceIdiom=`UIUserInterfaceIdiomPad`]'}"},
                    Case{"{'@iPhone':{'A':{'x':1}},'@device[userInterfaceIdiom=`UIUserInterfaceIdiomPhone`]':'@iPad'}",
                         "{'A':{'x':1}}", nullptr, DeviceProfile::phone()},
                    Case{"{'A':{'@device[model=Tablet], @device[model=Phone]':{'x':1},'@device[noSuch=1]':{'x':2}}}",
                         "{'A':{'x':1}}"},
                    // These cases run with system version 8.1.
                    Case{"{'A':{'@ios >= 7.0':{'a':1},'@ios < 8':{'b':1},'@ios == 8.1':{'c':1,'@ios != "
                         "7':{'d':1}},'@ios = 8':{'e':1},"
                         "'@ios ~ 7':{'f':1},'@ios >= 7':5,'@ios\\t>\\t7':{'g':1}}}",
                         "{'A':{'a':1,'c':1,'d':1,'g':1}}"},
                    Case{"{'A':{'@ios>=7':{'a':1}}}", "{'A':{}}", "Invalid syntax for os version selector : @ios>=7"},
                    Case{"{'A':{'@ios  >= 7':{'a':1}}}", "{'A':{}}",
                         "Invalid syntax for os version selector : @ios  >= 7"},
                    // Aliases such as `@iPad` are resolved before the system variants, so an alias within a system
                    // variant stays as it is.
                    Case{"{'A':{'@ios > 7':{'@iPad':{'a':1}}}}", "{'A':{'@iPad':{'a':1}}}"}));

INSTANTIATE_TEST_SUITE_P(
    Selectors, Loading,
    testing::Values(Case{"{'A, B[ tag = 1 ]':{'x':{'y':1}},'C':1}",
                         "{'A':{'x':{'y':1}},'B[tag=`1`]':{'x':{'y':1}},'C':1}"},
                    // The content of a group such as 'A, B, C' replaces the content of its selectors, whether they come
                    // before or after it.
                    Case{"{'A':{'x':1},'A, B, C':{'y':1},'C':{'x':1}}", "{'A':{'y':1},'B':{'y':1},'C':{'y':1}}"},
                    Case{"{'A[a=1':{'x':1}}", "{'A':{'x':1}}", "Cannot find end selector character ']'"},
                    Case{"{'A[]':{'x':1}}", "{'A':{'x':1}}", "invalid property value pair ''"},
                    Case{"{'A]b[':{'x':1}}", "{'A]b':{'x':1}}", "Cannot find end selector character"}));

INSTANTIATE_TEST_SUITE_P(Names, Loading,
                         testing::Values(Case{"{'style':{'x':1},'MyButton':{'style':'big'}}",
                                              "{'style':{'x':1},'MyButton':{'name':'big','x':1}}"},
                                         Case{"{'UIFont':{'x':1},'UIColor':{'UIColor':'big'}}",
                                              "{'UIFont':{'x':1},'UIColor':{'UIColor':'big'}}"}));

INSTANTIATE_TEST_SUITE_P(
    Inheritance, Loading,
    testing::Values(
        Case{"{'Base':{'color':'red','size':1},'Child':{'@inherits':['Base'],'size':2}}",
             "{'Base':{'color':'red','size':1},'Child':{'size':2,'color':'red'}}"},
        // The first source takes precedence over the second, and the object itself over both.
        Case{"{'C':{'@inherits':['A','B'],'x':3},'A':{'x':1,'y':1},'B':{'x':2,'y':2,'z':2}}",
             "{'C':{'x':3,'y':1,'z':2},'A':{'x':1,'y':1},'B':{'x':2,'y':2,'z':2}}"},
        Case{"{'A':{'font':{'name':'N','size':10}},'B':{'@inherits':['A'],'font':{'size':12}}}",
             "{'A':{'font':{'name':'N','size':10}},'B':{'font':{'size':12,'name':'N'}}}"},
        // An inner object's own `@inherits` takes precedence, too. It may refer to an object that comes from the outer
        // source.
        Case{"{'A':{'o':{'x':1},'s':{'y':1}},'P':{'x':2},'B':{'@inherits':['A'],'o':{'@inherits':['P','s']}}}",
             "{'A':{'o':{'x':1},'s':{'y':1}},'P':{'x':2},'B':{'o':{'x':2,'y':1},'s':{'y':1}}}"},
        // Lists of objects are merged by position. Lists of plain values are replaced.
        Case{"{'A':{'l':[{'a':1},{'a':2}],'p':[1,2]},'B':{'@inherits':['A'],'l':[{'a':0,'b':0}],'p':[3]}}",
             "{'A':{'l':[{'a':1},{'a':2}],'p':[1,2]},'B':{'l':[{'a':0,'b':0},{'a':2}],'p':[1,2]}}"},
        Case{"{'Buttons':{'Primary':{'x':1}},'B':{'in':[{'@inherits':['Buttons.Primary']}]}}",
             "{'Buttons':{'Primary':{'x':1}},'B':{'in':[{'x':1}]}}"},
        // Sources are completed before others inherit from them, whatever their order.
        Case{
            "{'A':{'@inherits':['B']},'B':{'@inherits':['C.c']},'C':{'@inherits':['D'],'c':{'x':1}},'D':{'c':{'y':1}}}",
            "{'A':{'x':1,'y':1},'B':{'x':1,'y':1},'C':{'c':{'x':1,'y':1}},'D':{'c':{'y':1}}}"},
        Case{"{'S':{'A':{'@inherits':['B']},'B':{'@inherits':['C']},'C':{'x':1}}}",
             "{'S':{'A':{'x':1},'B':{'x':1},'C':{'x':1}}}"},
        // Two objects may inherit from parts of each other.
        Case{"{'A':{'a':{'@inherits':['B.b']},'c':1},'B':{'@inherits':['A'],'b':{'x':1}}}",
             "{'A':{'a':{'x':1},'c':1},'B':{'b':{'x':1},'a':{'x':1},'c':1}}"},
        Case{"{'A':{'a':{'@inherits':['B.b.c']},'d':1},'B':{'b':{'@inherits':['A'],'c':{'x':1}}}}",
             "{'A':{'a':{'x':1},'d':1},'B':{'b':{'c':{'x':1},'a':{'x':1},'d':1}}}"},
        // Inheriting from a sibling includes everything that the sibling itself inherits.
        Case{"{'B':{'t':{'x':1},'s':{'y':1}},'S':{'@inherits':['B'],'t':{'z':1},'s':{'@inherits':['t']}}}",
             "{'B':{'t':{'x':1},'s':{'y':1}},'S':{'t':{'z':1,'x':1},'s':{'z':1,'x':1,'y':1}}}"},
        Case{"{'C':{'w':1},'B':{'t':{'x':1},'s':{}},'S':{'@inherits':['B'],'s':{'@inherits':['t']},'t':{'@inherits':['"
             "C']}}}",
             "{'C':{'w':1},'B':{'t':{'x':1},'s':{}},'S':{'s':{'w':1,'x':1},'t':{'w':1,'x':1}}}"},
        // The path to the first source leads through an object that isn't complete before the second source is merged.
        Case{"{'A':{'@inherits':['x.y','B'],'x':{'@inherits':['n'],'y':{'p':1}}},'B':{'n':{'q':1}}}",
             "{'A':{'x':{'y':{'p':1},'q':1},'p':1,'n':{'q':1}},'B':{'n':{'q':1}}}"},
        // An object may inherit from an object within it.
        Case{"{'A':{'@inherits':['x'],'x':{'x':{'a':1}}}}", "{'A':{'x':{'x':{'a':1},'a':1}}}"},
        // If the kinds of the values differ, the object keeps its own value.
        Case{"{'A':{'x':{'y':1},'z':[1]},'B':{'@inherits':['A'],'x':2,'z':3}}",
             "{'A':{'x':{'y':1},'z':[1]},'B':{'x':2,'z':3}}"},
        Case{"{'A':{'@inherits':['No','B']},'B':{'x':1}}", "{'A':{'x':1},'B':{'x':1}}", "keypath : 'No'"}));

INSTANTIATE_TEST_SUITE_P(
    Injections, Loading,
    testing::Values(Case{"{'A':{'header':'Big','text':'none','@x':'Big'},'Big':{'x':1}}",
                         "{'A':{'header':{'x':1},'text':'none','@x':'Big'},'Big':{'x':1}}"},
                    Case{"{'A':{'color':'Colors.main','c':'Colors.list'},'Colors':{'main':'red','list':[{'x':1}]}}",
                         "{'A':{'color':'red','c':[{'x':1}]},'Colors':{'main':'red','list':[{'x':1}]}}"},
                    // A reference at the top level is resolved first.
                    Case{"{'A':{'y':'C'},'C':'D','D':{'z':1}}", "{'A':{'y':{'z':1}},'C':{'z':1},'D':{'z':1}}"},
                    // A key path can't lead through a string.
                    Case{"{'A':{'x':'title.size','title':'a.b'}}", "{'A':{'x':'title.size','title':'a.b'}}"},
                    Case{"{'A':{'x':'B'},'B':{'y':'C'},'C':{'z':1}}",
                         "{'A':{'x':{'y':{'z':1}}},'B':{'y':{'z':1}},'C':{'z':1}}"}));

TEST_F(Loading, PassesObjectsWithResolvedKeysToTransformers) {
  auto isBoxed = [](Key, NSMutableDictionary&, Key, const Object& value) {
    auto object = as<NSDictionary>(value);
    return object && object["boxed"];
  };
  auto rename = [](Key, NSMutableDictionary& node, Key key, const Object& value) {
    node.removeObjectForKey(Object(String(std::string(key))));
    node.setObjectForKey(value, "Box");
  };
  QWCascadingTree::registerTransformerForPredicate(rename, isBoxed);
  auto tree = make<QWCascadingTree>(
      folder.write("main.style", "{'A':{'x':'C','@iPad':{'boxed':1}},'B':{'b':{'@iPad':{'boxed':2}}},'C':{'y':1}}"));
  QWCascadingTree::transformers()->removeLastObject();
  EXPECT_EQ(json(tree->tree()), "{'B':{'Box':{'boxed':2}},'C':{'y':1},'Box':{'x':{'y':1},'boxed':1}}");
}

// Layouts use this: { "Stack" : [ { "Label" : "title" } ] }
TEST_F(Loading, PassesResultsOfTransformersToTheNextOnes) {
  auto isKind = [](Key, NSMutableDictionary&, Key key, const Object& value) {
    return (key == "Stack" && is<NSArray>(value)) || (key == "Label" && is<NSString>(value));
  };
  auto describe = [](Key, NSMutableDictionary& node, Key key, const Object& value) {
    node.removeObjectForKey(Object(String(std::string(key))));
    node.setObjectForKey(String(std::string(key)), "@class");
    if (is<NSString>(value)) return node.setObjectForKey(value, "name");
    node.setObjectForKey(value->mutableCopy(), "boxes");
    node.setObjectForKey(dictionaryOf({{"first", as<NSArray>(value)->firstObject()}}), "about");
  };
  QWCascadingTree::registerTransformerForPredicate(describe, isKind);
  auto tree = make<QWCascadingTree>(
      folder.write("main.style", "{'A':{'Stack':[{'Stack':[{'Label':'title','@inherits':['B']}]}]},'B':{'x':1}}"));
  tree->loadContentOfFile(folder.write("more.style", "{'C':{'Label':'more'}}"));
  QWCascadingTree::transformers()->removeLastObject();

  std::string label = "{'@class':'Label','name':'title','x':1}";
  auto inner = "{'@class':'Stack','boxes':[" + label + "],'about':{'first':" + label + "}}";
  EXPECT_EQ(json(tree->tree()), "{'A':{'@class':'Stack','boxes':[" + inner + "],'about':{'first':" + inner +
                                    "}},'B':{'x':1},'C':{'@class':'Label','name':'more'}}");
  auto first = as<NSMutableDictionary>(tree->tree()->valueForKeyPath("A.about.first"));
  EXPECT_EQ(path(first)->utf8(), "A/about/first");
  EXPECT_EQ(path(as<NSMutableDictionary>(as<NSArray>(first["boxes"])[0]))->utf8(), "A/about/first");
}

TEST_F(Loading, FindsObjectsFromTransformersByName) {
  auto isMaker = [](Key, NSMutableDictionary&, Key key, const Object&) { return key == "make"; };
  auto makeObject = [](Key, NSMutableDictionary& node, Key, const Object& name) {
    node.removeObjectForKey("make");
    node.setObjectForKey(dictionaryOf({{"x", box(1)}}), name);
  };
  QWCascadingTree::registerTransformerForPredicate(makeObject, isMaker);
  auto tree =
      make<QWCascadingTree>(folder.write("main.style", "{'A':{'made':'text'},'B':{'make':'made','b':{'made':'big'}}}"));
  auto late = make<QWCascadingTree>(folder.write("late.style", "{'A':{'y':'made'},'B':{'make':'made','y':'made'}}"));
  QWCascadingTree::transformers()->removeLastObject();
  EXPECT_EQ(json(tree->tree()), "{'A':{'made':'text'},'B':{'b':{'name':'big','x':1},'made':{'x':1}}}");
  EXPECT_EQ(json(late->tree()), "{'A':{'y':'made'},'B':{'y':{'x':1},'made':{'x':1}}}");
}

// Resolving any of these circular references would never end.
TEST_F(Loading, ReportsCircularReferences) {
  struct {
    const char *content, *result;
  } cases[] = {
      {"{'A':{'@inherits':['B'],'a':1},'B':{'@inherits':['A'],'b':1}}", "{'A':{'a':1,'b':1},'B':{'b':1}}"},
      {"{'A':{'a':{'@inherits':['A']}}}", "{'A':{'a':{}}}"},
      {"{'A':{'a':{'@inherits':['B']}},'B':{'b':{'@inherits':['A']}}}", "{'A':{'a':{'b':{}}},'B':{'b':{}}}"},
      {"{'E':{'@inherits':['A.d']},'A':{'@inherits':['E.p'],'d':{'e':{'@inherits':['A.d']},'d':{'@inherits':['E']}}}}",
       "{'E':{'e':{},'d':{}},'A':{'d':{'e':{},'d':{'e':{},'d':{}}}}}"},
      {"{'A':{'b':{'c':'A'}}}", "{'A':{'b':{'c':'A'}}}"},
      {"{'A':{'x':'B'},'B':{'x':'A'}}", "{'A':{'x':{'x':'A'}},'B':{'x':{'x':{'x':'A'}}}}"},
      {"{'A':{'list':[{'x':'list'}]}}", "{'A':{'list':[{'x':'list'}]}}"},
  };
  for (auto& c : cases) {
    Log log;
    auto tree = make<QWCascadingTree>(folder.write("main.style", c.content));
    EXPECT_EQ(json(tree->tree()), c.result);
    EXPECT_TRUE(log.has("back to")) << c.content;
  }
}

// Without a limit, copies of copies would give each tree millions of nodes, after one file or after several.
TEST_F(Loading, LimitsTheSizeOfTrees) {
  std::string groups = "{'x':1}", names = "'v25':{'x':1}", inheritances = names;
  for (int i = 0; i < 25; ++i) {
    auto next = std::to_string(i + 1);
    groups = "{'a,b':" + groups + "}";
    names += format(",'v%d':{'a':'v%s','b':'v%s'}", i, next, next)->utf8();
    inheritances += format(",'v%d':{'a':{'@inherits':['v%s']},'b':{'@inherits':['v%s']}}", i, next, next)->utf8();
  }
  for (auto& content : {groups, "{" + names + "}", "{" + inheritances + "}",
                        std::string("{'a[x=1]':{'a, b':{'a':{'d':'b.c'},'d':{' a ':'a','p,q,r,s':'d'}}}}")}) {
    Log log;
    auto tree = make<QWCascadingTree>(folder.write("main.style", content));
    for (int i = 0; i < 2; ++i) tree->loadContentOfFile(folder.write(format("more%d.style", i), "{'m':1}"));
    EXPECT_LT(json(tree->tree()).size(), 1'000'000u) << content.substr(0, 50);
  }
}

// A base object with many parts may have hundreds of heirs, for example the rows of a list.
TEST_F(Loading, SupportsManyHeirsOfALargeObject) {
  std::string parts = "'last':1", rows;
  for (int i = 0; i < 40; ++i) parts += format(",'part%d':{'size':%d}", i, i)->utf8();
  for (int i = 0; i < 400; ++i) rows += format(",'Row%d':{'@inherits':['Row'],'height':%d}", i, i)->utf8();
  Log log;
  auto tree = make<QWCascadingTree>(folder.write("main.style", "{'Row':{" + parts + "}" + rows + "}"));
  EXPECT_TRUE(log.lines.empty());
  EXPECT_TRUE(equal(tree->tree()->valueForKeyPath("Row399.part39.size"), box(39)));
}

// A theme may be small, but referenced in more than a thousand places.
TEST_F(Loading, AppliesASmallFileToALargeTree) {
  std::string titles = "'last':1";
  for (int i = 0; i < 1500; ++i) titles += format(",'S%d':{'title':{'font':'Title'}}", i)->utf8();
  Log log;
  auto tree = make<QWCascadingTree>(folder.write("main.style", "{" + titles + "}"));
  tree->loadContentOfFile(folder.write("theme.style", "{'Title':{'size':14}}"));
  EXPECT_TRUE(log.lines.empty());
  EXPECT_TRUE(equal(tree->tree()->valueForKeyPath("S1499.title.font.size"), box(14)));
}

// No reference is circular here, but each object would be nested 400 levels deeper than the previous one.
TEST_F(Loading, LimitsTheDepthOfTrees) {
  std::string opening, closing, content;
  for (int i = 0; i < 400; ++i) opening += "{'in':", closing += "}";
  for (int i = 0; i < 100; ++i) content += format("'O%d':%s{'x':'O%d'}%s,", i, opening, i + 1, closing)->utf8();
  Log log;
  auto tree = make<QWCascadingTree>(folder.write("main.style", "{" + content + "'O100':{}}"));
  EXPECT_TRUE(tree->dictionaryForKey("O0") && log.has("stays a string"));
}

}  // namespace
