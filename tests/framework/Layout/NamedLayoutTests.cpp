/*
 * Checks placeholders that represent a view of a given name, and named layouts built from them.
 * Applying a layout replaces the view's boxes, moves the views that its placeholders find by name
 * into place, and fades out the named views it lacks. Without an animation this happens at once.
 * Otherwise the change takes time on the screen's clock, which the tests step by hand, and the
 * completion, which the fixture records by name, follows when the time is up.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Layout/QWLayoutViewProxy.h"
#include "framework/Classes/Layout/UIView+QWMultiLayout.h"
#include "tests/Finger.h"
#include "tests/Log.h"
#include "tests/framework/Layout/Pieces.h"

static Object proxyFor(const char* name) {
  auto proxy = make<QWLayoutViewProxy>();
  proxy->setName(name);
  return proxy;
}

TEST(ViewProxy, MovesAndPlacesItsView) {
  auto poster = as<UIView>(block(40, 60));
  viewName.set(*poster, "poster");
  auto formerParent = make<UIView>();
  formerParent->addSubview(poster);
  auto proxy = proxyFor("poster"), missing = proxyFor("nobody"), host = proxyFor("host");
  // One placeholder finds no view and host finds the very view that contains it, so both take no
  // room and the poster follows directly at y = 10. It is centred in the width of 50, hence x = 5.
  auto view = viewOf({200, 300}, column({block(50, 10), missing, host, proxy}));
  viewName.set(*view, "host");
  view->addSubview(formerParent);
  view->layoutIfNeeded();
  EXPECT_EQ(poster->superview(), view);
  EXPECT_EQ(poster->frame(), CGRectMake(5, 10, 40, 60));

  as<BlockView>(poster)->size = {40, 80};
  layoutBox(poster).invalidateLayout();  // invalidates the tree that contains its placeholder
  view->layoutIfNeeded();
  EXPECT_EQ(poster->frame().size.height, 80);
  poster->setHidden(true);
  view->layoutIfNeeded();
  EXPECT_EQ(layoutBoxOf(proxy)->lastPreferedSize(), CGSize());
  EXPECT_EQ(layoutBoxOf(proxy)->fixedSize(), CGSize());
}

TEST(ViewProxy, RejectsAViewThatContainsIt) {
  Log log;
  auto outer = viewOf({200, 300}, proxyFor("inner")), inner = make<UIView>();
  viewName.set(*inner, "inner");
  outer->addSubview(inner);
  outer->layoutIfNeeded();
  inner->removeFromSuperview();
  // The placeholder in outer still represents inner, so putting outer into inner would close a
  // loop.
  layoutBox(inner).addLayoutBox(outer);
  EXPECT_EQ(log.lines.size(), 1u);
  EXPECT_FALSE(outer->superview());
  // A plain subview bypasses the check of the boxes, so the next layout itself must refrain from
  // pulling inner into outer.
  inner->addSubview(outer);
  outer->setNeedsLayout();
  outer->layoutIfNeeded();
  EXPECT_EQ(outer->superview(), inner);
}

namespace {

// Provides a view in a window with three named blocks of 40 x 20 and three layouts, each of which
// lacks one of the blocks, so that a change makes views come and go.
class NamedLayouts : public testing::Test {
 protected:
  NamedLayouts() {
    for (auto name : {"poster", "title", "story"}) {
      auto part = as<UIView>(block(40, 20));
      viewName.set(*part, name);
      view->addSubview(part);
    }
    layoutBox(view).setSizeToFitLayoutBoxes(false);
    add("list", column({proxyFor("poster"), proxyFor("title")}));
    add("card", row({proxyFor("title"), proxyFor("poster")}));
    add("page", column({proxyFor("story"), proxyFor("title")}));
    screen.window->addSubview(view);
  }
  void add(const char* name, const Object& box) {
    auto layout = make<QWLayoutDescription>();
    layout->setName(name);
    layout->layoutBoxes()->addObject(box);
    layoutDescriptions(view)->addObject(layout);
  }
  void change(const char* name, bool animated = true) {
    setLayoutNamedAnimatedCompletion(view, name, animated, [this, name] { completions += name + std::string(" "); });
  }
  UIView& named(const char* name) { return *viewWithName(view, name); }

  Screen screen;
  Ref<UIView> view = make<UIView>(CGRectMake(0, 0, 100, 100));
  std::string completions;
};

}  // namespace

TEST_F(NamedLayouts, FadeOutViewsThatTheyDoNotContain) {
  change("list");  // the first layout is applied without an animation
  EXPECT_EQ(completions, "list ");
  EXPECT_EQ(named("poster").frame(), CGRectMake(0, 0, 40, 20));
  EXPECT_EQ(named("title").frame(), CGRectMake(0, 20, 40, 20));
  EXPECT_EQ(named("story").alpha(), 0);
  change("list");
  EXPECT_EQ(completions, "list ");

  change("page");
  // A view that leaves gets its final alpha at once, whereas the story is still at 0 and appears
  // while the clock runs; the completion follows within 0.4 + 0.3 seconds.
  EXPECT_EQ(named("poster").alpha(), 0);
  EXPECT_EQ(named("story").alpha(), 0);
  EXPECT_EQ(named("title").frame(), CGRectMake(0, 20, 40, 20));
  screen.clock.step(0.4);
  EXPECT_EQ(named("story").alpha(), 1);
  EXPECT_EQ(completions, "list ");
  screen.clock.step(0.3);
  EXPECT_EQ(completions, "list page ");

  change("nothing of that name", false);
  EXPECT_EQ(named("title").alpha(), 0);
  EXPECT_FALSE(layoutBox(view).layoutBoxes());
}

TEST_F(NamedLayouts, ApplyTheLatestOfSeveral) {
  change("list");
  change("page");
  screen.clock.step(0.1);
  // Interrupts the change to page. The story, which was to appear, must end at 0 and the poster at
  // 1, and both completions still run, in order.
  change("card");
  screen.clock.step(2);
  EXPECT_EQ(named("story").alpha(), 0);
  EXPECT_EQ(named("poster").alpha(), 1);
  EXPECT_EQ(named("title").frame(), CGRectMake(0, 0, 40, 20));
  EXPECT_EQ(named("poster").frame(), CGRectMake(40, 0, 40, 20));
  EXPECT_EQ(completions, "list page card ");
}

TEST_F(NamedLayouts, WorkInAViewWithinAnotherLayout) {
  layoutBox(view).setFixedSize({100, 100});
  auto outer = viewOf({200, 300}, column({block(10, 30), view}));
  screen.window->addSubview(outer);
  change("list");
  change("card");
  screen.clock.step(1);
  EXPECT_EQ(view->frame(), CGRectMake(0, 30, 100, 100));
  EXPECT_EQ(named("poster").frame(), CGRectMake(40, 0, 40, 20));
  EXPECT_EQ(named("poster").superview(), view);
  EXPECT_EQ(named("story").alpha(), 0);
}

TEST_F(NamedLayouts, ReturnViewsFromContainersOfTheFormerLayout) {
  auto frame = make<UIView>();
  layoutBox(frame).addLayoutBox(proxyFor("title"));
  add("framed", column({frame}));
  change("framed", false);
  EXPECT_EQ(named("title").superview(), frame);
  change("list", false);
  // The helper named dereferences what it finds, so the test has to stop here if the view was
  // lost.
  ASSERT_TRUE(viewWithName(view, "title"));
  EXPECT_EQ(named("title").superview(), view);
}

TEST_F(NamedLayouts, CompleteEvenIfTheirViewIsReleased) {
  change("list");
  change("page");
  Weak<UIView> released = view;
  view->removeFromSuperview();
  // Drops the test's last strong reference. The running change must not keep the view alive for
  // good, yet its completion has to run.
  view = nullptr;
  screen.clock.step(2);
  EXPECT_FALSE(released);
  EXPECT_EQ(completions, "list page ");
}

TEST(NamedLayout, CanBeDeclaredInAStyleSheet) {
  auto view = make<UIView>();
  auto attributes = dictionaryOf({{"alpha", "0.5"}});
  auto boxes = arrayOf(dictionaryOf({{"@class", "QWLayoutViewProxy"}, {"name", "title"}}));
  // The attributes are applied to the view along with the layout, and the text 0.5 is converted to
  // a number.
  auto layout = dictionaryOf({{"name", "small"}, {"layoutBoxes", boxes}, {"viewAttributes", attributes}});
  transformToObject(dictionaryOf({{"layoutDescriptions", arrayOf(layout)}}), view);
  auto small = layoutDescriptionNamed(view, "small");
  ASSERT_TRUE(small);
  EXPECT_TRUE(is<QWLayoutViewProxy>(small->layoutBoxes()->objectAtIndex(0)));
  setLayoutAnimatedCompletion(view, small, false, nullptr);
  EXPECT_EQ(view->alpha(), 0.5);
}

TEST(NamedLayout, IsReportedIfItIsMissing) {
  auto view = make<UIView>();
  layoutDescriptions(view)->addObject(dictionaryOf({{"name", "wide"}}));  // its "@class" is missing
  Log log;
  // The entry has the right name but is not a layout, so the search passes over it.
  setLayoutNamedAnimatedCompletion(view, "wide", false, nullptr);
  EXPECT_TRUE(log.has("has no layout named 'wide'"));
}
