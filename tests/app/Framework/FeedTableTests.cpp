/*
 * Drives a paged table over the list that the shared document keeps under "names", from the first
 * request to the row that counts the objects. The table asks NameSource for a range, and the test
 * then delivers, fails or cancels that request, so the states in between can be examined.
 * Animations and pauses advance with clock.step. The document outlives a single test, so the
 * fixture retains the list before a test and gives up screen, source and list after it, in that
 * order.
 */
#include <random>

#include "app/Classes/Framework/QVDDocumentController.h"
#include "app/Classes/Framework/QVDFeedSourceViewCellController.h"
#include "app/Classes/Framework/QVDFeedTableViewController.h"
#include "app/Classes/Framework/QVDNSDictionary+TableViewAttributes.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Library/QVDDocument.h"
#include "framework/Classes/Network/QWWebSource.h"
#include "framework/Classes/UI/Public/Controllers/UINavigationController+QWBlockBasedDelegate.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

Ref<QVDDocument> lists() { return QVDDocument::sharedDocument(); }
Array names() { return lists()->objectsForKey("names"); }
// Equal numbers yield the same object, which lets tests remove a name or look it up by identity
// without keeping it. The map is allocated once and never destroyed, so its strings aren't
// released while the process exits.
Object name(int i) {
  static auto& cache = *new std::map<int, Object>;
  if (!cache[i]) cache[i] = make<NSMutableString>(std::to_string(i));
  return cache[i];
}

// A source that simulates the catalogue with numbered names. A test delivers each page.
class NameSource : public QWWebSource {
  OBJECT(NameSource, QWWebSource)
  static Ref<NameSource> registered(int total) {
    // The total is set before the document learns of the source, so whatever reacts to the
    // registration doesn't meet a source with a total of 0.
    auto source = feedSourceWithDocumentForKey<NameSource>(lists(), "names");
    source->total = total;
    lists()->setDataSourceForKey(source, "names");
    return source;
  }
  // Accepts a request by storing its range and raising the fetching flag; the answer comes later
  // from deliver or didFailWithError. Refused calls don't count in requests, so a change of that
  // number means that a new fetch has really begun.
  bool fetchRange(NSRange range) override {
    if (isFetching() || !hasMore()) return false;
    setRange(range);
    ++requests;
    setIsFetching(true);
    return true;
  }
  void deliver() {
    auto page = make<NSMutableArray>();
    // The end of the range is cut off at the total: with 25 names, a range of 10 from 20 yields 20
    // to 24. A range that starts at the total yields an empty page.
    for (auto i = range().location; i < std::min(uint64_t(total), range().location + range().length); ++i)
      page->addObject(name(int(i)));
    didReceiveValue(page);
  }
  int total = 0, requests = 0;
};
IMPLEMENT(NameSource)

class NameRow : public QWTableViewCellController {
  OBJECT(NameRow, QWTableViewCellController)
  void setupCell(Cell cell) override {
    cell->textLabel()->setText(as<NSString>(value()));
    // Runs while the table is still configuring this row, which is how a test changes the list at
    // an awkward moment.
    if (onSetup) onSetup();
  }
  static uint64_t flagsFor(Class&, const Object&, const Dictionary&) { return QWItemViewFlagAll; }
  // A paging table lies on its side, so width and height change places. Bounds of 320 x 480 give a
  // row 320 high, which fills exactly one page.
  static CGSize sizeFor(Class&, const Object&, const Dictionary& params) {
    return pagingEnabled(params) ? CGSize{bounds(params).height, bounds(params).width} : CGSize{320, 60};
  }
  // Static because the table creates the row controllers itself and a test has no instance to set
  // it on. It has to be cleared before the variables captured by a test go away.
  static inline std::function<void()> onSetup;
};
IMPLEMENT(NameRow)
const bool extended = NameRow::theClass().extend({flagsForObjectWithParams.implementedBy<NameRow::flagsFor>(),
                                                  rowSizeForObjectWithParams.implementedBy<NameRow::sizeFor>()});

// A controller with a second section of twenty other rows below the names.
class NamesAndOthers : public QVDDocumentController {
  OBJECT(NamesAndOthers, QVDDocumentController)
  int64_t numberOfSections() const override { return 2; }
  int64_t numberOfObjectsForSection(int64_t section) const override {
    return section ? 20 : super::numberOfObjectsForSection(section);
  }
  Object objectAtIndexPath(const IndexPath& path) const override {
    // Numbers from 100 upwards keep these rows apart from the names of the first section, which
    // count from 0.
    return path->section() ? name(100 + int(path->row())) : super::objectAtIndexPath(path);
  }
  // The second section is complete from the start. Passing its ranges on would request names by
  // the row numbers of the wrong section.
  void fetchRangeForSection(NSRange range, int64_t section) override {
    if (!section) super::fetchRangeForSection(range, section);
  }
};
IMPLEMENT(NamesAndOthers)

// An observer that edits the list while its other observers are being notified of a change.
class ListMeddler : public NSObject {
  OBJECT(ListMeddler, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    if (edit) edit();
  }
  std::function<void()> edit;
};
IMPLEMENT(ListMeddler)

class FeedTables : public testing::Test, protected Screen {
 protected:
  // Keeps the list in the document for the whole test; the last line of TearDown is the
  // counterpart.
  void SetUp() override { lists()->retainObjectsForKey("names"); }
  // The hook goes first, because it may refer to variables of the finished test. Window and
  // navigation controller then let go of the table before its release is checked, and the list is
  // given up when no screen should be using it any more.
  void TearDown() override {
    NameRow::onSetup = nullptr;
    window->setRootViewController(nullptr);
    navigation = nullptr;
    // The strong reference returned by the exchange dies at the end of this statement. The weak
    // one therefore stays set only if something else still retains the table.
    Weak<QVDFeedTableViewController> released = std::exchange(table, nullptr);
    clock.step(1);
    EXPECT_FALSE(released.get()) << "the screen is still retained";
    lists()->setDataSourceForKey(nullptr, "names");
    lists()->releaseObjectsForKey("names");
  }
  // Registers a source, builds the table and pushes it. After this call the first fetch is usually
  // pending and the list is empty, unless the test has filled it before.
  void show(int total, bool horizontal = false) {
    source = NameSource::registered(total);
    table = make<QVDFeedTableViewController>(Ref<QWFeedSource>(source),
                                             rowsFor({{&NSString::theClass(), &NameRow::theClass()}}), nullptr);
    table->setNumberOfObjectsToprefetch(7);
    if (horizontal) {
      table->setOrientation(1);
      table->setEdgesForExtendedLayout(UIRectEdgeNone);
    }
    // An empty controller lies at the bottom of the stack, so that closeTable can pop the table
    // and openTable can push the same instance again.
    navigation = navigationControllerWithRootViewController(make<UIViewController>());
    window->setRootViewController(navigation);
    if (horizontal) {
      // Asking for the view loads it, so the table view can be configured before the push displays
      // it.
      table->view();
      table->tableView()->setPagingEnabled(true);
      table->tableView()->setSeparatorStyle(UITableViewCellSeparatorStyleNone);
    }
    openTable();
  }
  void openTable() {
    navigation->pushViewControllerAnimated(table, false);
    clock.step(1);
  }
  void closeTable() {
    navigation->popViewControllerAnimated(false);
    clock.step(1);
  }
  bool isShown() const { return navigation->topViewController() == table; }
  void deliver() {
    source->deliver();
    clock.step(1);
  }
  static IndexPath at(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }
  Ref<UITableViewCell> cellAt(int64_t row) { return table->tableView()->cellForRowAtIndexPath(at(row)); }
  // Reads a name from the cell's own label. The row behind the last name has a label with tag 2
  // instead: "..." stands for that label being hidden, as it is during loading. A row without a
  // cell on the screen gives an empty string.
  std::string textAt(int64_t row) {
    auto cell = cellAt(row);
    if (!cell) return "";
    if (row < int64_t(names()->count())) return cell->textLabel()->text()->utf8();
    auto label = as<UILabel>(cell->contentView()->viewWithTag(2));
    if (label->hidden()) return "...";
    return label->text() ? label->text()->utf8() : "";
  }
  void scrollToEnd() {
    // The row number equals the count, so this is the row behind the last name. The scrolling is
    // animated and needs the following second to finish.
    table->tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(at(int64_t(names()->count())),
                                                                       UITableViewScrollPositionBottom, true);
    clock.step(1);
  }
  // Returns a description of the first fault, or an empty string.
  std::string fault() {
    auto count = int64_t(names()->count());
    // One row more than there are names, for the row that shows the loading state or the count.
    if (table->tableView()->numberOfRowsInSection(0) != count + 1) return "the number of rows is wrong";
    for (int64_t r = 0; r < count; ++r) {
      auto row = table->controllerForRowAtIndexPath(at(r));
      // Rows outside the screen may have no controller and are skipped. For the others both the
      // value and the visible text are compared, since a cell can keep an old text although its
      // controller is right.
      if (row && row->value() != names()[size_t(r)]) return "a row shows another object";
      if (row && textAt(r) != as<NSString>(names()[size_t(r)])->utf8()) return "a row shows another text";
    }
    // The last row has the source as its value. After a source was replaced, it must be the one
    // that the document has now.
    auto last = table->controllerForRowAtIndexPath(at(count));
    if (last && last->value() != lists()->dataSourceForKey("names")) return "the last row belongs to another source";
    if (last && textAt(count) == "...") return "the last row shows a spinner although nothing is loading";
    return "";
  }

  Log log;
  Ref<NameSource> source;
  Ref<QVDFeedTableViewController> table;
  Ref<UINavigationController> navigation;
};

TEST_F(FeedTables, FetchRowsShortlyBeforeTheViewerReachesThem) {
  show(25);
  EXPECT_EQ(textAt(0), "...");
  auto row = cellAt(0)->contentView();
  EXPECT_EQ(row->viewWithTag(1)->center().x, row->bounds().size.width / 2);
  deliver();
  EXPECT_EQ(textAt(0) + textAt(1), "01");
  EXPECT_EQ(names()->count(), 10);
  scrollToEnd();
  EXPECT_EQ(textAt(10), "...");
  deliver();
  scrollToEnd();
  deliver();
  scrollToEnd();
  deliver();
  scrollToEnd();
  EXPECT_EQ(textAt(25), "25 Objects");
  // With all names loaded, a hundred seconds must pass without another accepted request.
  auto requests = source->requests;
  clock.step(100);
  EXPECT_EQ(source->requests, requests);

  // Changes the list without the source. The last row has to follow the list itself, down to the
  // singular for one object.
  lists()->removeAllObjectsForKey("names");
  lists()->addObjectsForKey(arrayOf(name(3)), "names");
  clock.step(1);
  EXPECT_EQ(textAt(0) + ", " + textAt(1), "3, 1 Object");
}

TEST_F(FeedTables, FetchRowsThatTheViewerHasSkipped) {
  show(40);
  table->setQvdObjectController(make<NamesAndOthers>(lists(), "names"));
  deliver();
  // This row lies below all names, so jumping to it without animation passes over the row that
  // would normally trigger the next page.
  auto last = NSIndexPath::indexPathForRowInSection(19, 1);
  // Stops as soon as no fetch is running. If the table didn't ask for the skipped rows, the loop
  // would end early and the count would stay below 40; the limit of 10 keeps a fault from looping
  // for ever.
  for (int page = 0; page < 10 && source->isFetching(); ++page) {
    table->tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(last, UITableViewScrollPositionBottom, false);
    deliver();
  }
  EXPECT_EQ(names()->count(), 40u);
}

TEST_F(FeedTables, ShowTheNumberOfRowsAfterTheirAnimation) {
  show(3);
  // The presentation layer has the value currently on the screen, while the layer itself would
  // already report the end value of a running animation.
  auto opacity = [&] { return cellAt(3)->contentView()->viewWithTag(2)->layer()->presentationLayer()->opacity(); };
  // Calls the source directly, because the fixture's deliver also steps a whole second and would
  // pass over the moment to be examined.
  source->deliver();
  clock.step(0.2);
  EXPECT_EQ(opacity(), 0) << "the text would overlap the moving rows";
  clock.step(0.5);
  EXPECT_EQ(opacity(), 1);
  EXPECT_EQ(textAt(3), "3 Objects");
}

TEST_F(FeedTables, FetchAgainAfterAFailure) {
  show(3);
  // Fails the current fetch and counts the seconds until the source accepts the next one. The
  // result 200 means that the table never asked again.
  auto failAndMeasurePause = [&] {
    source->didFailWithError(make<NSError>("network", -1, nullptr));
    auto requests = source->requests;
    int seconds = 0;
    for (; source->requests == requests && seconds < 200; ++seconds) clock.step(1);
    return seconds;
  };
  EXPECT_EQ(textAt(0), "...");
  // The first initializer is finished before the second begins, so the second failure follows the
  // retry after the first one.
  auto firstPause = failAndMeasurePause(), secondPause = failAndMeasurePause();
  EXPECT_GT(firstPause, 1);
  EXPECT_GT(secondPause, firstPause);
  deliver();
  EXPECT_EQ(textAt(2), "2");

  beginListAnew(*lists(), "names");
  clock.step();
  // Starts a pause that is still running when the new source takes over. Cancelling the fetch of
  // the new source then requires the table to ask again at once.
  source->didFailWithError(make<NSError>("network", -1, nullptr));
  source = NameSource::registered(3);
  table->setFeedSource(source);
  clock.step();
  source->cancelFetch();
  clock.step();
  EXPECT_TRUE(source->isFetching()) << "the pause only applies to the former source";
}

TEST_F(FeedTables, TurnPagesHorizontally) {
  show(4, true);
  deliver();
  // Used again after the table was closed and reopened, so it relies on the controller keeping its
  // table view.
  auto& rows = *table->tableView();
  EXPECT_EQ(table->numberOfPages(), 4);
  // Returns the area of the current page as seen from outside the rotated table. The inset of 0.1
  // absorbs rounding errors of the rotation: edges at 0.1 and 319.9 are rounded outwards to 0 and
  // 320, whereas 320.0001 would become 321.
  auto page = [&] {
    auto content = cellAt(table->currentPage())->contentView();
    return content->convertRectToView(CGRectInset(content->bounds(), 0.1, 0.1), table->view()->superview());
  };
  auto tableSize = table->view()->frame().size;
  EXPECT_EQ(CGRectIntegral(page()).size, tableSize);
  finger.drag({250, 200}, {60, 200}, 0.1);
  clock.step(1);
  EXPECT_EQ(table->currentPage(), 1);
  EXPECT_EQ(textAt(1), "1");

  closeTable();
  // Shortens the list from four to three names while the table is off the screen. Page 1 still
  // exists and must be shown again.
  lists()->removeObjectsForKey(arrayOf(name(3)), "names");
  openTable();
  EXPECT_EQ(table->currentPage(), 1);
  EXPECT_EQ(table->numberOfPages(), 3);
  // The table scrolls along its own vertical axis, so page 1 lies one screen width down.
  EXPECT_EQ(rows.contentOffset().y, tableSize.width);

  closeTable();
  lists()->addObjectsForKey(arrayOf(name(8)), "names");
  auto application = UIApplication::sharedApplication();
  // The application object is shared with later tests, so the orientation is put back at the end.
  auto formerOrientation = application->statusBarOrientation();
  // The page width changes while the table is closed. An offset kept in points would then belong
  // to another page.
  application->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  clock.step(1);
  openTable();
  EXPECT_EQ(table->currentPage(), 1) << "the page is kept when the device has been turned meanwhile";
  EXPECT_EQ(table->numberOfPages(), 4);
  application->rotateToInterfaceOrientation(formerOrientation);
  clock.step(1);
  EXPECT_EQ(table->currentPage(), 1);
}

// Pages arrive, fail and are cancelled. Other screens add sources of their own. The viewer scrolls, edits the list and
// leaves the screen, and rows change the list while they are being configured.
TEST_F(FeedTables, AlwaysEndWithTheListOnTheScreen) {
  for (unsigned seed = 0; seed < 40; ++seed) {
    // The seed determines the whole walk, so the number in a failure message is enough to repeat
    // it.
    std::mt19937 random(seed);
    // An upper limit of 0 is treated as 1, which gives 0 for an empty list instead of a division
    // by zero.
    auto randomBelow = [&](uint64_t n) { return int(random() % std::max<uint64_t>(1, n)); };
    auto randomRow = [&] { return at(randomBelow(names()->count())); };
    // Removes a random name or inserts one from 100 to 149. These never equal a delivered name, as
    // totals stay below 40, and a name already in the list isn't added again.
    auto edit = [&] {
      if (randomBelow(2) && names()->count())
        lists()->removeObjectsForKey(arrayOf(names()[size_t(randomBelow(names()->count()))]), "names");
      else if (auto newName = name(100 + randomBelow(50)); names()->indexOfObjectIdenticalTo(newName) == NSNotFound)
        lists()->addObjectsAtIndexForKey(arrayOf(newName), uint64_t(randomBelow(names()->count() + 1)), "names");
    };
    int edits = 0;
    auto meddler = make<ListMeddler>();
    // Both hooks share this function. It edits at most twice per step, because edits triggers the
    // hooks again and could otherwise nest without end.
    NameRow::onSetup = meddler->edit = [&] {
      if (randomBelow(20) == 0 && ++edits < 3) edit();
    };
    lists()->addObserverForKey(meddler, "names");
    show(randomBelow(40));
    for (int step = 0; step < 40; ++step) {
      edits = 0;
      auto rows = Ref<UITableView>(table->tableView());
      switch (randomBelow(12)) {
        case 0:
        case 1:
          // Without a running fetch there is no requested range to answer.
          if (source->isFetching()) source->deliver();
          break;
        case 2:
          if (source->isFetching()) source->didFailWithError(make<NSError>("network", -1, nullptr));
          break;
        case 3: source->cancelFetch(); break;
        // Acts like another screen that replaces the document's source; the table isn't told
        // directly.
        case 4: source = NameSource::registered(source->total); break;
        case 5: beginListAnew(*lists(), "names"); break;
        case 6: isShown() ? closeTable() : openTable(); break;
        case 7:
          if (isShown() && names()->count())
            table->tableViewCommitEditingStyleForRowAtIndexPath(rows, UITableViewCellEditingStyleDelete, randomRow());
          break;
        case 8:
          if (isShown()) scrollToEnd();
          break;
        default: edit();
      }
      // Steps of 0 to 0.2 seconds let the next event fall into a running animation.
      clock.step(randomBelow(3) * 0.1);
    }
    NameRow::onSetup = meddler->edit = nullptr;
    if (!isShown()) openTable();
    // A hundred seconds in total, so that pauses after failures run out and the remaining pages
    // arrive.
    for (int i = 0; i < 20; ++i, clock.step(5))
      if (source->isFetching()) source->deliver();
    EXPECT_EQ(fault(), "") << "walk " << seed;
    if (source->hasMore()) {
      scrollToEnd();
      EXPECT_TRUE(source->isFetching()) << "the next page isn't fetched, walk " << seed;
    }
    // The next walk uses the same document. The screen goes first, then the observer, and the
    // emptied list is the starting point for the next seed.
    window->setRootViewController(nullptr);
    lists()->removeObserverForKey(meddler, "names");
    lists()->removeAllObjectsForKey("names");
  }
}

}  // namespace
