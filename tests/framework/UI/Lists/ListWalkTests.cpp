// Changes a list of films at random: by code, by pages of a feed, by the viewer, and by rows while they are being
// created. At the end, the screen must show what the collection contains.
#include <algorithm>
#include <random>

#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWViewControllerCellController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

class ListedFilm : public NSObject {
  OBJECT(ListedFilm, NSObject)
  int number = 0, lines = 1;
  CGFloat height() const { return 30 + 20 * lines; }
  std::string title() const { return "film " + std::to_string(number); }
};
IMPLEMENT(ListedFilm)

// Some rows contain a player for their film.
class RowPlayer : public QWViewController {
  OBJECT(RowPlayer, QWViewController)
  void viewDidAppear(bool animated) override {
    QWViewController::viewDidAppear(animated);
    ++playing;
  }
  void viewDidDisappear(bool animated) override {
    QWViewController::viewDidDisappear(animated);
    --playing;
  }
  int playing = 0;
};
IMPLEMENT(RowPlayer)

class Walk {
 public:
  Walk(Screen& screen, unsigned seed) : screen_(screen), dice_(seed) {
    navigation_ = make<UINavigationController>(Ref<UIViewController>(make<UIViewController>()));
    screen.window->setRootViewController(navigation_);
    factory_->addItemForObjectOfClassWithControllerCreationBlock(
        ListedFilm::theClass(), [this](auto& film, auto&) { return row(as<ListedFilm>(film)); });
    list_->setControllerFactory(factory_);
    list_->setStickySelectionEnabled(chance(0.5));
    list_->setAutoFetchCollections(chance(0.8));
    exchange();
  }
  ~Walk() {
    for (auto& films : everyCollection_) films->setFeedSource(nullptr);
    factory_->items()->removeAllObjects();
    screen_.window->setRootViewController(nullptr);
    turn(former_);
    screen_.clock.step(1);
  }

  void take(int steps) {
    for (int i = 0; i < steps; ++i) {
      edits_ = 0;
      Turn turn;
      step();
    }
  }
  void rest() {
    if (!isShown()) toggleScreen();
    do screen_.clock.step(1);
    while (deliver() || list_->tableView()->isDecelerating());
  }

  // Returns a description of the first fault, or an empty string.
  std::string fault() {
    auto& table = *list_->tableView();
    auto count = films_->count();
    if (table.numberOfRowsInSection(0) != count + 1) return "rows are missing, or too many";
    if (table.numberOfUpdates()) return "an update never ends";
    for (int64_t r = 0; r < count; ++r) {
      auto film = as<ListedFilm>(films_->objectAtIndex(r));
      auto row = list_->controllerAtIndexPath(at(r));
      auto cell = table.cellForRowAtIndexPath(at(r));
      bool isInSight = cell && CGRectIntersectsRect(cell->frame(), table.bounds());
      auto hosting = as<QWViewControllerCellController>(row);
      if (hosting && as<RowPlayer>(hosting->viewController())->playing != isInSight)
        return "a screen in a row doesn't know whether it is seen";
      if (row->value() != film) return "a row is another film's";
      if (row->indexPath()->row() != r) return "a row has another place";
      if (!cell) {
        if (row->isViewAppeared()) return "a row wasn't told that it disappeared";
        continue;
      }
      if (cell->textLabel()->text()->utf8() != film->title()) return "a row shows another film";
      if (cell->frame().size.height != film->height()) return "a row has the wrong height";
      if (row->view() != cell || list_->indexPathForView(cell)->row() != r) return "a row has another cell";
      if (row->isViewAppeared() != isInSight) return "a row wasn't told that it appeared";
    }
    auto cells = table.visibleCells();
    bool asks = std::any_of(cells->begin(), cells->end(), [](auto& cell) {
      return as<UITableViewCell>(cell)->state() == UITableViewCellStateShowingDeleteConfirmationMask;
    });
    if (list_->editButton()->enabled() == asks) return "the list can't be edited, or could be";
    if (list_->stickySelectionEnabled()) {
      auto path = table.indexPathForSelectedRow();
      auto selected = path && path->row() < count ? films_->objectAtIndex(path->row()) : nullptr;
      if (selected != chosen_) return selected ? "another film is selected" : "the selection got lost";
      if (selected && list_->selectedIndexPath()->row() != path->row()) return "the selection has another place";
    }
    auto source = films_->feedSource();
    bool seesEnd = table.cellForRowAtIndexPath(at(count)) != nullptr;
    if (list_->autoFetchCollections() && source && source->hasMore() && seesEnd) return "nobody asks for more";
    return "";
  }
  const std::string& story() const { return story_; }

 private:
  int upTo(int64_t n) { return n <= 0 ? 0 : int(dice_() % uint64_t(n)); }
  bool chance(double p) { return dice_() / 4294967296.0 < p; }
  static IndexPath at(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }
  void say(const std::string& what) { story_ += what + "; "; }
  bool isShown() const { return navigation_->topViewController() == list_; }

  Ref<ListedFilm> film() {
    auto film = make<ListedFilm>();
    film->number = ++numbers_;
    film->lines = 1 + upTo(4);
    return film;
  }
  Array some(int n) {
    auto list = make<NSMutableArray>();
    while (n-- > 0) list->addObject(film());
    return list;
  }

  // ---- rows, which may edit the list themselves

  Ref<QWCollectionCellController> row(const Ref<ListedFilm>& film) {
    auto hosting = film->number % 4 ? nullptr : make<QWViewControllerCellController>();
    if (hosting) hosting->setViewController(make<RowPlayer>());
    auto row = hosting ? Ref<QWTableViewCellController>(hosting) : make<QWTableViewCellController>();
    row->setFlags(QWItemViewFlagAll);
    row->setSelectionBlock([this, film](auto&) {
      if (list_->stickySelectionEnabled()) chosen_ = film;
    });
    row->setSizeBlock([film](auto&) { return CGSize{320, film->height()}; });
    row->setSetupCallback(QWCallback::callbackWithBlock([this, film](auto& controller) {
      show(as<QWTableViewCellController>(controller), film);
      nest("a row's set-up");
      return Object();
    }));
    row->setViewDidAppearCallback(QWCallback::callbackWithBlock([this](auto&) {
      nest("a row that appears");
      return Object();
    }));
    nest("a row's making");
    return row;
  }
  static void show(const Ref<QWTableViewCellController>& row, const Ref<ListedFilm>& film) {
    as<UITableViewCell>(row->view())->textLabel()->setText(film->title());
  }
  void nest(const char* who) {
    if (edits_ > 3 || !chance(0.02)) return;
    ++edits_;
    say(std::string("(") + who + ")");
    chance(0.5) ? insert(1) : remove(1);
  }

  // ---- edits by code

  IndexSet places(int n, int64_t end) {
    auto set = make<NSMutableIndexSet>();
    while (int(set->count()) < n) set->addIndex(uint64_t(upTo(end)));
    return set;
  }
  void insert(int n) {
    auto rows = places(n, films_->count() + n);
    say("inserts at " + rows->description()->utf8());
    films_->insertObjectsAtIndexes(some(n), rows);
  }
  void remove(int n) {
    if (films_->count() < n) return;
    auto rows = places(n, films_->count());
    say("removes " + rows->description()->utf8());
    for (auto r : *rows) forget(films_->objectAtIndex(int64_t(r)));
    films_->removeObjectsAtIndexes(rows);
  }
  void forget(const Object& film) {
    if (film == chosen_) chosen_ = nullptr;
  }
  void reset() {
    auto kept = as<NSMutableArray>(some(upTo(8)));
    bool keepsChosen = false;
    auto former = films_->allObjects();
    for (auto& film : former)
      if (chance(0.5)) kept->addObject(film), keepsChosen |= film == chosen_;
    if (!keepsChosen) chosen_ = nullptr;
    say("sets " + std::to_string(kept->count()) + " films");
    films_->setCollectionObjects(kept);
  }
  void changeText() {
    if (!films_->count()) return;
    int r = upTo(films_->count());
    auto film = as<ListedFilm>(films_->objectAtIndex(r));
    film->lines = 1 + upTo(4);
    say("film " + std::to_string(r) + " has " + std::to_string(film->lines) + " lines");
    auto row = list_->controllerAtIndexPath(at(r));
    if (!row || row->value() != film) return;
    row->setInvalidatedSize(true);
    list_->updateSizeForControllerAtIndexPath(row->indexPath());
  }

  void exchange() {
    films_ = make<QWArrayCollection>(some(upTo(12)));
    everyCollection_.push_back(films_);
    chosen_ = nullptr;
    left_ = upTo(40);
    if (chance(0.7)) {
      auto source = make<QWFeedSource>();
      films_->setFeedSource(source);
    }
    say("the list gets " + std::to_string(films_->count()) + " films");
    list_->setObjectController(make<QWCollectionController>(films_));
  }
  bool deliver() {
    auto source = films_->feedSource();
    if (!source || !source->isFetching()) return false;
    int n = std::min(int(source->range().length), left_);
    left_ -= n;
    say("a page of " + std::to_string(n));
    source->addItems(some(n));
    return true;
  }

  // ---- the viewer

  static void turn(UIInterfaceOrientation to) { UIApplication::sharedApplication()->rotateToInterfaceOrientation(to); }
  void toggleScreen() {
    say(isShown() ? "goes back" : "opens the list");
    if (isShown())
      navigation_->popViewControllerAnimated(chance(0.5));
    else
      navigation_->pushViewControllerAnimated(list_, chance(0.5));
  }
  Ref<UITableViewCell> anyCell() {
    auto cells = list_->tableView()->visibleCells();
    auto cell = cells->count() ? as<UITableViewCell>(cells[size_t(upTo(int64_t(cells->count())))]) : nullptr;
    auto row = cell ? cellControllerOf(*cell) : nullptr;
    return row && is<ListedFilm>(row->value()) ? cell : nullptr;
  }
  void tap() {
    auto cell = anyCell();
    if (!cell) return;
    say("taps row " + std::to_string(list_->tableView()->indexPathForCell(cell)->row()));
    screen_.finger.tap(Finger::middleOf(*cell));
  }
  void swipe() {
    auto cell = anyCell();
    if (!cell) return;
    say("swipes row " + std::to_string(list_->tableView()->indexPathForCell(cell)->row()));
    auto middle = Finger::middleOf(*cell);
    screen_.finger.drag(middle, {middle.x - 100, middle.y}, 0.1);
    screen_.clock.step(0.4);
    if (chance(0.3) || !Finger::canReach("Delete")) return;
    say("deletes it");
    screen_.finger.tapText("Delete");
    if (chosen_ && films_->indexOfObjectIdenticalTo(chosen_) == int64_t(NSNotFound)) chosen_ = nullptr;
  }
  void move() {  // drags the row by the grip on its right
    list_->setEditingAnimated(true, false);
    screen_.clock.step();
    auto from = anyCell(), to = anyCell();
    if (!from || !to) return;
    auto middle = [&](auto& cell) {
      auto frame = cell->convertRectToView(cell->bounds(), nullptr);
      return CGPoint{CGRectGetMaxX(frame) - 20, CGRectGetMidY(frame)};
    };
    say("moves a row");
    screen_.finger.drag(middle(from), middle(to), 0.1);
  }
  void flick() {
    say("flicks");
    auto size = screen_.window->bounds().size;
    CGFloat from = size.height * (chance(0.6) ? 0.8 : 0.3);
    screen_.finger.drag({size.width / 3, from}, {size.width / 3, size.height * 1.1 - from}, chance(0.5) ? 0.05 : 0.3);
  }
  void scroll() {
    auto table = list_->tableView();
    CGFloat most = std::max(0.0, table->contentSize().height - table->bounds().size.height);
    table->setContentOffsetAnimated({0, std::clamp(table->contentOffset().y + upTo(600) - 300, 0.0, most)}, true);
  }

  void changeLanguage() {
    if (!list_->hasAppeared()) return;
    say("another language");
    screen_.clock.step();
    resourceManagerReloadUI(*list_);
    screen_.clock.await([&] { return list_->tableViewHasBeenReloaded(); });
  }

  void step() {
    switch (upTo(30)) {
      case 0:
      case 1: return insert(1 + upTo(3));
      case 2:
      case 3: return remove(1 + upTo(3));
      case 4: return reset();
      case 5: return changeText();
      case 6: return void(deliver());
      case 7: return toggleScreen();
      case 8: return chance(0.3) ? exchange() : void();
      case 9: return say("time passes"), screen_.clock.step(chance(0.5) ? 0 : 0.4);
      case 10: return changeLanguage();
      case 11:
        say("turns");
        return turn(chance(0.5) ? UIInterfaceOrientationPortrait : UIInterfaceOrientationLandscapeLeft);
      case 12:
        if (!chance(0.2)) return;
        for (auto films = films_->allObjects(); auto& film : films) forget(film);
        return say("removes all"), films_->removeAllObjects();
      default: break;
    }
    if (!list_->hasAppeared() || !isShown()) return;
    switch (upTo(9)) {
      case 0: return tap();
      case 6:
      case 7: return flick();
      case 1: return swipe();
      case 2:
      case 3:
      case 4: return move();
      case 5: return say("edits"), list_->setEditingAnimated(!list_->editing(), true);
      default: return scroll();
    }
  }

  Screen& screen_;
  UIInterfaceOrientation former_ = UIApplication::sharedApplication()->statusBarOrientation();
  std::mt19937 dice_;
  std::string story_;
  Ref<UINavigationController> navigation_;
  Ref<QWCollectionCellControllerFactory> factory_ = make<QWCollectionCellControllerFactory>();
  Ref<QWTableCollectionViewController> list_ = make<QWTableCollectionViewController>();
  Ref<QWArrayCollection> films_;
  std::vector<Ref<QWArrayCollection>> everyCollection_;
  Object chosen_;
  int numbers_ = 0, left_ = 0, edits_ = 0;
};

TEST(ListWalks, AlwaysShowTheCollection) {
  Screen screen;
  Log log;
  for (unsigned seed = 0; seed < 40 && !testing::Test::HasFailure(); ++seed) {
    Walk walk(screen, seed);
    walk.take(40);
    walk.rest();
    EXPECT_EQ(walk.fault(), "") << "seed " << seed << ": " << walk.story();
  }
}

}  // namespace
