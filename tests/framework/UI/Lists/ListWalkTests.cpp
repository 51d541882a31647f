// Changes a list of films at random: by code, by pages of a feed, by the viewer, and by rows while they are being
// created. In the end, the screen must show what the collection contains.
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
  Walk(Screen& screen, unsigned seed) : screen_(screen), random_(seed) {
    navigation_ = make<UINavigationController>(Ref<UIViewController>(make<UIViewController>()));
    screen.window->setRootViewController(navigation_);
    factory_->addItemForObjectOfClassWithControllerCreationBlock(
        ListedFilm::theClass(), [this](auto& film, auto&) { return row(as<ListedFilm>(film)); });
    list_->setControllerFactory(factory_);
    list_->setStickySelectionEnabled(chance(0.5));
    list_->setAutoFetchCollections(chance(0.8));
    replaceCollection();
  }
  ~Walk() {
    for (auto& films : allCollections_) films->setFeedSource(nullptr);
    factory_->items()->removeAllObjects();
    screen_.window->setRootViewController(nullptr);
    turn(previousOrientation_);
    screen_.clock.step(1);
  }

  void takeSteps(int steps) {
    for (int i = 0; i < steps; ++i) {
      edits_ = 0;
      Turn turn;
      step();
    }
  }
  void finish() {
    if (!isShown()) toggleScreen();
    do screen_.clock.step(1);
    while (deliverPage() || list_->tableView()->isDecelerating());
  }

  // Returns a description of the first fault, or an empty string.
  std::string fault() {
    auto& table = *list_->tableView();
    auto count = films_->count();
    if (table.numberOfRowsInSection(0) != count + 1) return "the number of rows is wrong";
    if (table.numberOfUpdates()) return "an update never ends";
    for (int64_t r = 0; r < count; ++r) {
      auto film = as<ListedFilm>(films_->objectAtIndex(r));
      auto row = list_->controllerAtIndexPath(at(r));
      auto cell = table.cellForRowAtIndexPath(at(r));
      bool isVisible = cell && CGRectIntersectsRect(cell->frame(), table.bounds());
      auto screenRow = as<QWViewControllerCellController>(row);
      if (screenRow && as<RowPlayer>(screenRow->viewController())->playing != isVisible)
        return "a screen in a row doesn't know whether it is visible";
      if (row->value() != film) return "a row belongs to another film";
      if (row->indexPath()->row() != r) return "a row has a wrong index path";
      if (!cell) {
        if (row->isViewAppeared()) return "a row wasn't notified that it disappeared";
        continue;
      }
      if (cell->textLabel()->text()->utf8() != film->title()) return "a row shows another film";
      if (cell->frame().size.height != film->height()) return "a row has the wrong height";
      if (row->view() != cell || list_->indexPathForView(cell)->row() != r) return "a row has another cell";
      if (row->isViewAppeared() != isVisible) return "a row wasn't notified that it appeared";
    }
    auto cells = table.visibleCells();
    bool isConfirmingDeletion = std::any_of(cells->begin(), cells->end(), [](auto& cell) {
      return as<UITableViewCell>(cell)->state() == UITableViewCellStateShowingDeleteConfirmationMask;
    });
    if (list_->editButton()->enabled() == isConfirmingDeletion) return "the edit button has the wrong state";
    if (list_->stickySelectionEnabled()) {
      auto path = table.indexPathForSelectedRow();
      auto selected = path && path->row() < count ? films_->objectAtIndex(path->row()) : nullptr;
      if (selected != selectedFilm_) return selected ? "another film is selected" : "the selection got lost";
      if (selected && list_->selectedIndexPath()->row() != path->row()) return "the selection has a wrong index path";
    }
    auto source = films_->feedSource();
    bool isEndVisible = table.cellForRowAtIndexPath(at(count)) != nullptr;
    if (list_->autoFetchCollections() && source && source->hasMore() && isEndVisible)
      return "no further page is fetched";
    return "";
  }
  const std::string& steps() const { return steps_; }

 private:
  int randomBelow(int64_t n) { return n <= 0 ? 0 : int(random_() % uint64_t(n)); }
  bool chance(double p) { return random_() / 4294967296.0 < p; }
  static IndexPath at(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }
  void record(const std::string& what) { steps_ += what + "; "; }
  bool isShown() const { return navigation_->topViewController() == list_; }

  Ref<ListedFilm> film() {
    auto film = make<ListedFilm>();
    film->number = ++numbers_;
    film->lines = 1 + randomBelow(4);
    return film;
  }
  Array createFilms(int n) {
    auto list = make<NSMutableArray>();
    while (n-- > 0) list->addObject(film());
    return list;
  }

  // ---- rows, which may edit the list themselves

  Ref<QWCollectionCellController> row(const Ref<ListedFilm>& film) {
    auto screenRow = film->number % 4 ? nullptr : make<QWViewControllerCellController>();
    if (screenRow) screenRow->setViewController(make<RowPlayer>());
    auto row = screenRow ? Ref<QWTableViewCellController>(screenRow) : make<QWTableViewCellController>();
    row->setFlags(QWItemViewFlagAll);
    row->setSelectionBlock([this, film](auto&) {
      if (list_->stickySelectionEnabled()) selectedFilm_ = film;
    });
    row->setSizeBlock([film](auto&) { return CGSize{320, film->height()}; });
    row->setSetupCallback(QWCallback::callbackWithBlock([this, film](auto& controller) {
      show(as<QWTableViewCellController>(controller), film);
      maybeEdit("while a row is set up");
      return Object();
    }));
    row->setViewDidAppearCallback(QWCallback::callbackWithBlock([this](auto&) {
      maybeEdit("when a row appears");
      return Object();
    }));
    maybeEdit("while a row is created");
    return row;
  }
  static void show(const Ref<QWTableViewCellController>& row, const Ref<ListedFilm>& film) {
    as<UITableViewCell>(row->view())->textLabel()->setText(film->title());
  }
  void maybeEdit(const char* who) {
    if (edits_ > 3 || !chance(0.02)) return;
    ++edits_;
    record(std::string("(") + who + ")");
    chance(0.5) ? insert(1) : remove(1);
  }

  // ---- edits by code

  IndexSet randomIndexes(int n, int64_t end) {
    auto set = make<NSMutableIndexSet>();
    while (int(set->count()) < n) set->addIndex(uint64_t(randomBelow(end)));
    return set;
  }
  void insert(int n) {
    auto rows = randomIndexes(n, films_->count() + n);
    record("inserts at " + rows->description()->utf8());
    films_->insertObjectsAtIndexes(createFilms(n), rows);
  }
  void remove(int n) {
    if (films_->count() < n) return;
    auto rows = randomIndexes(n, films_->count());
    record("removes " + rows->description()->utf8());
    for (auto r : *rows) forgetSelection(films_->objectAtIndex(int64_t(r)));
    films_->removeObjectsAtIndexes(rows);
  }
  void forgetSelection(const Object& film) {
    if (film == selectedFilm_) selectedFilm_ = nullptr;
  }
  void reset() {
    auto newFilms = as<NSMutableArray>(createFilms(randomBelow(8)));
    bool keepsSelected = false;
    auto formerFilms = films_->allObjects();
    for (auto& film : formerFilms)
      if (chance(0.5)) newFilms->addObject(film), keepsSelected |= film == selectedFilm_;
    if (!keepsSelected) selectedFilm_ = nullptr;
    record("sets " + std::to_string(newFilms->count()) + " films");
    films_->setCollectionObjects(newFilms);
  }
  void changeText() {
    if (!films_->count()) return;
    int r = randomBelow(films_->count());
    auto film = as<ListedFilm>(films_->objectAtIndex(r));
    film->lines = 1 + randomBelow(4);
    record("film " + std::to_string(r) + " has " + std::to_string(film->lines) + " lines");
    auto row = list_->controllerAtIndexPath(at(r));
    if (!row || row->value() != film) return;
    row->setInvalidatedSize(true);
    list_->updateSizeForControllerAtIndexPath(row->indexPath());
  }

  void replaceCollection() {
    films_ = make<QWArrayCollection>(createFilms(randomBelow(12)));
    allCollections_.push_back(films_);
    selectedFilm_ = nullptr;
    remainingFilms_ = randomBelow(40);
    if (chance(0.7)) {
      auto source = make<QWFeedSource>();
      films_->setFeedSource(source);
    }
    record("replaces the collection by " + std::to_string(films_->count()) + " films");
    list_->setObjectController(make<QWCollectionController>(films_));
  }
  bool deliverPage() {
    auto source = films_->feedSource();
    if (!source || !source->isFetching()) return false;
    int n = std::min(int(source->range().length), remainingFilms_);
    remainingFilms_ -= n;
    record("a page of " + std::to_string(n));
    source->addItems(createFilms(n));
    return true;
  }

  // ---- the viewer

  static void turn(UIInterfaceOrientation to) { UIApplication::sharedApplication()->rotateToInterfaceOrientation(to); }
  void toggleScreen() {
    record(isShown() ? "goes back" : "opens the list");
    if (isShown())
      navigation_->popViewControllerAnimated(chance(0.5));
    else
      navigation_->pushViewControllerAnimated(list_, chance(0.5));
  }
  Ref<UITableViewCell> randomCell() {
    auto cells = list_->tableView()->visibleCells();
    auto cell = cells->count() ? as<UITableViewCell>(cells[size_t(randomBelow(int64_t(cells->count())))]) : nullptr;
    auto row = cell ? cellControllerOf(*cell) : nullptr;
    return row && is<ListedFilm>(row->value()) ? cell : nullptr;
  }
  void tap() {
    auto cell = randomCell();
    if (!cell) return;
    record("taps row " + std::to_string(list_->tableView()->indexPathForCell(cell)->row()));
    screen_.finger.tap(Finger::middleOf(*cell));
  }
  void swipe() {
    auto cell = randomCell();
    if (!cell) return;
    record("swipes row " + std::to_string(list_->tableView()->indexPathForCell(cell)->row()));
    auto middle = Finger::middleOf(*cell);
    screen_.finger.drag(middle, {middle.x - 100, middle.y}, 0.1);
    screen_.clock.step(0.4);
    if (chance(0.3) || !Finger::canReach("Delete")) return;
    record("deletes it");
    screen_.finger.tapText("Delete");
    if (selectedFilm_ && films_->indexOfObjectIdenticalTo(selectedFilm_) == int64_t(NSNotFound))
      selectedFilm_ = nullptr;
  }
  void move() {  // drags the row by the control on its right
    list_->setEditingAnimated(true, false);
    screen_.clock.step();
    auto from = randomCell(), to = randomCell();
    if (!from || !to) return;
    auto middle = [&](auto& cell) {
      auto frame = cell->convertRectToView(cell->bounds(), nullptr);
      return CGPoint{CGRectGetMaxX(frame) - 20, CGRectGetMidY(frame)};
    };
    record("moves a row");
    screen_.finger.drag(middle(from), middle(to), 0.1);
  }
  void flick() {
    record("flicks");
    auto size = screen_.window->bounds().size;
    CGFloat from = size.height * (chance(0.6) ? 0.8 : 0.3);
    screen_.finger.drag({size.width / 3, from}, {size.width / 3, size.height * 1.1 - from}, chance(0.5) ? 0.05 : 0.3);
  }
  void scroll() {
    auto table = list_->tableView();
    CGFloat maximum = std::max(0.0, table->contentSize().height - table->bounds().size.height);
    table->setContentOffsetAnimated({0, std::clamp(table->contentOffset().y + randomBelow(600) - 300, 0.0, maximum)},
                                    true);
  }

  void changeLanguage() {
    if (!list_->hasAppeared()) return;
    record("changes the language");
    screen_.clock.step();
    resourceManagerReloadUI(*list_);
    screen_.clock.await([&] { return list_->tableViewHasBeenReloaded(); });
  }

  void step() {
    switch (randomBelow(30)) {
      case 0:
      case 1: return insert(1 + randomBelow(3));
      case 2:
      case 3: return remove(1 + randomBelow(3));
      case 4: return reset();
      case 5: return changeText();
      case 6: return void(deliverPage());
      case 7: return toggleScreen();
      case 8: return chance(0.3) ? replaceCollection() : void();
      case 9: return record("time passes"), screen_.clock.step(chance(0.5) ? 0 : 0.4);
      case 10: return changeLanguage();
      case 11:
        record("rotates the device");
        return turn(chance(0.5) ? UIInterfaceOrientationPortrait : UIInterfaceOrientationLandscapeLeft);
      case 12:
        if (!chance(0.2)) return;
        for (auto films = films_->allObjects(); auto& film : films) forgetSelection(film);
        return record("removes all"), films_->removeAllObjects();
      default: break;
    }
    if (!list_->hasAppeared() || !isShown()) return;
    switch (randomBelow(9)) {
      case 0: return tap();
      case 6:
      case 7: return flick();
      case 1: return swipe();
      case 2:
      case 3:
      case 4: return move();
      case 5: return record("edits"), list_->setEditingAnimated(!list_->editing(), true);
      default: return scroll();
    }
  }

  Screen& screen_;
  UIInterfaceOrientation previousOrientation_ = UIApplication::sharedApplication()->statusBarOrientation();
  std::mt19937 random_;
  std::string steps_;
  Ref<UINavigationController> navigation_;
  Ref<QWCollectionCellControllerFactory> factory_ = make<QWCollectionCellControllerFactory>();
  Ref<QWTableCollectionViewController> list_ = make<QWTableCollectionViewController>();
  Ref<QWArrayCollection> films_;
  std::vector<Ref<QWArrayCollection>> allCollections_;
  Object selectedFilm_;
  int numbers_ = 0, remainingFilms_ = 0, edits_ = 0;
};

TEST(ListWalks, AlwaysShowTheCollection) {
  Screen screen;
  Log log;
  for (unsigned seed = 0; seed < 40 && !testing::Test::HasFailure(); ++seed) {
    Walk walk(screen, seed);
    walk.takeSteps(40);
    walk.finish();
    EXPECT_EQ(walk.fault(), "") << "seed " << seed << ": " << walk.steps();
  }
}

}  // namespace
