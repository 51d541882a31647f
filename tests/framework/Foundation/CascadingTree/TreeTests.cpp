/*
 * Checks the style tree from the text of its files to the node that an object gets. Most tests
 * write small files into the fixture's folder, build a tree from them and compare either the
 * identity of a node or the text from json(), which leaves out internal entries. Caption and
 * BoldCaption are the objects that selectors are matched against. Reloader takes the place of the
 * resource manager, so that a test can report a changed file itself. Messages are collected by a
 * Log that is created before the call under test.
 */
#include <gtest/gtest.h>

#include <thread>

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeItemFormat.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "platform/Runtime/Values/Values.h"
#include "tests/Log.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

class Caption : public NSObject {
  OBJECT(Caption, NSObject)
  PROPERTY(int, tag, setTag)
  PROPERTY(String, text, setText)
};
// Adds nothing of its own: the keys in the tests name only Caption, so an object of this class is
// found only if the search also tries superclasses.
class BoldCaption : public Caption {
  OBJECT(BoldCaption, Caption)
};
IMPLEMENT(Caption)
IMPLEMENT(BoldCaption)

class Trees : public testing::Test {
 protected:
  // The file name is fixed, so a second call in one test would overwrite the first file. Tests
  // that need more files write them under other names.
  Ref<QWCascadingTree> tree(const std::string& content) {
    return make<QWCascadingTree>(folder.write("main.style", content));
  }
  // Reads the tree's present content at each call. After another file is loaded, the same path can
  // therefore lead to a different object than before.
  MutableDictionary node(const Ref<QWCascadingTree>& tree, Key path) {
    return as<NSMutableDictionary>(tree->tree()->valueForKeyPath(path));
  }
  TreeFolder folder;
};

// ---- searching

TEST_F(Trees, FindTheNearestAndMostSpecificNode) {
  // The key with 'noSuch' names a property that Caption lacks. It must be passed over without
  // disturbing the search for the other keys.
  auto t = tree(
      "{'Caption':{'is':'any'},'Caption[tag=3]':{'is':'third'},'Caption[text=null;tag=4]':{'is':'silent'},"
      "'Caption[noSuch=1]':{'is':'never'},'title':{'is':'title'},"
      "'Screen':{'view':{'x':1},'Caption':{'is':'near'},'Other':{}}}");
  Ref<Caption> caption = make<BoldCaption>();
  // Captures the caption by reference, so each call sees the tag that was set last.
  auto found = [&](const MutableDictionary& from, const char* property = nullptr) {
    return dictionaryForObjectPropertyName(from, caption, property)["is"]->description()->utf8();
  };
  auto root = t->tree();
  // The tag is still 0 here, so neither 'tag=3' nor 'tag=4' applies and the plain class name is
  // left.
  EXPECT_EQ(found(root), "any");
  caption->setTag(3);
  EXPECT_EQ(found(root), "third");
  // A node named like the property wins over a class selector, even over one whose condition
  // holds. 'view' exists only inside 'Screen', so the next search falls back to the selector with
  // tag 3.
  EXPECT_EQ(found(root, "title"), "title");
  EXPECT_EQ(found(root, "view"), "third");
  caption->setTag(4);
  // Both conditions have to hold: the tag is 4, and the text is null because no one has set it.
  EXPECT_EQ(found(root), "silent");
  // Nearness counts more than precision. 'Screen.view' has no match, and its parent offers a plain
  // 'Caption', which is taken although the top node has a selector for tag 4.
  EXPECT_EQ(found(node(t, "Screen.view")), "near");
  EXPECT_TRUE(equal(dictionaryForClass(node(t, "Screen.Other"), BoldCaption::theClass())["is"], "near"));
  EXPECT_TRUE(equal(dictionaryForKey(node(t, "Screen.Other"), "title"), node(t, "title")));

  // If nothing matches, the result is an empty node. A search that starts there continues in the surrounding nodes.
  auto noMatch = dictionaryForObjectPropertyName(node(t, "Screen"), NSNull::null(), nullptr);
  EXPECT_TRUE(isEmpty(noMatch));
  EXPECT_EQ(found(noMatch), "near");
}

TEST_F(Trees, FindNodesThatTheProgramAdds) {
  auto t = tree("{'A':{'a':1}}");
  t->addDictionaryForKey(as<NSMutableDictionary>(dictionaryOf({{"b", box(2)}})->mutableCopy()), "B");
  Log log;
  t->addDictionaryForKey(make<NSMutableDictionary>(), "A");
  EXPECT_TRUE(log.has("tree already contains an object for key 'A'"));

  // Nodes set directly on the top dictionary take part in the search as well. The quoted '5' in
  // the key has to match the number 5 of the property.
  setDictionaryForKey(t->tree(), make<NSMutableDictionary>(), "Caption[tag='5']");
  auto caption = make<Caption>();
  caption->setTag(5);
  EXPECT_EQ(t->dictionaryForObjectPropertyName(caption, nullptr), t->dictionaryForKey("Caption[tag='5']"));
  t->removeDictionaryForKey("B");
  EXPECT_FALSE(t->dictionaryForKey("B"));
}

TEST(SelectorKeys, HaveOneNormalForm) {
  // Spaces are dropped, values get quotes, and whatever follows the closing bracket is cut off.
  for (auto key : {"Foo[ a = 'b' ]", "Foo[a=b]", " Foo [a='b'] and more"})
    EXPECT_EQ(QWCascadingTreeItemFormat::normalizeFormat(key)->utf8(), "Foo[a='b']");
  // Conditions stay in the order in which they were written; they aren't sorted by name.
  EXPECT_EQ(QWCascadingTreeItemFormat::normalizeFormat("Foo[b=2;a=1]")->utf8(), "Foo[b='2';a='1']");
}

// ---- nodes

TEST_F(Trees, ShowTheirInternalEntries) {
  auto t = tree("{'MyView':{'button':{'x':1},'list':[{'y':1}]}}");
  auto view = node(t, "MyView"), button = node(t, "MyView.button");
  auto about = as<NSDictionary>(button[QWCascadingTreeNode]);
  EXPECT_TRUE(equal(about["name"], "button"));
  EXPECT_TRUE(equal(about["address"], format("address <%p>", button)));
  EXPECT_EQ(parentDictionary(button), view);
  // The empty node inside the button has the button as its parent. This link lets a search that
  // starts at an empty node go on in the surrounding nodes.
  EXPECT_EQ(parentDictionary(as<NSMutableDictionary>(button[QWCascadingTreeEmpty])), button);
  EXPECT_TRUE(as<NSDictionary>(view[QWCascadingTreeFormats])["button"]);
  // Two entries come from the file, 'button' and 'list'; the other four are internal.
  EXPECT_EQ(view->count(), 6u);

  EXPECT_EQ(path(button)->utf8(), "MyView/button");
  // A list element has no name of its own, so its path is that of the node around the list, and
  // that node is also its parent.
  auto element = as<NSMutableDictionary>(as<NSArray>(view["list"])[0]);
  EXPECT_EQ(path(element)->utf8(), "MyView");
  EXPECT_EQ(parentDictionary(element), view);

  EXPECT_FALSE(isEmpty(button));
  button->removeObjectForKey("x");
  // Internal entries don't count as content: the button still has them after 'x' is gone.
  EXPECT_TRUE(isEmpty(button));
  EXPECT_TRUE(isReservedKeyWord("@import") && isReservedKeyWord(QWCascadingTreeParent));
  EXPECT_FALSE(isReservedKeyWord("@device") || isReservedKeyWord("@ios"));

  // Both the tree and the variable hold 'MyView', so both must let go of it. The button is still
  // alive then, but doesn't keep its parent alive.
  t = nullptr;
  view = nullptr;
  EXPECT_FALSE(parentDictionary(button));
}

// A view keeps the node that it was styled with, even after another file is loaded.
TEST_F(Trees, KeepFormerNodesWhenAFileIsLoaded) {
  // 'More' is plain text at first, as no section has that name. The second file adds the section,
  // so the new node gets its content while the former node keeps the text.
  auto t = tree("{'Screen':{'Caption':{'is':'near'},'view':{'x':'More'}}}");
  auto screen = node(t, "Screen"), view = node(t, "Screen.view");
  // A change made by the program must be carried over into the node that replaces this one.
  view->setObjectForKey("changed", "y");
  t->loadContentOfFile(folder.write("more.style", "{'title':{'is':'title'},'More':{'z':1}}"));
  EXPECT_EQ(json(view), "{'x':'More','y':'changed'}");
  EXPECT_EQ(json(node(t, "Screen.view")), "{'x':{'z':1},'y':'changed'}");

  auto found = [&](const char* property) {
    return json(dictionaryForObjectPropertyName(view, make<Caption>(), property));
  };
  EXPECT_EQ(path(view)->utf8(), "Screen/view");
  EXPECT_EQ(found("other"), "{'is':'near'}");
  // The nearer 'Caption' would end the search in 'Screen'. Without it, the search from the former
  // node reaches the top, where 'title' came only with the second file.
  screen->removeObjectForKey("Caption");
  EXPECT_EQ(found("title"), "{'is':'title'}");  // the top node is still the same object
  t->reloadAfterFileUpdate();
  EXPECT_EQ(found("title"), "{'is':'title'}");
  t = nullptr;
  EXPECT_EQ(parentDictionary(view), screen);
  EXPECT_FALSE(parentDictionary(screen));
}

// The resolved content of a section must not depend on which thread reads it first, nor on earlier changes to other
// sections.
TEST_F(Trees, GiveEveryThreadTheSameNode) {
  auto t = tree("{'A':{'@inherits':['B'],'x':'C'},'B':{'b':{'y':1}},'C':{'z':1}}");
  // The change is made before 'A' is read for the first time. 'A' must still inherit 'b' as the
  // file defines it, without 'y'.
  as<NSMutableDictionary>(as<NSDictionary>(t->dictionaryForKey("B"))["b"])->setObjectForKey("changed", "y");
  std::vector<std::string> results(8);
  std::vector<std::thread> threads;
  // Each thread writes to its own element. The vector already has its full size, so the references
  // stay valid until the threads are joined.
  for (auto& text : results) threads.emplace_back([&] { text = json(t->dictionaryForKey("A")); });
  for (auto& thread : threads) thread.join();
  for (auto& text : results) EXPECT_EQ(text, "{'x':{'z':1},'b':{'y':1}}");
}

// Responses from the web are mapped on other threads, which read the tree meanwhile.
TEST_F(Trees, CanBeReadWhileFilesAreLoaded) {
  auto t = tree("{'Screen':{'@inherits':['Base'],'view':{'x':1}},'Base':{'Caption':{'is':'there'}}}");
  std::atomic<bool> isDone = false;
  std::atomic<int> found = 0;
  std::thread reader([&] {
    auto caption = make<Caption>();
    // Also waits for one complete pass, in case all 50 loads are done before the reader gets to
    // run.
    while (!isDone || !found) {
      auto screen = as<NSMutableDictionary>(t->dictionaryForKey("Screen"));
      auto view = as<NSMutableDictionary>(screen["view"]);
      // 'Screen' has its 'Caption' only through '@inherits', so a half-resolved section would show
      // up as a missing style.
      auto style = dictionaryForObjectPropertyName(view, caption, nullptr);
      EXPECT_TRUE(equal(style["is"], "there"));
      EXPECT_TRUE(t->dictionaryForObjectPropertyName(caption, "Base")["Caption"]);
      ++found;
    }
  });
  for (int i = 0; i < 50; ++i)
    t->loadContentOfFile(folder.write(format("%d.style", i), format("{'k%d':{'x':1}}", i)->utf8()));
  isDone = true;
  reader.join();
  EXPECT_TRUE(t->dictionaryForKey("k49"));
}

// ---- files

TEST_F(Trees, ImportFilesOnceAndBeforeTheirOwnEntries) {
  // 'a' and 'b' import each other, which must not loop. Later imports replace earlier ones and own
  // entries replace both: 'y' goes from 'b' to 'c', and 'x' ends as 'a'. The nested import of 'd'
  // adds its entries to the top node, not to 'A'.
  folder.write("a.style", "/* first */ {'@import':['b', 'dir/c.json', 'none'], 'x':'a', 'A':{'@import':['d']}} // end");
  folder.write("b.style", "{'@import':['a'], 'x':'b', 'y':'b', 'z':'b'}");
  folder.write("c.json", "{'y':'c'}");
  folder.write("d.style", "{'in':'d'}");
  Log log;
  auto t = make<QWCascadingTree>(folder.at("a.style"));
  EXPECT_TRUE(log.has("there is no file 'none.style'"));
  EXPECT_EQ(json(t->tree()), "{'x':'a','y':'c','z':'b','in':'d','A':{'@import':['d']}}");
  // Counts a, b, c and d; the missing file isn't listed.
  EXPECT_EQ(t->loadedFiles()->count(), 4u);
  EXPECT_FALSE(t->loadContentOfFile(folder.at("b.style")));
}

TEST_F(Trees, ReportFilesThatCanNotBeRead) {
  auto t = tree("{'x':1}");
  struct {
    // Null content stands for a file that doesn't exist.
    const char *content, *warning;
  } cases[] = {
      {"{\n'a':{\n'b' 1}}", "invalid format in file 'bad.style' at line : '3' with error : 'Missing a colon"},
      {"[1]", "at line : '1' with error : 'The top level isn't an object.'"},
      {nullptr, "file 'bad.style' can't be read"},
  };
  for (auto& c : cases) {
    Log log;
    auto path = folder.at("bad.style");
    if (c.content)
      folder.write("bad.style", c.content);
    else
      NSFileManager::defaultManager()->removeItemAtPath(path);
    EXPECT_FALSE(t->loadContentOfFile(path));
    EXPECT_TRUE(log.has(c.warning)) << log.lines.front();
    EXPECT_EQ(json(t->tree()), "{'x':1}");
    EXPECT_TRUE(t->loadedFiles()->containsObject(path));
    // A failed file is listed as loaded too. Each case uses the same path, so it has to be removed
    // before the next one can be read.
    t->loadedFiles()->removeObject(path);
  }
  EXPECT_FALSE(t->loadContentOfFile(nullptr));
}

TEST_F(Trees, ResolveAppendedContentWithTheNextLoad) {
  auto t = tree("{'A':{'a':'B','@ios > 7':{'@iPad':{'b':1}}}}");
  EXPECT_TRUE(t->appendContentOfFile(folder.write("more.style", "{'B':{'@inherits':['C']},'C':{'x':1}}")));
  // Appending leaves references and '@inherits' as they are. The first load has removed only the
  // outer condition, '@ios > 7', and left '@iPad' inside it for the next load.
  EXPECT_EQ(json(t->tree()), "{'A':{'a':'B','@iPad':{'b':1}},'B':{'@inherits':['C']},'C':{'x':1}}");
  t->loadContentOfFile(folder.write("last.style", "{}"));
  EXPECT_EQ(json(t->tree()), "{'A':{'a':{'x':1},'b':1},'B':{'x':1},'C':{'x':1}}");
}

TEST_F(Trees, InheritFromAppendedContent) {
  auto t = make<QWCascadingTree>();
  t->appendContentOfFile(folder.write("base.style", "{'Base':{'x':1,'@iPad':{'y':1}}}"));
  t->loadContentOfFile(folder.write("app.style", "{'A':{'@inherits':['Base'],'b':'Base'}}"));
  // The '@iPad' entries of 'Base' must be merged before others use it, since 'A' gets 'y' both by
  // inheritance and through its reference 'b'.
  EXPECT_EQ(json(t->tree()), "{'Base':{'x':1,'y':1},'A':{'b':{'x':1,'y':1},'x':1,'y':1}}");
}

// ---- changed files

class Reloader : public NSObject {
  OBJECT(Reloader, NSObject)
  static void addObserverForPathObjectUsingBlock(Class&, const String& path, const Object& observer,
                                                 const QWResourceManager::Observation& block) {
    // Keeps only a weak reference to the observer, so this static table doesn't extend a tree's
    // life.
    blocks[path->utf8()] = [observer = Weak<NSObject>(observer), block](const String& path) { block(observer, path); };
  }
  OPERATION("addObserverForPath:object:usingBlock:", addObserverForPathObjectUsingBlock)
  static void removeObserver(Class&, const Object&) { blocks.clear(); }
  OPERATION("removeObserver:", removeObserver)

  static inline std::map<std::string, std::function<void(const String&)>> blocks;
};
IMPLEMENT(Reloader)

TEST_F(Trees, AreLoadedAgainInTheirOrderWhenAFileChanges) {
  // Must happen before the tree is made, so that its files are observed through Reloader.
  QWResourceManager::setResourceManagerClass(&Reloader::theClass());
  auto first = folder.write("first.style", "{'x':1,'y':1}"), second = folder.write("second.style", "{'x':2}");
  auto t = make<QWCascadingTree>(first);
  t->loadContentOfFile(second);
  auto moved = folder.write("moved.style", "{'x':3,'z':3}");
  // A copy, because removeObserver() empties the map and would otherwise destroy the function
  // while it runs.
  auto changed = Reloader::blocks[first->utf8()];
  changed(moved);
  QWResourceManager::setResourceManagerClass(nullptr);
  // 'moved' takes the first place, so 'y' disappears and 'z' appears. The second file is loaded
  // after it and sets 'x' from 3 back to 2.
  EXPECT_EQ(json(t->tree()), "{'x':2,'z':3}");
  EXPECT_EQ(Reloader::blocks.size(), 2u);
  Reloader::blocks.clear();
}

TEST(Dictionaries, MadeOutsideATreeAreFoundThroughSelectorsToo) {
  auto styles = make<NSMutableDictionary>();
  auto label = make<NSMutableDictionary>(), title = make<NSMutableDictionary>();
  setDictionaryForKey(styles, label, "NSString");
  setDictionaryForKey(styles, title, "title");
  EXPECT_EQ(dictionaryForObjectPropertyName(styles, "a text", nullptr), label);
  EXPECT_EQ(dictionaryForObjectPropertyName(styles, "a text", "title"), title);
  // A number isn't an NSString and no key is called 'subtitle', so neither way leads to the label.
  EXPECT_NE(dictionaryForObjectPropertyName(styles, box(1), "subtitle"), label);
}

}  // namespace
