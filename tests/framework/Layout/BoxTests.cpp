/*
 * Checks the boxes that measure and place views: their limits, the tree they form, when kept sizes
 * are discarded, and how boxes are found by name or built from style sheets. Box trees come from
 * helpers such as column and row, and viewOf puts a tree into a view. A layout measures the tree
 * and sets the frames; a later change clears the sizes in the whole tree and reports its root
 * once, until the next layout measures again.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Layout/QWLayoutViewProxy.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "tests/Log.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"
#include "tests/framework/Layout/Pieces.h"

static CGSize preferredSize(const Object& node, CGSize size) {
  return layoutBoxOf(node)->preferredSizeConstraintToSize(size);
}
template <class T>
static Ref<T> namedView(const char* name) {
  auto view = make<T>();
  viewName.set(*view, name);
  return view;
}

TEST(LayoutBox, RespectsItsLimits) {
  auto box = make<QWLayoutBox>();
  EXPECT_EQ(box->fixedSize(), (CGSize{FLT_MAX, FLT_MAX}));
  box->setFixedWidth(40);
  EXPECT_EQ(box->fixedWidth(), 40);
  EXPECT_EQ(box->fixedSize(), (CGSize{FLT_MAX, FLT_MAX}));  // applies only once the height is fixed, too
  // FLT_MAX stands for no limit, so this releases the width again.
  box->setFixedWidth(FLT_MAX);
  EXPECT_EQ(preferredSize(box, {100, 50}), (CGSize{100, 50}));
  // The available 100 would be raised to 120 and is then cut to 80.
  box->setMinimumWidth(120);
  box->setMaximumWidth(80);  // the maximum takes precedence
  EXPECT_EQ(preferredSize(box, {100, 50}), (CGSize{80, 50}));
}

TEST(LayoutBox, IgnoresInvalidLengths) {
  Log log;
  auto box = make<QWLayoutBox>();
  box->setMaximumWidth(80);
  // Each rejected value leaves the 80 in place and logs one line; with the padding below that
  // makes four.
  for (CGFloat invalid : {-5.0, double(NAN), double(INFINITY)}) box->setMaximumWidth(invalid);
  box->setPaddingTop(NAN);
  EXPECT_EQ(box->maximumWidth(), 80);
  EXPECT_EQ(box->paddingTop(), 0);
  EXPECT_EQ(log.lines.size(), 4u);
}

TEST(LayoutBox, HasLengthsThatCanBeBound) {
  auto one = make<UIView>(), other = make<UIView>();
  // The keys name properties of the views, while the test sets them through the boxes, so a change
  // in a box must reach observers of its view.
  for (auto key : {"marginTop", "fixedHeight"}) bindToObjectWithKeyPath(one, key, other, key);
  layoutBox(one).setMarginTop(7);
  layoutBox(one).setFixedHeight(44);
  EXPECT_EQ(layoutBox(other).marginTop(), 7);
  EXPECT_EQ(layoutBox(other).fixedHeight(), 44);
}

TEST(LayoutBox, InvalidatesItsTreeOnceWhenItChanges) {
  auto first = block(50, 50), second = block(60, 60);
  auto box = column({row({first}), second});
  auto view = viewOf({200, 300}, box);
  int invalidations = 0;
  layoutBox(view).setInvalidatedLayoutBlock([&](const Object& root) { invalidations += root == view; });

  layoutBoxOf(first)->setMarginTop(5);  // nothing has been measured yet
  EXPECT_EQ(invalidations, 0);
  view->layoutIfNeeded();
  int measurementsBefore = as<BlockView>(second)->measurements;
  // Asks for another pass without invalidating the boxes, so the kept sizes must be used and
  // second is not measured again.
  view->setNeedsLayout();
  view->layoutIfNeeded();
  EXPECT_EQ(as<BlockView>(second)->measurements, measurementsBefore);

  // The first change clears the sizes of the tree; the next two find nothing left to clear, so the
  // root is reported once.
  layoutBoxOf(first)->setPadding({1, 1, 1, 1});
  as<UIView>(first)->setHidden(true);
  as<UIView>(first)->setHidden(true);
  EXPECT_EQ(invalidations, 1);
  // This box did not change, but its size goes too, because a change elsewhere in the tree may
  // affect it.
  EXPECT_EQ(layoutBoxOf(second)->lastComputedSize(), CGSize());
  view->layoutIfNeeded();
  EXPECT_GT(as<BlockView>(second)->measurements, measurementsBefore);
}

TEST(LayoutBox, ManagesItsChildrenAndItsTree) {
  auto visible = block(9, 9);
  auto hidden = make<QWLayoutBox>();
  hidden->setHidden(true);
  auto box = as<QWLayoutBox>(column({visible, hidden}));
  EXPECT_EQ(box->previousVisibleBoxFromIndex(1), visible);
  box->addLayoutBox(visible);  // adding it again moves it to the end
  EXPECT_FALSE(box->previousVisibleBoxFromIndex(0));
  auto inner = row({});
  box->addLayoutBox(inner);
  layoutBoxOf(inner)->addLayoutBox(visible);  // adding it to another box moves it there
  EXPECT_EQ(box->children().size(), 2u);
  auto view = viewOf({100, 100}, box);
  view->layoutIfNeeded();
  box->updateStylesheets();  // no effect, because the box isn't the root
  EXPECT_NE(box->lastComputedSize(), CGSize());
  // Without a container the box is the root itself, and the same call now clears its sizes.
  box->setContainerLayoutBox(nullptr);
  box->updateStylesheets();
  EXPECT_EQ(box->lastComputedSize(), CGSize());
}

TEST(LayoutBox, AddsItsViewsToTheContainerView) {
  auto label = make<UILabel>(), other = make<UILabel>();
  label->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
  auto card = make<UIView>();
  layoutBox(card).addLayoutBox(other);
  auto box = column({row({label}), card});
  auto view = viewOf({200, 300}, box);
  // Rows and columns are no views, so the label lands in the nearest view above them, whereas
  // other stays in card.
  EXPECT_EQ(label->superview(), view);
  EXPECT_EQ(label->autoresizingMask(), UIViewAutoresizingNone);

  layoutBox(view).removeLayoutBox(box);
  EXPECT_FALSE(label->superview());
  EXPECT_FALSE(card->superview());
  EXPECT_FALSE(layoutBoxOf(box)->containerLayoutBox());
  EXPECT_FALSE(layoutBoxOf(box)->containerLayoutView());

  layoutBox(view).addLayoutBox(box);  // the box returns with all its children
  EXPECT_EQ(label->superview(), view);
  EXPECT_EQ(card->superview(), view);
  EXPECT_EQ(other->superview(), card);

  view = nullptr;
  // The box outlives its view and must not be left with a pointer to it.
  EXPECT_FALSE(layoutBoxOf(box)->containerLayoutBox());
}

TEST(LayoutBox, RejectsItselfAndOtherObjectsAsChildren) {
  Log log;
  auto inner = column({}), outer = column({inner});
  auto view = viewOf({100, 100}, outer);
  // The inner box lies within outer, which lies within view, so adding either of them would close
  // a loop.
  layoutBoxOf(inner)->addLayoutBox(outer);
  layoutBoxOf(inner)->addLayoutBox(view);
  layoutBoxOf(inner)->addLayoutBox("text");
  auto list = make<QWArrayCollection>();
  list->addObjectsFromArray(arrayOf(outer, block(10, 10)));
  layoutBoxOf(inner)->setLayoutBoxes(list);
  // Of the list, the block is accepted and outer is refused, which accounts for the one child and
  // the fourth log line.
  EXPECT_EQ(layoutBoxOf(inner)->children().size(), 1u);
  EXPECT_EQ(log.lines.size(), 4u);
  // A loop in the tree would keep this from ending.
  view->layoutIfNeeded();
}

TEST(LayoutBox, HasOneContainer) {
  auto label = words({50});
  auto first = viewOf({200, 100}, column({label, block(10, 10)})), second = viewOf({200, 100}, column({}));
  first->layoutIfNeeded();
  auto newContainer = layoutBox(second).children()[0];
  newContainer->addLayoutBox(label);
  first->layoutIfNeeded();
  second->layoutIfNeeded();
  EXPECT_EQ(framesIn(first), "0 0 10 10, 0 0 10 10");
  EXPECT_EQ(framesIn(second), "0 0 200 20, 0 0 200 20");
  // The first view must have forgotten the label, or it would take it out of the second one here.
  layoutBox(first).removeAllLayoutBoxes();
  EXPECT_EQ(as<UIView>(label)->superview(), second);

  auto outer = column({}), middle = column({});
  layoutBoxOf(outer)->addLayoutBox(middle);
  newContainer->addLayoutBox(middle);
  // By now middle has left outer, so this closes no loop.
  layoutBoxOf(middle)->addLayoutBox(outer);
  second->layoutIfNeeded();
  EXPECT_EQ(layoutBoxOf(outer)->layoutBoxes()->count(), 0);
}

namespace {
// An observer that removes a box from its tree as soon as another box gets its frame.
class Remover : public NSObject {
  OBJECT(Remover, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    auto box = removed.get();
    // Later notifications find the box gone or without a container and do nothing.
    if (auto container = box ? layoutBoxOf(box)->containerLayoutBox() : Object())
      layoutBoxOf(container)->removeLayoutBox(box);
  }
  Weak<NSObject> removed;
};
IMPLEMENT(Remover)
}  // namespace

TEST(LayoutBox, CanBeRemovedDuringALayout) {
  auto first = block(50, 50), last = block(50, 50);
  auto remover = make<Remover>();
  remover->removed = last;
  first->addObserverForKeyPathOptionsContext(remover, "frame", 0);
  auto view = viewOf({200, 300}, column({first, row({last})}));
  // From here on the tree alone owns the box, so removing it destroys it in the middle of the
  // layout.
  last = nullptr;
  view->layoutIfNeeded();
  EXPECT_FALSE(remover->removed);
  // The empty row stays below the first block, centred in the width of 50, hence x = 25.
  EXPECT_EQ(framesIn(view), "0 0 50 50, 0 0 50 50, 25 50 0 0");
}

TEST(LayoutBox, IsFoundByItsName) {
  auto title = namedView<UILabel>("title"), deep = namedView<UILabel>("price");
  auto head = make<QWHorizontalBoxLayout>();
  head->setName("head");
  head->addLayoutBox(deep);
  auto price = namedView<UILabel>("price");
  auto tree = column({head, title, price});
  auto& root = *layoutBoxOf(tree);
  EXPECT_EQ(root.layoutWithName("price"), price);  // a direct child takes precedence
  EXPECT_EQ(root.layoutWithKeyPath("head.price"), deep);
  EXPECT_EQ(head->layoutWithName("price"), deep);
  EXPECT_FALSE(root.layoutWithName("nobody"));
  EXPECT_FALSE(root.layoutWithKeyPath("title.price.head"));
  EXPECT_EQ(root.layoutWithKeyPath(nullptr), &root.object());
}

TEST(LayoutBox, CanBeDeclaredInStyleSheets) {
  TreeFolder folder;
  // A box can be written as its class with a list of its contents; for a view the value is its
  // name. Text entries and unknown classes are skipped, which leaves two children in the vertical
  // box.
  auto tree = QWCascadingTree::treeWithContentOfFile(
      folder.write("Sheet.style",
                   "{ 'Card' : { 'title' : 'The film', 'layout' : [ { 'VBox' : [ { 'UILabel' : 'title', 'margins' : '1 "
                   "2 3 4' }, 'ignored',"
                   "  { '@class' : 'Nothing' }, { 'HBox' : [ { 'Flexible' : [] }, { 'UIImageView' : 'poster' } ] } ],"
                   "  'horizontalAlignment' : 'QWLayoutHorizontalAlignmentLeft', 'fixedWidth' : 80 } ] } }"));
  auto view = make<UIView>();
  Log log;
  transformToObject(as<NSDictionary>(tree->dictionaryForKey("Card")), view);
  auto box = as<QWVerticalBoxLayout>(layoutBox(view).layoutBoxes()->objectAtIndex(0));
  ASSERT_TRUE(box);
  EXPECT_EQ(box->horizontalAlignment(), QWLayoutHorizontalAlignmentLeft);
  EXPECT_EQ(box->fixedWidth(), 80);
  auto title = as<UILabel>(viewWithName(view, "title"));
  EXPECT_EQ(layoutBox(title).margins(), (UIEdgeInsets{1, 2, 3, 4}));
  auto children = box->children();
  ASSERT_EQ(children.size(), 2u);
  EXPECT_TRUE(children[1]->children()[0]->isFlexibleSpace());
  EXPECT_TRUE(is<UIImageView>(viewWithName(view, "poster")));
}
