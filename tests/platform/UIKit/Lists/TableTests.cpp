#include <gtest/gtest.h>

#include <cmath>

#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/NSException.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Gestures/UILongPressGestureRecognizer.h"
#include "platform/UIKit/Gestures/UIPinchGestureRecognizer.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"
#include "platform/UIKit/Lists/UITableHeaderFooterView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Text/UITextView.h"
#include "tests/Finger.h"

namespace {

IndexPath at(int64_t row, int64_t section = 0) { return NSIndexPath::indexPathForRowInSection(row, section); }
std::string text(const IndexPath& path) {
  return path ? std::to_string(path->section()) + "." + std::to_string(path->row()) : "none";
}
Array paths(std::initializer_list<IndexPath> all) { return make<NSArray>(std::vector<Object>(all.begin(), all.end())); }

// A cell that records changes of its states, and can run a block at its next layout.
class RecordingCell : public UITableViewCell {
  OBJECT(RecordingCell, UITableViewCell)
  void layoutSubviews() override {
    UITableViewCell::layoutSubviews();
    if (auto callback = std::exchange(onLayout, nullptr)) callback();
  }
  std::function<void()> onLayout;
  void willTransitionToState(uint64_t state) override {
    UITableViewCell::willTransitionToState(state);
    states.push_back(state);
  }
  std::vector<uint64_t> states;
};
IMPLEMENT(RecordingCell)

// A data source and delegate with sections of film names. It records the calls that it receives.
class Films : public NSObject, public UITableViewDataSource, public UITableViewDelegate {
  OBJECT(Films, NSObject)
  std::vector<std::vector<std::string>> names;
  std::vector<std::string> calls;
  std::function<CGFloat(UITableView&, int64_t row)> height;
  std::function<IndexPath(const IndexPath&)> willSelect, target;
  bool hasHeaders = false, hasGrips = false;
  int createdCells = 0;

  int64_t numberOfSectionsInTableView(TableView) override { return int64_t(names.size()); }
  int64_t tableViewNumberOfRowsInSection(TableView, int64_t s) override { return int64_t(names[size_t(s)].size()); }
  CGFloat tableViewHeightForRowAtIndexPath(TableView table, const IndexPath& path) override {
    calls.push_back("height " + text(path));
    return height ? height(*table, path->row()) : 50;
  }
  String tableViewTitleForHeaderInSection(TableView, int64_t s) override {
    return hasHeaders ? String("Section " + std::to_string(s)) : nullptr;
  }
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) override {
    calls.push_back("cell " + text(path));
    auto cell = table->dequeueReusableCellWithIdentifier("film");
    if (!cell) {
      cell = make<RecordingCell>(UITableViewCellStyleDefault, String("film"));
      cell->setShowsReorderControl(hasGrips);
      ++createdCells;
    }
    cell->textLabel()->setText(names[size_t(path->section())][size_t(path->row())]);
    return cell;
  }
  void tableViewWillDisplayCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>& cell,
                                                 const IndexPath& path) override {
    calls.push_back((cell->superview() ? "already shown " : "display ") + text(path));
  }
  IndexPath tableViewWillSelectRowAtIndexPath(TableView, const IndexPath& path) override {
    calls.push_back("will select " + text(path));
    return willSelect ? willSelect(path) : path;
  }
  void tableViewDidSelectRowAtIndexPath(TableView table, const IndexPath& path) override {
    calls.push_back("did select " + text(path) + " of " + text(table->indexPathForSelectedRow()));
  }
  void tableViewAccessoryButtonTappedForRowWithIndexPath(TableView, const IndexPath& path) override {
    calls.push_back("details " + text(path));
  }
  bool tableViewCanEditRowAtIndexPath(TableView, const IndexPath&) override { return true; }
  bool tableViewCanMoveRowAtIndexPath(TableView, const IndexPath&) override { return true; }
  IndexPath tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(TableView, const IndexPath&,
                                                                                 const IndexPath& proposed) override {
    return target ? target(proposed) : proposed;
  }
  void tableViewMoveRowAtIndexPathToIndexPath(TableView table, const IndexPath& from, const IndexPath& to) override {
    calls.push_back("move " + text(from) + " to " + text(to) + " where " +
                    table->cellForRowAtIndexPath(to)->textLabel()->text()->utf8() + " stands");
    auto& source = names[size_t(from->section())];
    auto name = source[size_t(from->row())];
    source.erase(source.begin() + from->row());
    auto& destination = names[size_t(to->section())];
    destination.insert(destination.begin() + to->row(), name);
  }
  void tableViewCommitEditingStyleForRowAtIndexPath(TableView table, UITableViewCellEditingStyle style,
                                                    const IndexPath& path) override {
    calls.push_back("commit " + std::to_string(style) + " " + text(path));
    auto& section = names[size_t(path->section())];
    section.erase(section.begin() + path->row());
    table->deleteRowsAtIndexPathsWithRowAnimation(paths({path}), UITableViewRowAnimationFade);
  }
};
IMPLEMENT(Films)

struct Tables : testing::Test {
  void show(std::vector<std::vector<std::string>> names, UITableViewStyle style = UITableViewStylePlain) {
    films->names = std::move(names);
    table = make<UITableView>(CGRectMake(0, 0, 320, 200), style);
    table->setDataSource(Ref<UITableViewDataSource>(films.get()));
    table->setDelegate(Ref<UIScrollViewDelegate>(films.get()));
    screen.window->addSubview(table);
    screen.clock.step();
  }
  static std::vector<std::string> numbered(int count) {
    std::vector<std::string> names;
    for (int i = 0; i < count; ++i) names.push_back("film " + std::to_string(i));
    return names;
  }
  Ref<RecordingCell> cell(int64_t row, int64_t section = 0) {
    return as<RecordingCell>(table->cellForRowAtIndexPath(at(row, section)));
  }
  std::vector<std::string> takeCalls() { return std::exchange(films->calls, {}); }
  using Calls = std::vector<std::string>;

  Screen screen;
  Ref<Films> films = make<Films>();
  Ref<UITableView> table;
};

TEST_F(Tables, MeasureAllRowsBeforeTheyCreateCells) {
  show({{"a", "b"}});
  EXPECT_EQ(takeCalls(), (Calls{"height 0.0", "height 0.1", "cell 0.0", "display 0.0", "cell 0.1", "display 0.1"}));
}

TEST_F(Tables, KeepTheHeightsOfRowsWhenTheyGrow) {
  show({{"a", "b"}});
  auto height = cell(0)->frame().size.height;
  for (int i = 0; i < 2; ++i) cell(i)->setAutoresizingMask(UIViewAutoresizingFlexibleHeight);
  table->setFrame(CGRectMake(0, 0, 320, 300));
  screen.clock.step();
  EXPECT_EQ(cell(0)->frame().size.height, height);
  EXPECT_EQ(cell(1)->frame().origin.y, height);
}

TEST_F(Tables, KeepTheLowerRowsVisibleWhileTheyShrink) {
  films->hasHeaders = true;
  show({{"a"}, {"b"}});
  auto below = cell(0, 1);
  auto header = table->hitTestWithEvent({10, below->frame().origin.y - 5}, nullptr);
  UIView::animateWithDurationAnimations(0.4, [&] { table->setFrame(CGRectMake(0, 0, 320, 50)); });
  screen.clock.step(0.2);
  EXPECT_TRUE(below->superview() && header->isDescendantOfView(table));
  screen.clock.step(1);
  table->setNeedsLayout();
  screen.clock.step();
  EXPECT_FALSE(below->superview() || header->isDescendantOfView(table));
}

TEST_F(Tables, ShowNewRowsWithoutMovingTheirText) {
  show({numbered(8)});
  table->setFrame(CGRectMake(0, 0, 320, 100));
  screen.clock.step();
  UIView::animateWithDurationAnimations(0.4, [&] {
    table->setFrame(CGRectMake(0, 0, 320, 300));
    table->layoutIfNeeded();
  });
  screen.clock.step(0.1);
  auto text = cell(5)->textLabel();
  EXPECT_EQ(text->layer()->presentationLayer()->frame(), text->frame());
}

TEST_F(Tables, KeepTheSeparatorOfReusedCellsInPlace) {
  films->height = [](auto&, int64_t row) { return row < 4 ? 50 : 100; };
  show({numbered(8)});
  ScreenPicture(UIScreen::mainScreen()->stage(), 1).update();
  table->setContentOffset({0, 200});
  screen.clock.step();
  for (auto& layer : cell(5)->layer()->sublayers())
    EXPECT_EQ(as<CALayer>(layer)->presentationLayer(), layer) << "the reused cell must not animate its layers";
}

TEST_F(Tables, ReuseCellsOfHiddenRows) {
  show({numbered(500)});
  for (CGFloat y = 0; y < 5000; y += 37) {
    table->setContentOffset({0, y});
    screen.clock.step();
  }
  EXPECT_LE(films->createdCells, 5);  // four rows fill the table, or five if the first is partly scrolled out
  EXPECT_EQ(cell(100)->textLabel()->text()->utf8(), "film 100");
}

TEST_F(Tables, OnlyAskForHeightsInAnEmptyUpdateBlock) {
  CGFloat first = 50;
  films->height = [&](auto&, int64_t row) { return row ? 50 : first; };
  show({{"a", "b", "c"}});
  takeCalls();
  auto second = cell(1);
  first = 80;
  table->beginUpdates();
  table->beginUpdates();
  table->endUpdates();
  EXPECT_EQ(takeCalls(), Calls());
  table->endUpdates();
  EXPECT_EQ(takeCalls(), (Calls{"height 0.0", "height 0.1", "height 0.2"}));
  EXPECT_EQ(cell(1), second);
  EXPECT_EQ(second->frame().origin.y, 80);
  EXPECT_LT(second->layer()->presentationLayer()->frame().origin.y, 80);  // still moving to its new position
  screen.clock.step(1);
  EXPECT_EQ(second->layer()->presentationLayer()->frame().origin.y, 80);
}

TEST_F(Tables, CanBeQueriedAndScrolledWhileTheyMeasure) {
  CGFloat height = 50;
  films->height = [&](UITableView& table, int64_t row) {
    if (row == 3) table.setContentOffset({0, CGRectGetMaxY(table.rectForRowAtIndexPath(at(row - 1)))});
    return height;
  };
  show({numbered(20)});
  height = 90;
  table->beginUpdates();
  table->endUpdates();
  EXPECT_EQ(table->contentOffset().y, 270);
  EXPECT_EQ(cell(3)->frame(), CGRectMake(0, 270, 320, 90));
}

TEST_F(Tables, HideRowsWithInvalidHeights) {
  films->height = [](auto&, int64_t row) { return row == 0 ? -5 : row == 1 ? HUGE_VAL : row == 2 ? NAN : 30; };
  show({numbered(4)});
  EXPECT_EQ(table->contentSize().height, 30);
  EXPECT_EQ(table->visibleCells()->count(), 1);
}

TEST_F(Tables, RejectUpdatesThatTheDataSourceContradicts) {
  show({{"a", "b"}});
  films->names[0].push_back("c");
  try {
    table->deleteRowsAtIndexPathsWithRowAnimation(paths({at(0)}), UITableViewRowAnimationFade);
    ADD_FAILURE();
  } catch (const NSException& e) {
    EXPECT_NE(e.reason.find("section 0 has 3 items now, where 1 are expected"), std::string::npos) << e.reason;
  }
  screen.clock.step();
  EXPECT_EQ(cell(2)->textLabel()->text()->utf8(), "c");  // the table has reloaded everything

  auto unseen = make<UITableView>(CGRectMake(0, 0, 320, 200), UITableViewStylePlain);
  unseen->setDataSource(Ref<UITableViewDataSource>(films.get()));
  unseen->insertRowsAtIndexPathsWithRowAnimation(paths({at(7)}),
                                                 UITableViewRowAnimationFade);  // nothing has been loaded yet
}

// For example, a screen that disappears releases its data source while its list still changes.
TEST_F(Tables, MayLoseTheirDataSourceBeforeAnUpdate) {
  show({{"a", "b"}});
  films = make<Films>();
  table->deleteRowsAtIndexPathsWithRowAnimation(paths({at(0)}), UITableViewRowAnimationFade);
  screen.clock.step();
  EXPECT_EQ(table->visibleCells()->count(), 0u);
}

TEST_F(Tables, MayLoseTheirDataSourceWhileTheyAreEdited) {
  show({{"a", "b", "c"}}, UITableViewStyleGrouped);
  table->setEditing(true);
  screen.clock.step();
  films = make<Films>();
  table->setNeedsLayout();
  table->setSeparatorColor(UIColor::redColor());  // every remaining cell displays the new colour
  EXPECT_EQ(table->visibleCells()->count(), 0u);
}

TEST_F(Tables, KeepTheCellThatHasTheFocus) {
  show({numbered(100)});
  auto editedCell = cell(1);
  auto field = make<UITextField>(CGRectMake(0, 0, 100, 30));
  editedCell->contentView()->addSubview(field);
  field->becomeFirstResponder();
  table->setContentOffset({0, 3000});
  screen.clock.step();
  EXPECT_TRUE(field->isFirstResponder());
  films->names[0].erase(films->names[0].begin());
  table->deleteRowsAtIndexPathsWithRowAnimation(paths({at(0)}), UITableViewRowAnimationFade);
  table->setContentOffset({0, 0});
  screen.clock.step(1);
  EXPECT_TRUE(field->isFirstResponder());
  EXPECT_EQ(cell(0), editedCell);
  EXPECT_EQ(table->indexPathsForVisibleRows()->count(), 4);
}

// A text field that makes its table measure the rows again when it loses the focus.
class UpdatingField : public UITextField {
  OBJECT(UpdatingField, UITextField)
  void didResignFirstResponder() override {
    UITextField::didResignFirstResponder();
    table->beginUpdates();
    table->endUpdates();
  }
  Ref<UITableView> table;
};
IMPLEMENT(UpdatingField)

TEST_F(Tables, CanBeReloadedWhileARowIsEdited) {
  show({numbered(3)});
  auto field = make<UpdatingField>(CGRectMake(0, 0, 100, 30));
  field->table = table;
  cell(1)->contentView()->addSubview(field);
  field->becomeFirstResponder();
  films->names = {numbered(2), numbered(1)};
  table->reloadData();
  EXPECT_FALSE(field->isFirstResponder());
  screen.clock.step();
  EXPECT_EQ(table->visibleCells()->count(), 3);
  field->table = nullptr;
}

TEST_F(Tables, KeepTheHeaderOfTheFirstRowVisible) {
  films->hasHeaders = true;
  show({numbered(10), numbered(10)});
  auto headerAt = [&](CGFloat y) {
    auto view = table->hitTestWithEvent({10, table->contentOffset().y + y}, nullptr);
    while (view && !is<UITableHeaderFooterView>(view)) view = view->superview();
    return view ? as<UITableHeaderFooterView>(view)->textLabel()->text()->utf8() : "";
  };
  table->setContentOffset({0, 120});
  screen.clock.step();
  EXPECT_EQ(headerAt(1), "Section 0");
  table->setContentOffset({0, 520});  // the next header pushes it out
  screen.clock.step();
  EXPECT_EQ(headerAt(1), "Section 0");
  EXPECT_EQ(headerAt(9), "Section 1");
}

TEST_F(Tables, ScrollRowsOutFromUnderTheHeader) {
  constexpr auto None = UITableViewScrollPositionNone, Top = UITableViewScrollPositionTop,
                 Middle = UITableViewScrollPositionMiddle, Bottom = UITableViewScrollPositionBottom;
  films->hasHeaders = true;
  films->height = [](auto&, int64_t row) { return row == 8 ? 195 : row == 9 ? 150 : 50; };
  for (auto style : {UITableViewStylePlain, UITableViewStyleGrouped}) {
    show({numbered(20), numbered(20)}, style);
    table->setContentInset({30, 0, 20, 0});  // leaves a visible height of 200
    table->setFrame(CGRectMake(0, 0, 320, 250));
    CGFloat header = style == UITableViewStylePlain ? table->rectForHeaderInSection(1).size.height : 0;
    struct Case {
      const char* what;
      UITableViewScrollPosition position;
      int64_t row;
      CGFloat before, after;  // the distance from the top of the visible area to the row
    };
    for (auto& c : {Case{"a row above", None, 5, -300, header},
                    {"a row that the header covers", None, 5, header - 1, header},
                    {"a row right below the header", None, 5, header, header},
                    {"a row at the bottom", None, 5, 150, 150},
                    {"a row below", None, 5, 400, 150},
                    {"a row that doesn't fit below the header", None, 8, 400, header ? header : 5},
                    {"the top", Top, 5, 80, header},
                    {"the middle", Middle, 5, 0, 75},
                    {"the middle for a high row", Middle, 9, 0, std::max(header, 25.0)},
                    {"the bottom", Bottom, 5, 0, 150}}) {
      SCOPED_TRACE(std::string(c.what) + (header ? " in a plain table" : " in a grouped table"));
      auto top = table->rectForRowAtIndexPath(at(c.row, 1)).origin.y - 30;
      table->setContentOffset({0, top - c.before});
      table->scrollToRowAtIndexPathAtScrollPositionAnimated(at(c.row, 1), c.position, false);
      EXPECT_NEAR(top - table->contentOffset().y, c.after, 0.01);
    }
    table->removeFromSuperview();
  }
}

TEST_F(Tables, UpdateTheirHeadersAfterEachUpdateBlock) {
  show({numbered(2)});
  EXPECT_EQ(table->rectForHeaderInSection(0).size.height, 0);
  films->hasHeaders = true;
  table->beginUpdates();
  table->endUpdates();
  EXPECT_GT(table->rectForHeaderInSection(0).size.height, 0);
  EXPECT_EQ(cell(0)->frame().origin.y, table->rectForHeaderInSection(0).size.height);
}

// ---- touches

// A view that handles touches itself, like views that can be dragged and dropped.
class SilentView : public UIView {
  OBJECT(SilentView, UIView)
  void touchesBeganWithEvent(const Ref<NSSet>&, const Ref<UIEvent>&) override {}
  void touchesEndedWithEvent(const Ref<NSSet>&, const Ref<UIEvent>&) override {}
};
IMPLEMENT(SilentView)

TEST_F(Tables, MoveHeadersWithTheirRows) {
  films->hasHeaders = true;
  show({numbered(4), {"last"}});
  auto header = [&] {
    Ref<UITableHeaderFooterView> found;
    for (auto& view : table->subviews())
      if (auto each = as<UITableHeaderFooterView>(view); each && each->textLabel()->text()->hasSuffix("1"))
        found = each;
    return found;
  };
  auto visibleFrame = [](const Ref<UIView>& view) { return view->layer()->presentationLayer()->frame(); };
  EXPECT_FALSE(header());
  films->names[0] = numbered(1);
  table->deleteRowsAtIndexPathsWithRowAnimation(paths({at(1), at(2), at(3)}), UITableViewRowAnimationFade);
  screen.clock.step(0.15);
  EXPECT_NEAR(CGRectGetMaxY(visibleFrame(header())), visibleFrame(cell(0, 1)).origin.y, 0.1)
      << "the header must move into view with its row";
  screen.clock.step(1);
  auto top = visibleFrame(header()).origin.y;
  films->names[0] = numbered(4);
  table->insertRowsAtIndexPathsWithRowAnimation(paths({at(1), at(2), at(3)}), UITableViewRowAnimationFade);
  screen.clock.step(0.15);
  EXPECT_NEAR(visibleFrame(header()).origin.y, top + 75, 5) << "the header must move out of view with its row";
  screen.clock.step(1);
  EXPECT_FALSE(header());
}

TEST_F(Tables, PlaceATitleCloserToItsOwnGroup) {
  films->hasHeaders = true;
  show({{"a"}, {"b"}}, UITableViewStyleGrouped);
  Ref<UITableHeaderFooterView> header;
  for (auto& view : table->subviews())
    if (auto each = as<UITableHeaderFooterView>(view)) header = each;
  ASSERT_TRUE(header);
  auto title = header->textLabel()->frame();
  EXPECT_GT(title.origin.y, header->bounds().size.height - CGRectGetMaxY(title));
}

TEST_F(Tables, SelectRowsWhoseViewsHandleTouches) {
  show({numbered(20)});
  cell(1)->contentView()->addSubview(make<SilentView>(CGRectMake(0, 0, 320, 50)));
  takeCalls();
  screen.finger.down({100, 70});
  EXPECT_FALSE(cell(1)->highlighted());  // not highlighted yet, because the finger may be about to scroll
  screen.clock.step(0.2);
  EXPECT_TRUE(cell(1)->highlighted());
  screen.finger.up();
  EXPECT_FALSE(cell(1)->highlighted());
  EXPECT_TRUE(cell(1)->selected());
  EXPECT_EQ(takeCalls(), (Calls{"will select 0.1", "did select 0.1 of 0.1"}));

  films->willSelect = [](const IndexPath& path) { return path->row() == 2 ? nullptr : at(0); };
  screen.finger.tap({100, 120});
  EXPECT_EQ(takeCalls(), (Calls{"will select 0.2"}));
  screen.finger.tap({100, 170});
  EXPECT_EQ(takeCalls(), (Calls{"will select 0.3", "did select 0.0 of 0.0"}));

  screen.finger.down({100, 170});
  screen.clock.step(0.2);
  EXPECT_TRUE(cell(3)->highlighted());
  screen.finger.glide({100, 80}, 0.2);
  EXPECT_FALSE(cell(3)->highlighted()) << "a scrolling finger must not highlight a row";
  screen.finger.up();
  EXPECT_EQ(takeCalls().front().substr(0, 4), "cell");
}

TEST_F(Tables, SelectNoRowWhenTheFingerMovesOn) {
  show({numbered(20)});
  takeCalls();
  screen.finger.down({100, 70});
  screen.clock.step(0.2);
  screen.finger.move({107, 74});
  EXPECT_TRUE(cell(1)->highlighted()) << "a trembling finger must keep the highlight";
  screen.finger.move({112, 72});
  EXPECT_FALSE(cell(1)->highlighted());
  screen.finger.move({100, 70});
  screen.finger.up();
  EXPECT_EQ(takeCalls(), Calls()) << "a finger that returns must not select the row";
  screen.finger.drag({100, 97}, {107, 103});
  EXPECT_EQ(takeCalls(), (Calls{"will select 0.1", "did select 0.1 of 0.1"})) << "a tap may end on the next row";
}

TEST_F(Tables, SelectRowsBesideARestingThumb) {
  show({numbered(20)});
  takeCalls();
  Finger thumb(screen.clock, 1);
  thumb.down({20, 20});
  screen.clock.step(0.5);
  EXPECT_TRUE(cell(0)->highlighted());
  for (int tap : {1, 2}) {
    screen.finger.tap({100, 120});
    EXPECT_EQ(takeCalls(), (Calls{"will select 0.2", "did select 0.2 of 0.2"})) << tap;
    EXPECT_FALSE(cell(0)->highlighted());
  }
  thumb.up();
  EXPECT_EQ(takeCalls(), Calls());

  thumb.down({20, 20});
  screen.finger.tap({100, 120});
  thumb.up();
  EXPECT_EQ(takeCalls(), Calls()) << "two fingers that touch at the same time must select nothing";
}

// The rows glide past the finger, so it was meant for none of them.
TEST_F(Tables, OnlyScrollWithAFingerThatStopsThem) {
  films->hasGrips = true;
  show({numbered(500)});
  auto& finger = screen.finger;
  Finger second(screen.clock, 1);
  struct Case {
    const char* name;
    bool editing;
    std::function<void()> touch;
    bool actsAtRest = true;
  };
  for (auto& c : {Case{"a tap", false,
                       [&] {
                         finger.tap({100, 100});
                       }},
                  {"a swipe", false,
                   [&] {
                     finger.drag({200, 100}, {100, 100});
                   }},
                  {"a drag at a grip", true,
                   [&] {
                     finger.drag({300, 150}, {300, 50}, 0.3);
                   }},
                  {"two fingers", false,
                   [&] {
                     finger.down({100, 60}), second.tap({200, 140}), finger.up();
                   },
                   false},
                  {"two fingers, one at a grip", true,
                   [&] {
                     finger.down({100, 60}), second.drag({300, 150}, {300, 50}, 0.3), finger.up();
                   }},
                  {"a tap beside a scrolling finger", false,
                   [&] {
                     finger.down({100, 190});
                     finger.glide({100, 60}, 0.5);
                     second.tap({200, 100});
                     finger.up();
                   },
                   false}})
    for (bool glides : {true, false}) {
      SCOPED_TRACE(c.name + std::string(glides ? " while the table glides" : " while it rests"));
      table->setEditingAnimated(c.editing, false);
      table->setContentOffset({0, 5000});
      screen.clock.step(1);
      if (glides) finger.drag({100, 190}, {100, 20}, 0.1);
      ASSERT_EQ(table->isTooFastToTouch(), glides);
      takeCalls();
      c.touch();
      screen.clock.step(1);
      bool acts = Finger::canReach("Delete");
      for (auto& call : takeCalls()) acts |= call.starts_with("did select") || call.starts_with("move");
      EXPECT_EQ(acts, c.actsAtRest && !glides);
    }

  table->setEditingAnimated(false, false);
  finger.drag({100, 190}, {100, 20}, 0.1);
  finger.down({100, 100});
  finger.glide({100, 150}, 0.2);
  EXPECT_TRUE(table->isDragging()) << "the finger can scroll on";
  finger.up();
  finger.drag({100, 190}, {100, 20}, 0.1);
  finger.down({100, 100});
  screen.clock.step(0.5);
  takeCalls();
  second.tap({200, 140});
  EXPECT_TRUE(table->indexPathForSelectedRow()) << "another finger can tap beside one that rests";
  finger.up();
  auto pinch = make<UIPinchGestureRecognizer>();
  table->addGestureRecognizer(pinch);
  finger.drag({100, 190}, {100, 20}, 0.1);
  finger.down({100, 100});
  second.down({200, 100});
  second.glide({300, 100}, 0.2);
  EXPECT_GT(pinch->scale(), 1) << "two fingers can zoom";
  second.up();
  finger.up();
  auto press = make<UILongPressGestureRecognizer>();
  table->addGestureRecognizer(press);
  finger.drag({100, 190}, {100, 20}, 0.1);
  finger.down({100, 100});
  screen.clock.step(0.6);
  EXPECT_EQ(press->state(), UIGestureRecognizerStateBegan) << "the finger can press what has stopped under it";
  finger.up();
}

TEST_F(Tables, LeaveTouchesToTheControlsInARow) {
  show({numbered(3)});
  auto button = UIButton::buttonWithType(UIButtonTypeCustom);
  button->setFrame(CGRectMake(0, 0, 100, 50));
  cell(0)->contentView()->addSubview(button);
  auto tapped = make<UIView>(CGRectMake(0, 0, 320, 50));
  tapped->addGestureRecognizer(make<UITapGestureRecognizer>());
  cell(1)->contentView()->addSubview(tapped);
  cell(2)->setAccessoryType(UITableViewCellAccessoryDetailDisclosureButton);
  screen.clock.step();
  takeCalls();
  screen.finger.tap({50, 25});
  screen.finger.tap({50, 75});
  EXPECT_EQ(takeCalls(), Calls());
  screen.finger.tap({300, 125});
  EXPECT_EQ(takeCalls(), Calls{"details 0.2"});
}

TEST_F(Tables, EditTextsInTheirRowsUnlessARowIsSwiped) {
  show({numbered(20)});
  cell(0)->contentView()->addSubview(make<UITextField>(CGRectMake(0, 0, 320, 50)));
  cell(1)->contentView()->addSubview(make<UITextView>(CGRectMake(0, 0, 320, 50)));
  for (CGFloat y : {25, 75})
    for (CGFloat movement : {15, -15}) {
      screen.finger.down({100, y});
      screen.finger.move({100 + movement, y});
      screen.finger.up();
      EXPECT_EQ(bool(screen.window->firstResponder()), movement > 0) << "at " << y << ": a swipe to the left deletes";
      screen.window->endEditing(true);
      screen.clock.step(1);
    }
}

TEST_F(Tables, DeleteARowByASwipe) {
  show({numbered(3)});
  auto swiped = cell(1);
  takeCalls();
  for (CGPoint elsewhere : {CGPoint{100, 25}, {100, 180}}) {  // on another row, and below all rows
    swiped->states.clear();
    screen.finger.drag({250, 75}, {150, 78});
    screen.clock.step(1);
    EXPECT_EQ(swiped->states, (std::vector<uint64_t>{2}));
    screen.finger.tap(elsewhere);
    screen.clock.step(1);
    EXPECT_EQ(swiped->states, (std::vector<uint64_t>{2, 0}));
  }
  swiped->states.clear();
  Finger thumb(screen.clock, 1);
  thumb.down({20, 180});
  screen.finger.drag({250, 75}, {150, 78});
  EXPECT_EQ(swiped->states, std::vector<uint64_t>{2})
      << "the swipe must apply to the finger's row, whatever a thumb touches";
  thumb.up();
  screen.finger.tap({100, 25});
  screen.clock.step(1);

  swiped->states.clear();
  screen.finger.down({250, 75});
  screen.finger.glide({150, 78}, 0.2);
  for (bool isEnabled : {false, true})
    for (auto& each : table->gestureRecognizers()) as<UIGestureRecognizer>(each)->setEnabled(isEnabled);
  screen.finger.up();
  screen.clock.step(1);
  EXPECT_EQ(swiped->states, std::vector<uint64_t>()) << "a cancelled swipe must have no effect";
  EXPECT_EQ(takeCalls(), Calls());

  screen.finger.drag({250, 75}, {150, 78});
  screen.clock.step(1);
  screen.finger.tap({290, 75});
  screen.clock.step(1);
  EXPECT_EQ(takeCalls().front(), "commit 1 0.1");
  EXPECT_EQ(cell(1)->textLabel()->text()->utf8(), "film 2");
}

// The second tap of a double tap must not delete the next row, which the viewer hasn't seen there yet. A swipe doesn't
// count as a first tap.
TEST_F(Tables, KeepTheNextRowWhenDeleteIsTappedTwice) {
  show({numbered(3)});
  screen.finger.drag({290, 75}, {255, 75}, 0.05);
  screen.finger.tap({290, 75});
  EXPECT_EQ(films->names.front().size(), 2u) << "the button must work while it still appears";
  takeCalls();
  screen.clock.step(0.15);
  screen.finger.tapAgain();
  screen.clock.step(1);
  EXPECT_EQ(takeCalls(), Calls());
  screen.finger.tapAgain();
  EXPECT_EQ(takeCalls().back(), "did select 0.1 of 0.1");
}

TEST_F(Tables, ForgetADeleteButtonThatWasScrolledAway) {
  show({numbered(100)});
  screen.finger.drag({200, 25}, {100, 25});
  screen.clock.step(1);
  table->setContentOffset({0, 2000});
  screen.clock.step(1);
  takeCalls();
  screen.finger.tap({100, 25});
  EXPECT_EQ(takeCalls(), (Calls{"will select 0.40", "did select 0.40 of 0.40"}));
}

TEST_F(Tables, DeleteARowWithItsEditControl) {
  show({numbered(6)});
  auto edited = cell(0);
  CGFloat width = edited->contentView()->frame().size.width;
  table->setEditingAnimated(true, false);
  screen.clock.step();
  EXPECT_EQ(edited->contentView()->frame().size.width, width - 32);
  screen.finger.tap({16, 25});
  screen.clock.step(1);
  EXPECT_EQ(edited->contentView()->frame().size.width, width - 107);
  EXPECT_EQ(edited->states, (std::vector<uint64_t>{1, 3}));
  takeCalls();
  screen.finger.tap({290, 25});
  EXPECT_EQ(takeCalls().front(), "commit 1 0.0");
  screen.clock.step(1);
  table->setEditingAnimated(false, true);
  screen.clock.step(1);
  EXPECT_EQ(cell(0)->contentView()->frame().size.width, width);
}

TEST_F(Tables, CanBeReloadedDuringTheLayoutOfACell) {
  show({numbered(4)});
  as<RecordingCell>(cell(0))->onLayout = [&] {
    films->names = {numbered(2)};
    table->reloadData();
  };
  films->height = [](auto&, int64_t) { return 60; };
  table->beginUpdates();
  table->endUpdates();
  screen.clock.step(1);
  EXPECT_EQ(table->visibleCells()->count(), 2u);
  EXPECT_EQ(cell(1)->frame(), CGRectMake(0, 60, 320, 60));
}

TEST_F(Tables, AnimateTheEndOfEditing) {
  show({numbered(3)});
  auto edited = cell(0);
  edited->setShowsReorderControl(true);
  table->setEditingAnimated(true, false);
  screen.clock.step();
  Ref<CellMark> control, grip;
  for (auto& view : edited->subviews())
    if (auto mark = as<CellMark>(view)) (mark->kind() == CellMark::Kind::Grip ? grip : control) = mark;
  auto left = [](const Ref<UIView>& view) { return view->layer()->presentationLayer()->frame().origin.x; };
  table->setEditingAnimated(false, true);
  screen.clock.step(0.15);
  EXPECT_NEAR(left(control), -16, 2);
  EXPECT_NEAR(left(edited->contentView()), 16, 2) << "the texts must stay beside the control";
  EXPECT_NEAR(left(grip), 320 - 22, 2);
  auto label = edited->textLabel();
  EXPECT_EQ(label->layer()->presentationLayer()->frame(), label->frame())
      << "the label must not move, because its lines may break elsewhere";
  screen.clock.step(0.3);
  EXPECT_FALSE(control->superview() || grip->superview());
}

TEST_F(Tables, MoveARowByItsGrip) {
  show({numbered(3), {"last"}});
  for (auto& visibleCell : table->visibleCells()) as<UITableViewCell>(visibleCell)->setShowsReorderControl(true);
  table->setEditingAnimated(true, false);
  screen.clock.step();
  std::vector<std::string> proposals;
  films->target = [&](const IndexPath& path) {
    proposals.push_back(text(path));
    return path;
  };
  takeCalls();
  auto moved = cell(0);
  moved->setBackgroundColor(nullptr);
  auto isOpaque = [&] { return bool(moved->layer()->presentationLayer()->backgroundColor()); };
  screen.finger.down({300, 25});
  screen.finger.glide({300, 80}, 0.5);
  EXPECT_TRUE(isOpaque()) << "the row below must not show through";
  screen.finger.up();
  EXPECT_TRUE(isOpaque());
  screen.clock.step(1);
  EXPECT_FALSE(isOpaque());
  EXPECT_EQ(takeCalls().front(), "move 0.0 to 0.1 where film 0 stands");
  EXPECT_EQ(films->names[0], (Calls{"film 1", "film 0", "film 2"}));
  EXPECT_EQ(cell(1)->frame(), CGRectMake(0, 50, 320, 50));

  screen.finger.drag({300, 25}, {300, 195}, 0.5);  // to the end of another section
  screen.clock.step(1);
  EXPECT_EQ(proposals.back(), "1.1");
  EXPECT_EQ(films->names[1], (Calls{"last", "film 1"}));

  films->target = [](auto&) { return at(0, -1); };  // the delegate refuses the move
  takeCalls();
  screen.finger.drag({300, 25}, {300, 80}, 0.5);
  screen.clock.step(1);
  EXPECT_NE(takeCalls().front().substr(0, 4), "move");
  EXPECT_EQ(cell(0)->frame().origin.y, 0);
}

TEST_F(Tables, MoveRowsThatAppearWhileTheyAreEdited) {
  films->hasGrips = true;
  show({});
  table->setEditingAnimated(true, false);
  films->names = {numbered(3)};
  table->reloadData();
  screen.clock.step();
  screen.finger.drag({300, 25}, {300, 80}, 0.5);
  screen.clock.step(1);
  EXPECT_EQ(films->names[0], (Calls{"film 1", "film 0", "film 2"}));
}

// While a row is dragged, everything else is already where it will be after the drop.
TEST_F(Tables, DropARowWhereTheOthersHaveMadeRoom) {
  films->hasHeaders = true;
  auto positions = [&](const Ref<UIView>& except) {
    std::map<std::string, CGFloat> found;
    for (auto& each : table->subviews()) {
      auto cell = as<UITableViewCell>(each);
      auto header = as<UITableHeaderFooterView>(each);
      if ((cell || header) && each != except)
        found[(cell ? cell->textLabel() : header->textLabel())->text()->utf8()] = as<UIView>(each)->frame().origin.y;
    }
    return found;
  };
  for (IndexPath from : {at(1), at(0, 1), at(0, 2)})
    for (CGFloat y = 30; y < 470; y += 11) {
      SCOPED_TRACE("from " + text(from) + " to " + std::to_string(int(y)));
      show({{"a", "b", "c"}, {"d", "e"}, {"f", "g"}});
      table->setFrame(CGRectMake(0, 0, 320, 480));
      table->layoutIfNeeded();
      for (auto& cell : table->visibleCells()) as<UITableViewCell>(cell)->setShowsReorderControl(true);
      table->setEditingAnimated(true, false);
      screen.clock.step();
      auto dragged = table->cellForRowAtIndexPath(from);
      screen.finger.down({300, CGRectGetMidY(dragged->frame())});
      screen.finger.move({300, y});
      screen.clock.step(0.3);
      auto others = positions(dragged);
      screen.finger.up();
      screen.clock.step(1);
      EXPECT_EQ(positions(dragged), others);
      EXPECT_NEAR(CGRectGetMidY(dragged->frame()), y, 50) << "the row must be dropped close to the finger";
      table->removeFromSuperview();
    }
}

TEST_F(Tables, CanChangeWhileARowIsMoved) {
  show({numbered(4)});
  for (auto& visibleCell : table->visibleCells()) as<UITableViewCell>(visibleCell)->setShowsReorderControl(true);
  table->setEditingAnimated(true, false);
  screen.clock.step();
  auto removeFirst = [&] {
    films->names[0].erase(films->names[0].begin());
    table->deleteRowsAtIndexPathsWithRowAnimation(paths({at(0)}), UITableViewRowAnimationFade);
  };
  screen.finger.down({300, 75});
  screen.finger.glide({300, 130}, 0.3);
  removeFirst();
  screen.finger.glide({300, 80}, 0.3);
  screen.finger.up();
  screen.clock.step(1);
  EXPECT_EQ(films->names[0], (Calls{"film 2", "film 1", "film 3"}));

  screen.finger.down({300, 25});
  screen.finger.glide({300, 80}, 0.3);
  removeFirst();  // removes the row under the finger
  screen.finger.glide({300, 30}, 0.3);
  screen.finger.up();
  screen.clock.step(1);
  EXPECT_EQ(films->names[0], (Calls{"film 1", "film 3"}));

  screen.finger.down({300, 25});
  screen.finger.glide({300, 80}, 0.3);
  table->removeFromSuperview();
  films->names[0].clear();
  EXPECT_NO_THROW(screen.finger.up()) << "a removed table must not move its rows";
}

TEST_F(Tables, ScrollHorizontallyWhenTheyAreRotated) {
  show({numbered(50)});
  table->setTransform(CGAffineTransformMakeRotation(-M_PI / 2));
  table->setFrame(CGRectMake(0, 0, 320, 200));
  screen.clock.step();
  EXPECT_EQ(table->bounds().size, (CGSize{200, 320}));
  screen.finger.drag({250, 100}, {100, 100}, 0.5);
  EXPECT_GT(table->contentOffset().y, 100);
  screen.clock.step(5);
  auto before = table->contentOffset().y;
  DesktopInput::wheel({{100, 100}, {-30, 0}});
  EXPECT_EQ(table->contentOffset().y, before + 30);
  screen.clock.step(1);
}

}  // namespace
