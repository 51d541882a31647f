// Changes the sections of a form at random while the viewer types in one of its rows. The typed text must arrive in
// that row as long as the row is in the form. In the end, the table must show what the sections contain.
#include <algorithm>
#include <random>

#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormBindedCollectionSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Text/UITextField.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

class Listed : public NSObject {
  OBJECT(Listed, NSObject)
  int number = 0;
};
IMPLEMENT(Listed)

// A row with a number and a text field.
class NumberedRow : public QWTableViewCellController {
  OBJECT(NumberedRow, QWTableViewCellController)
  int number = 0;
  std::function<void()> onSetup;

  void setupCell(Cell cell) override {
    if (!fieldIn(*cell)) cell->contentView()->addSubview(make<UITextField>(CGRectMake(100, 0, 200, 40)));
    cell->setTag(number);
    onSetup();
  }
  static Ref<UITextField> fieldIn(UITableViewCell& cell) {
    for (auto views = cell.contentView()->subviews(); auto& view : views)
      if (auto field = as<UITextField>(view)) return field;
    return {};
  }
};
IMPLEMENT(NumberedRow)

using Section = Ref<QWFormSectionBase>;
using Bound = QWFormBindedCollectionSection;

class Walk {
 public:
  Walk(Screen& screen, unsigned seed) : screen_(screen), random_(seed) {
    navigation_ = make<UINavigationController>(Ref<UIViewController>(make<UIViewController>()));
    screen.window->setRootViewController(navigation_);
    factory_->addItemForObjectOfClassWithControllerCreationBlock(Listed::theClass(), [this](auto& film, auto&) {
      onSetup("while a row is created");
      return row(as<Listed>(film)->number);
    });
    form_->setAutoHideSections(chance(0.5));
    form_->setAutoHideSectionHeaders(chance(0.3));
    form_->setStickySelectionEnabled(chance(0.5));
    form_->addSections(arrayOf(section(), section(), section()));
    toggleScreen();
    screen.clock.step(1);
  }
  ~Walk() {
    for (auto& films : collections_) films->setFeedSource(nullptr);
    factory_->items()->removeAllObjects();
    screen_.window->setRootViewController(nullptr);
    turn(previousOrientation_);
    screen_.clock.step(1);
  }

  void takeSteps(int steps) {
    for (int i = 0; i < steps && fault_.empty(); ++i) {
      edits_ = 0;
      {
        Turn turn;
        step();
      }
      forgetRemovedRows();
      type();
    }
  }
  void finish() {
    if (!isShown()) toggleScreen();
    do screen_.clock.step(1);
    while (deliverPages());
    for (auto& all : std::vector(collections_))  // every section must still observe its collection
      chance(0.5) ? addFilmAndShuffle(all) : all->addObjectsFromArray(films(1));
    do screen_.clock.step(1);
    while (deliverPages());
  }

  std::string fault() {
    if (!fault_.empty()) return fault_;
    auto& table = *form_->tableView();
    int64_t s = 0;
    for (auto& each : form_->sections()) {
      auto section = as<QWFormSectionBase>(each);
      auto list = as<Bound>(section);
      if (list && form_->autoHideSections() && list->hidden() && list->numberOfObjects())
        return "a section with rows stays hidden";
      if (section->hidden()) continue;
      auto expected = numbersIn(section);
      if (table.numberOfRowsInSection(s) != int64_t(expected.size())) return "the number of rows is wrong";
      for (size_t r = 0; r < expected.size(); ++r) {
        auto path = NSIndexPath::indexPathForRowInSection(int64_t(r), s);
        auto row = form_->controllerAtIndexPath(path);
        auto cell = table.cellForRowAtIndexPath(path);
        if (row->indexPath()->compare(path)) return "a row has a wrong index path";
        if (cell && (cell->tag() != expected[r] || row->view() != cell)) return "a row shows the cell of another one";
      }
      bool hasHeader = table.rectForHeaderInSection(s).size.height > 40;
      bool needsHeader = section->headerView() && !(form_->autoHideSectionHeaders() && table.numberOfSections() == 1);
      if (hasHeader != needsHeader) return "a header is missing or superfluous";
      ++s;
    }
    if (table.numberOfSections() != s) return "the number of sections is wrong";
    if (table.numberOfUpdates()) return "an update never ends";
    auto path = form_->stickySelectionEnabled() ? table.indexPathForSelectedRow() : nullptr;
    if (form_->stickySelectionEnabled() && selectedRow_ != unknown && selectedRow_ != (path ? numberAt(path) : 0))
      return "another row is selected";
    return "";
  }
  const std::string& steps() const { return steps_; }

 private:
  int randomBelow(int64_t n) { return n <= 0 ? 0 : int(random_() % uint64_t(n)); }
  bool chance(double p) { return random_() / 4294967296.0 < p; }
  void record(const std::string& what) { steps_ += what + "; "; }
  bool isShown() const { return navigation_->topViewController() == form_; }
  bool isOpen() const { return navigation_->viewControllers()->containsObject(form_); }

  // ---- rows and sections

  Ref<NumberedRow> row(int number) {
    auto row = make<NumberedRow>();
    row->number = number;
    row->onSetup = [this] { onSetup("while a row is set up"); };
    return row;
  }
  Array rows(int n) {
    auto all = make<NSMutableArray>();
    while (n-- > 0) all->addObject(row(++numbers_));
    return all;
  }
  Array films(int n) {
    auto all = make<NSMutableArray>();
    while (n-- > 0) {
      auto film = make<Listed>();
      film->number = ++numbers_;
      all->addObject(film);
    }
    return all;
  }
  Section section() {
    Section section;
    if (chance(0.5)) {
      section = QWFormSection::sectionWithCellControllers(rows(randomBelow(5)));
    } else {
      auto collection = make<QWArrayCollection>(films(randomBelow(4)));
      auto source = make<QWFeedSource>();
      collection->setFeedSource(source);
      collections_.push_back(collection);
      auto list = make<Bound>(collection, factory_);
      list->setMaximumNumberOfObjectsToDisplay(chance(0.3) ? 3 : 0);
      section = list;
    }
    if (chance(0.5)) section->setHeaderView(make<UIView>(CGRectMake(0, 0, 320, 50)));
    section->setHidden(chance(0.2));
    section->setCollapsed(chance(0.1));
    return section;
  }
  static int numberOf(const Ref<QWCollectionCellController>& fixedRow, const Object& film) {
    return fixedRow ? as<NumberedRow>(fixedRow)->number : as<Listed>(film)->number;
  }
  static std::vector<int> numbersIn(const Section& section) {
    std::vector<int> numbers;
    for (uint64_t r = 0; !section->hidden() && !section->collapsed() && r < section->numberOfObjects(); ++r)
      numbers.push_back(numberOf(section->fixedControllerAtIndex(int64_t(r)), section->objectAtIndex(int64_t(r))));
    return numbers;
  }
  int numberAt(const IndexPath& path) { return as<NumberedRow>(form_->controllerAtIndexPath(path))->number; }

  // ---- changes

  void onSetup(const char* who) {
    forgetRemovedRows();
    if (edits_ > 3 || !chance(0.03)) return;
    ++edits_;
    record(std::string("(") + who + ")");
    edit();
    forgetRemovedRows();
  }
  Section randomSection() { return form_->sectionAtIndex(uint64_t(randomBelow(int64_t(form_->sections()->count())))); }
  void edit() {
    auto section = randomSection();
    if (!section) return;
    auto name = " of section " + std::to_string(section->sectionIndex());
    auto count = int64_t(section->numberOfObjects());
    if (auto plain = as<QWFormSection>(section)) {
      if (chance(0.5) || !count)
        record("adds a row" + name),
            plain->insertCellControllersAtIndexes(rows(1), make<NSIndexSet>(uint64_t(randomBelow(count + 1))));
      else if (chance(0.3))
        moveRow(plain);
      else
        record("removes a row" + name), plain->removeCellControllerAtIndex(uint64_t(randomBelow(count)));
      return;
    }
    auto list = as<Bound>(section);
    auto all = as<QWArrayCollection>(list->objectController()->collection());
    switch (randomBelow(8)) {
      case 0: return record("a fixed row" + name), list->addHeaderCellController(row(++numbers_));
      case 1: return record("adds a fixed row at the end" + name), list->addFooterCellController(row(++numbers_));
      case 2:
        if (!list->headerCellControllers()->count()) return;
        record("removes a fixed row" + name);
        return list->removeHeaderCellController(
            as<QWCollectionCellController>(list->headerCellControllers()->lastObject()));
      case 3: return record("removes all films" + name), all->removeAllObjects();
      case 4: return record("adds a film and shuffles all" + name), addFilmAndShuffle(all);
      case 5:
        if (all->count()) return record("removes a film" + name), all->removeObjectAtIndex(randomBelow(all->count()));
        [[fallthrough]];
      default:
        return record("adds a film" + name), all->insertObjectAtIndex(films(1)[0], randomBelow(all->count() + 1));
    }
  }
  void addFilmAndShuffle(const Ref<QWArrayCollection>& collection) {
    auto all = collection->allObjects()->objects();
    all.push_back(films(1)[0]);
    std::shuffle(all.begin(), all.end(), random_);
    collection->setCollectionObjects(make<NSArray>(std::move(all)));
  }
  // Moves a row to another section.
  void moveRow(const Ref<QWFormSection>& from) {
    auto to = as<QWFormSection>(randomSection());
    if (!to) return;
    record("moves a row to another section");
    auto row = as<QWCollectionCellController>(from->cellControllers()->lastObject());
    from->removeCellController(row);
    forgetRemovedRows();
    to->insertCellControllerAtIndex(row, 0);
  }
  bool deliverPages() {
    bool hasDelivered = false;
    for (auto& films : std::vector(collections_)) {
      auto source = films->feedSource();
      if (!source->isFetching()) continue;
      record("a page arrives");
      source->addItems(this->films(randomBelow(3)));
      hasDelivered = true;
    }
    return hasDelivered;
  }
  void step() {
    auto section = randomSection();
    auto animation = chance(0.5) ? UITableViewRowAnimationLeft : UITableViewRowAnimationNone;
    switch (randomBelow(20)) {
      case 0:
        return record("adds a section"),
               void(form_->insertSectionAtIndex(this->section(),
                                                uint64_t(randomBelow(int64_t(form_->sections()->count()) + 1))));
      case 1: return record("adds two sections"), void(form_->addSections(arrayOf(this->section(), this->section())));
      case 2:
        if (!section) return;
        record("section " + std::to_string(section->sectionIndex()) + " is removed");
        return void(form_->removeSectionAtIndex(uint64_t(section->sectionIndex())));
      case 3:
        if (!section) return;
        record(section->collapsed() ? "a section unfolds" : "a section folds");
        return section->setCollapsedWithRowAnimation(!section->collapsed(), animation);
      case 4:
        if (!section) return;
        record("sections are hidden, or shown");
        return form_->setSectionsHidden(arrayOf(section, randomSection()), chance(0.5));
      case 5:
        if (!section) return;
        record("changes a header");
        return section->setHeaderView(chance(0.5) ? make<UIView>(CGRectMake(0, 0, 320, 60)) : nullptr);
      case 6: return void(deliverPages());
      case 7: return chance(0.3) ? toggleScreen() : void();
      case 8: return record("time passes"), screen_.clock.step(chance(0.5) ? 0 : 0.4);
      case 9: return chance(0.1) ? record("removes all sections"), form_->clear() : void();
      case 10: return tap();
      case 11: return beginTyping();
      case 12:
        if (!isShown() || chance(0.5)) return;
        record("reloads the form");
        typedIn_ = 0;
        return form_->reload();
      case 13:
        if (!section) return;
        record("sets a property without an animation");
        section->setCollapsed(!section->collapsed());
        return form_->showChanges();
      case 14:
        record("rotates the device");
        return turn(chance(0.5) ? UIInterfaceOrientationPortrait : UIInterfaceOrientationLandscapeLeft);
      case 15: return changeLanguage();
      default: return edit();
    }
  }

  void changeLanguage() {
    if (!form_->hasAppeared() || !isShown()) return;
    record("changes the language");
    typedIn_ = 0;
    screen_.clock.step();
    resourceManagerReloadUI(*form_);
    screen_.clock.await([&] { return form_->tableViewHasBeenReloaded(); });
  }

  // ---- the viewer

  static void turn(UIInterfaceOrientation to) { UIApplication::sharedApplication()->rotateToInterfaceOrientation(to); }
  void toggleScreen() {
    bool covers = isShown() && chance(0.5);
    record(covers ? "opens another screen" : isOpen() ? "goes back" : "opens the form");
    typedIn_ = 0;
    if (covers)
      navigation_->pushViewControllerAnimated(make<UIViewController>(), chance(0.5));
    else if (isOpen())
      navigation_->popViewControllerAnimated(chance(0.5));
    else
      navigation_->pushViewControllerAnimated(form_, chance(0.5));
  }
  Ref<UITableViewCell> anyCell() {
    if (!form_->hasAppeared() || !isShown()) return {};
    auto cells = form_->tableView()->visibleCells();
    return cells->count() ? as<UITableViewCell>(cells[size_t(randomBelow(int64_t(cells->count())))]) : nullptr;
  }
  void tap() {
    auto cell = anyCell();
    if (!cell) return;
    record("taps row " + std::to_string(cell->tag()));
    form_->tableView()->selectTappedCell(cell);
    selectedRow_ = int(cell->tag());
  }
  void beginTyping() {
    auto cell = anyCell();
    if (!cell) return;
    record("types in row " + std::to_string(cell->tag()));
    NumberedRow::fieldIn(*cell)->becomeFirstResponder();
    typedIn_ = int(cell->tag());
  }
  // A row that is no longer in the form loses the selection and the cursor.
  void forgetRemovedRows() {
    std::set<int> all;
    for (auto& section : form_->sections())
      for (int number : numbersIn(as<QWFormSectionBase>(section))) all.insert(number);
    if (!all.contains(typedIn_)) typedIn_ = 0;
    if (selectedRow_ > 0 && !all.contains(selectedRow_))
      selectedRow_ = isShown() && !edits_ ? 0 : unknown;  // the row may return before the form notices
  }
  void type() {
    if (!typedIn_) return;
    auto field = as<UITextField>(Object(screen_.window->firstResponder()));
    auto cell = field ? as<UITableViewCell>(Object(field->superview()->superview())) : nullptr;
    if (!cell || cell->tag() != typedIn_) fault_ = "row " + std::to_string(typedIn_) + " lost the cursor";
  }

  static constexpr int unknown = -1;
  Screen& screen_;
  UIInterfaceOrientation previousOrientation_ = UIApplication::sharedApplication()->statusBarOrientation();
  std::mt19937 random_;
  std::string steps_, fault_;
  Ref<UINavigationController> navigation_;
  Ref<QWCollectionCellControllerFactory> factory_ = make<QWCollectionCellControllerFactory>();
  Ref<QWFormTableViewController> form_ = make<QWFormTableViewController>();
  std::vector<Ref<QWArrayCollection>> collections_;
  int numbers_ = 0, edits_ = 0;
  int typedIn_ = 0, selectedRow_ = 0;  // the numbers of these rows
};

TEST(FormWalks, AlwaysShowTheRowsOfTheirSections) {
  Screen screen;
  Log log;
  for (unsigned seed = 0; seed < 60 && !testing::Test::HasFailure(); ++seed) {
    Walk walk(screen, seed);
    walk.takeSteps(40);
    walk.finish();
    EXPECT_EQ(walk.fault(), "") << "seed " << seed << ": " << walk.steps();
  }
}

}  // namespace
