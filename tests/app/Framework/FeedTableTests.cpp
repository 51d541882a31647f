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
Object name(int i) {
  static auto& all = *new std::map<int, Object>;
  if (!all[i]) all[i] = make<NSMutableString>(std::to_string(i));
  return all[i];
}

// A source that simulates the catalogue. It returns numbered names, page by page.
class NameSource : public QWWebSource {
  OBJECT(NameSource, QWWebSource)
  static Ref<NameSource> registered(int all) {
    auto source = feedSourceWithDocumentForKey<NameSource>(lists(), "names");
    source->all = all;
    lists()->setDataSourceForKey(source, "names");
    return source;
  }
  bool fetchRange(NSRange range) override {
    if (isFetching() || !hasMore()) return false;
    setRange(range);
    ++asked;
    setIsFetching(true);
    return true;
  }
  void deliver() {
    auto page = make<NSMutableArray>();
    for (auto i = range().location; i < std::min(uint64_t(all), range().location + range().length); ++i)
      page->addObject(name(int(i)));
    didReceiveValue(page);
  }
  int all = 0, asked = 0;
};
IMPLEMENT(NameSource)

class NameRow : public QWTableViewCellController {
  OBJECT(NameRow, QWTableViewCellController)
  void setupCell(Cell cell) override {
    cell->textLabel()->setText(as<NSString>(value()));
    if (nested) nested();
  }
  static uint64_t allowed(Class&, const Object&, const Dictionary&) { return QWItemViewFlagAll; }
  static CGSize room(Class&, const Object&, const Dictionary& params) {
    return pagingEnabled(params) ? CGSize{bounds(params).height, bounds(params).width} : CGSize{320, 60};
  }
  static inline std::function<void()> nested;
};
IMPLEMENT(NameRow)
const bool extended = NameRow::theClass().extend({flagsForObjectWithParams.implementedBy<NameRow::allowed>(),
                                                  rowSizeForObjectWithParams.implementedBy<NameRow::room>()});

// A controller with a second section of twenty other rows below the names.
class NamesAndOthers : public QVDDocumentController {
  OBJECT(NamesAndOthers, QVDDocumentController)
  int64_t numberOfSections() const override { return 2; }
  int64_t numberOfObjectsForSection(int64_t section) const override {
    return section ? 20 : super::numberOfObjectsForSection(section);
  }
  Object objectAtIndexPath(const IndexPath& path) const override {
    return path->section() ? name(100 + int(path->row())) : super::objectAtIndexPath(path);
  }
  void fetchRangeForSection(NSRange range, int64_t section) override {
    if (!section) super::fetchRangeForSection(range, section);
  }
};
IMPLEMENT(NamesAndOthers)

// An observer that edits the list while others are being notified of a change.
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
  void SetUp() override { lists()->retainObjectsForKey("names"); }
  void TearDown() override {
    NameRow::nested = nullptr;
    window->setRootViewController(nullptr);
    navigation = nullptr;
    Weak<QVDFeedTableViewController> left = std::exchange(table, nullptr);
    clock.step(1);
    EXPECT_FALSE(left.get()) << "somebody keeps the screen";
    lists()->setDataSourceForKey(nullptr, "names");
    lists()->releaseObjectsForKey("names");
  }
  void show(int all, bool sideways = false) {
    source = NameSource::registered(all);
    table = make<QVDFeedTableViewController>(Ref<QWFeedSource>(source),
                                             rowsFor({{&NSString::theClass(), &NameRow::theClass()}}), nullptr);
    table->setNumberOfObjectsToprefetch(7);
    if (sideways) {
      table->setOrientation(1);
      table->setEdgesForExtendedLayout(UIRectEdgeNone);
    }
    navigation = navigationControllerWithRootViewController(make<UIViewController>());
    window->setRootViewController(navigation);
    if (sideways) {
      table->view();
      table->tableView()->setPagingEnabled(true);
      table->tableView()->setSeparatorStyle(UITableViewCellSeparatorStyleNone);
    }
    come();
  }
  void come() {
    navigation->pushViewControllerAnimated(table, false);
    clock.step(1);
  }
  void leave() {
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
  std::string textAt(int64_t row) {
    auto cell = cellAt(row);
    if (!cell) return "";
    if (row < int64_t(names()->count())) return cell->textLabel()->text()->utf8();
    auto label = as<UILabel>(cell->contentView()->viewWithTag(2));
    if (label->hidden()) return "...";
    return label->text() ? label->text()->utf8() : "";
  }
  void scrollToEnd() {
    table->tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(at(int64_t(names()->count())),
                                                                       UITableViewScrollPositionBottom, true);
    clock.step(1);
  }
  // Returns a description of the first fault, or an empty string.
  std::string fault() {
    auto count = int64_t(names()->count());
    if (table->tableView()->numberOfRowsInSection(0) != count + 1) return "rows are missing, or too many";
    for (int64_t r = 0; r < count; ++r) {
      auto row = table->controllerForRowAtIndexPath(at(r));
      if (row && row->value() != names()[size_t(r)]) return "a row shows another object";
      if (row && textAt(r) != as<NSString>(names()[size_t(r)])->utf8()) return "a row says something else";
    }
    auto last = table->controllerForRowAtIndexPath(at(count));
    if (last && last->value() != lists()->dataSourceForKey("names")) return "the last row counts for another source";
    if (last && textAt(count) == "...") return "it spins for ever";
    return "";
  }

  Log log;
  Ref<NameSource> source;
  Ref<QVDFeedTableViewController> table;
  Ref<UINavigationController> navigation;
};

TEST_F(FeedTables, FetchWhatTheViewerComesNear) {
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
  auto asked = source->asked;
  clock.step(100);
  EXPECT_EQ(source->asked, asked);

  lists()->removeAllObjectsForKey("names");
  lists()->addObjectsForKey(arrayOf(name(3)), "names");
  clock.step(1);
  EXPECT_EQ(textAt(0) + ", " + textAt(1), "3, 1 Object");
}

TEST_F(FeedTables, FetchWhatTheViewerHasPassed) {
  show(40);
  table->setQvdObjectController(make<NamesAndOthers>(lists(), "names"));
  deliver();
  auto last = NSIndexPath::indexPathForRowInSection(19, 1);
  for (int page = 0; page < 10 && source->isFetching(); ++page) {
    table->tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(last, UITableViewScrollPositionBottom, false);
    deliver();
  }
  EXPECT_EQ(names()->count(), 40u);
}

TEST_F(FeedTables, CountTheirRowsOnceTheseAreInPlace) {
  show(3);
  auto opacity = [&] { return cellAt(3)->contentView()->viewWithTag(2)->layer()->presentationLayer()->opacity(); };
  source->deliver();
  clock.step(0.2);
  EXPECT_EQ(opacity(), 0) << "the words would cross those of the rows";
  clock.step(0.5);
  EXPECT_EQ(opacity(), 1);
  EXPECT_EQ(textAt(3), "3 Objects");
}

TEST_F(FeedTables, AskAgainAfterAFailure) {
  show(3);
  auto pause = [&] {
    source->didFailWithError(make<NSError>("network", -1, nullptr));
    auto asked = source->asked;
    int seconds = 0;
    for (; source->asked == asked && seconds < 200; ++seconds) clock.step(1);
    return seconds;
  };
  EXPECT_EQ(textAt(0), "...");
  auto first = pause(), second = pause();
  EXPECT_GT(first, 1);
  EXPECT_GT(second, first);
  deliver();
  EXPECT_EQ(textAt(2), "2");

  beginListAnew(*lists(), "names");
  clock.step();
  source->didFailWithError(make<NSError>("network", -1, nullptr));
  source = NameSource::registered(3);
  table->setFeedSource(source);
  clock.step();
  source->cancelFetch();
  clock.step();
  EXPECT_TRUE(source->isFetching()) << "another source doesn't wait for that";
}

TEST_F(FeedTables, TurnPagesSideways) {
  show(4, true);
  deliver();
  auto& rows = *table->tableView();
  EXPECT_EQ(table->numberOfPages(), 4);
  auto page = [&] {
    auto content = cellAt(table->currentPage())->contentView();
    return content->convertRectToView(CGRectInset(content->bounds(), 0.1, 0.1), table->view()->superview());
  };
  auto room = table->view()->frame().size;
  EXPECT_EQ(CGRectIntegral(page()).size, room);
  finger.drag({250, 200}, {60, 200}, 0.1);
  clock.step(1);
  EXPECT_EQ(table->currentPage(), 1);
  EXPECT_EQ(textAt(1), "1");

  leave();
  lists()->removeObjectsForKey(arrayOf(name(3)), "names");
  come();
  EXPECT_EQ(table->currentPage(), 1);
  EXPECT_EQ(table->numberOfPages(), 3);
  EXPECT_EQ(rows.contentOffset().y, room.width);

  leave();
  lists()->addObjectsForKey(arrayOf(name(8)), "names");
  auto application = UIApplication::sharedApplication();
  auto upright = application->statusBarOrientation();
  application->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  clock.step(1);
  come();
  EXPECT_EQ(table->currentPage(), 1) << "also when the device has turned meanwhile";
  EXPECT_EQ(table->numberOfPages(), 4);
  application->rotateToInterfaceOrientation(upright);
  clock.step(1);
  EXPECT_EQ(table->currentPage(), 1);
}

// Pages arrive, fail and are cancelled, other screens add sources of their own, the viewer scrolls, edits and leaves,
// and rows change the list while they are being configured.
TEST_F(FeedTables, AlwaysEndWithTheListOnTheScreen) {
  for (unsigned seed = 0; seed < 40; ++seed) {
    std::mt19937 dice(seed);
    auto upTo = [&](uint64_t n) { return int(dice() % std::max<uint64_t>(1, n)); };
    auto any = [&] { return at(upTo(names()->count())); };
    auto edit = [&] {
      if (upTo(2) && names()->count())
        lists()->removeObjectsForKey(arrayOf(names()[size_t(upTo(names()->count()))]), "names");
      else if (auto fresh = name(100 + upTo(50)); names()->indexOfObjectIdenticalTo(fresh) == NSNotFound)
        lists()->addObjectsAtIndexForKey(arrayOf(fresh), uint64_t(upTo(names()->count() + 1)), "names");
    };
    int edits = 0;
    auto meddler = make<ListMeddler>();
    NameRow::nested = meddler->edit = [&] {
      if (upTo(20) == 0 && ++edits < 3) edit();
    };
    lists()->addObserverForKey(meddler, "names");
    show(upTo(40));
    for (int step = 0; step < 40; ++step) {
      edits = 0;
      auto rows = Ref<UITableView>(table->tableView());
      switch (upTo(12)) {
        case 0:
        case 1:
          if (source->isFetching()) source->deliver();
          break;
        case 2:
          if (source->isFetching()) source->didFailWithError(make<NSError>("network", -1, nullptr));
          break;
        case 3: source->cancelFetch(); break;
        case 4: source = NameSource::registered(source->all); break;
        case 5: beginListAnew(*lists(), "names"); break;
        case 6: isShown() ? leave() : come(); break;
        case 7:
          if (isShown() && names()->count())
            table->tableViewCommitEditingStyleForRowAtIndexPath(rows, UITableViewCellEditingStyleDelete, any());
          break;
        case 8:
          if (isShown()) scrollToEnd();
          break;
        default: edit();
      }
      clock.step(upTo(3) * 0.1);
    }
    NameRow::nested = meddler->edit = nullptr;
    if (!isShown()) come();
    for (int i = 0; i < 20; ++i, clock.step(5))
      if (source->isFetching()) source->deliver();
    EXPECT_EQ(fault(), "") << "walk " << seed;
    if (source->hasMore()) {
      scrollToEnd();
      EXPECT_TRUE(source->isFetching()) << "nobody asks for more, walk " << seed;
    }
    window->setRootViewController(nullptr);
    lists()->removeObserverForKey(meddler, "names");
    lists()->removeAllObjectsForKey("names");
  }
}

}  // namespace
