/*
 * Checks how views are named, found by name or key path, printed as a tree and created from a
 * class. The tests build small trees with named(), search them from the root and compare the
 * result with the view they put in. Where a lookup may fail, a Log counts the warnings.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+Factory.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/UIView+QWDebug.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Log.h"

namespace {

// A null name leaves the view unnamed. Subviews are added in the given order, on which the search
// and hierarchy tests depend.
template <class T = UIView>
Ref<T> named(const char* name, std::initializer_list<Ref<UIView>> subviews = {}) {
  auto view = make<T>();
  if (name) viewName.set(*view, name);
  for (auto& subview : subviews) view->addSubview(subview);
  return view;
}

TEST(ViewNames, AreCopiedAndFoundByKey) {
  auto name = make<NSMutableString>("title");
  auto view = make<UIView>();
  auto button = make<UIBarButtonItem>();
  viewName.set(*view, name);
  button->setValueForKey("back", "name");
  // The string changes after it was set, yet the view must still answer "title", so it can't share
  // the caller's mutable string.
  name->appendString("!");
  EXPECT_TRUE(equal(view->valueForKey("name"), "title"));
  EXPECT_TRUE(equal(viewName(*button), "back"));
}

TEST(ViewNames, FindAViewDepthFirst) {
  auto deep = named("title"), later = named("title");
  // The first title lies two levels down in the first branch, the second directly below the root.
  // A search level by level would return later.
  auto root = named("root", {named(nullptr, {deep}), later});
  EXPECT_EQ(viewWithName(root, "root"), root);
  EXPECT_EQ(viewWithName(root, "title"), deep);
  EXPECT_FALSE(viewWithName(root, "missing"));
}

// A style sheet may misspell the name of a view, or replace the view by one of another class.
TEST(ViewNames, FindAPartOrCreateAReplacement) {
  auto facts = named<UILabel>("facts");
  auto page = named("page", {named("story"), facts});
  Log log;
  EXPECT_EQ(requiredViewWithName<UILabel>(page, "facts"), facts);
  EXPECT_TRUE(log.lines.empty());
  // "story" exists but is a plain UIView, "credits" doesn't exist.
  for (auto name : {"story", "credits"}) {
    auto replacement = requiredViewWithName<UILabel>(page, name);
    ASSERT_TRUE(replacement);
    // This second request finds the replacement and logs nothing, hence two lines in total for two
    // names.
    EXPECT_EQ(requiredViewWithName<UILabel>(page, name), replacement);
    EXPECT_TRUE(log.has("No UILabel named '" + std::string(name) + "' was found in this UIView"));
    EXPECT_TRUE(replacement->superview()->clipsToBounds() && CGRectIsEmpty(replacement->superview()->frame()))
        << "the replacement must be invisible";
  }
  EXPECT_EQ(log.lines.size(), 2u);
}

TEST(ViewNames, FormKeyPathsWithProperties) {
  auto title = named<UILabel>("title");
  auto layer = named("layer");  // this is also the name of a property
  auto content = named("content", {title});
  auto root = named(nullptr, {content, layer});
  title->setText("Alba");

  // A path that ends at something other than a view, such as a text or the root's null superview,
  // gives null silently. A step that can't be followed also costs one log line.
  struct {
    const char* path;
    Ref<UIView> found;
    size_t lines;
  } cases[] = {
      {"content.title", title, 0},   {"layer", layer, 0},  {"content.superview.layer", layer, 0},
      {"content.superview", {}, 0},  // leads back to the receiver
      {"content.title.text", {}, 0}, {"superview", {}, 0}, {"superview.content", {}, 1},
      {"content.missing", {}, 1},    {"", {}, 1},
  };
  for (auto& c : cases) {
    Log log;
    EXPECT_EQ(viewWithKeyPath(root, c.path), c.found) << c.path;
    EXPECT_EQ(log.lines.size(), c.lines) << c.path;
    EXPECT_EQ(log.has("Could not find view for keypath : " + std::string(c.path) + " in "), c.lines > 0) << c.path;
  }
  EXPECT_FALSE(viewWithKeyPath(root, {}));
}

TEST(ViewHierarchy, HasALineForEachView) {
  auto first = named("first", {named<UILabel>("title")}), last = named("last", {named(nullptr)});
  first->setBackgroundColor(UIColor::colorWithRedGreenBlueAlpha(1, 0.5, 0, 0.25));
  last->setTag(3);
  auto root = named(nullptr, {first, last});
  // The bar in the third line continues the branch because last still follows first; below last
  // there is a blank.
  EXPECT_EQ(viewHierarchy(root)->utf8(),
            "+- UIView(name:(null),tag:0)\n"
            "  +- UIView(name:first,tag:0,bck:1 0.5 0 0.25)\n"
            "  | +- UILabel(name:title,tag:0)\n"
            "  +- UIView(name:last,tag:3)\n"
            "    +- UIView(name:(null),tag:0)\n");
}

TEST(ViewFactory, CreatesViewsOfTheGivenClass) {
  EXPECT_TRUE(is<UILabel>(view(UILabel::theClass())));
  auto label = viewWithFrame(UILabel::theClass(), {{1, 2}, {3, 4}});
  EXPECT_TRUE(is<UILabel>(label));
  EXPECT_EQ(label->frame(), (CGRect{{1, 2}, {3, 4}}));
}

}  // namespace
