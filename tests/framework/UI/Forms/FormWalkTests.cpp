// Changes the sections of a form at random while somebody types in one of its rows. The typed text must arrive in that
// row as long as the row is in the form. At the end, the table must show what the sections contain.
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

// A row that shows its number and has a text field.
class NumberedRow : public QWTableViewCellController {
  OBJECT(NumberedRow, QWTableViewCellController)
  int number = 0;
  std::function<void()> nest;

  void setupCell(Cell cell) override {
    if (!fieldIn(*cell)) cell->contentView()->addSubview(make<UITextField>(CGRectMake(100, 0, 200, 40)));
    cell->setTag(number);
    nest();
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
  Walk(Screen& screen, unsigned seed) : screen_(screen), dice_(seed) {
    navigation_ = make<UINavigationController>(Ref<UIViewController>(make<UIViewController>()));
    screen.window->setRootViewController(navigation_);
    factory_->addItemForObjectOfClassWithControllerCreationBlock(Listed::theClass(), [this](auto& film, auto&) {
      nest("a row's making");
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
    turn(former_);
    screen_.clock.step(1);
  }

  void take(int steps) {
    for (int i = 0; i < steps && fault_.empty(); ++i) {
      edits_ = 0;
      {
        Turn turn;
        step();
      }
      look();
      type();
    }
  }
  void rest() {
    if (!isShown()) toggleScreen();
    do screen_.clock.step(1);
    while (deliver());
    for (auto& all : std::vector(collections_)) all->addObjectsFromArray(films(1));  // do its sections still observe?
    do screen_.clock.step(1);
    while (deliver());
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
      auto wanted = numbersIn(section);
      if (table.numberOfRowsInSection(s) != int64_t(wanted.size())) return "rows are missing, or too many";
      for (size_t r = 0; r < wanted.size(); ++r) {
        auto path = NSIndexPath::indexPathForRowInSection(int64_t(r), s);
        auto row = form_->controllerAtIndexPath(path);
        auto cell = table.cellForRowAtIndexPath(path);
        if (row->indexPath()->compare(path)) return "a row has another place";
        if (cell && (cell->tag() != wanted[r] || row->view() != cell)) return "a row shows another one";
      }
      bool hasHeader = table.rectForHeaderInSection(s).size.height > 40;
      bool wantsHeader = section->headerView() && !(form_->autoHideSectionHeaders() && table.numberOfSections() == 1);
      if (hasHeader != wantsHeader) return "a header is missing, or too many";
      ++s;
    }
    if (table.numberOfSections() != s) return "sections are missing, or too many";
    if (table.numberOfUpdates()) return "an update never ends";
    auto path = form_->stickySelectionEnabled() ? table.indexPathForSelectedRow() : nullptr;
    if (form_->stickySelectionEnabled() && chosen_ != unknown && chosen_ != (path ? numberAt(path) : 0))
      return "another row is selected";
    return "";
  }
  const std::string& story() const { return story_; }

 private:
  int upTo(int64_t n) { return n <= 0 ? 0 : int(dice_() % uint64_t(n)); }
  bool chance(double p) { return dice_() / 4294967296.0 < p; }
  void say(const std::string& what) { story_ += what + "; "; }
  bool isShown() const { return navigation_->topViewController() == form_; }
  bool isOpen() const { return navigation_->viewControllers()->containsObject(form_); }

  // ---- rows and sections

  Ref<NumberedRow> row(int number) {
    auto row = make<NumberedRow>();
    row->number = number;
    row->nest = [this] { nest("a row's set-up"); };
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
      section = QWFormSection::sectionWithCellControllers(rows(upTo(5)));
    } else {
      auto collection = make<QWArrayCollection>(films(upTo(4)));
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
  static int numberOf(const Ref<QWCollectionCellController>& own, const Object& film) {
    return own ? as<NumberedRow>(own)->number : as<Listed>(film)->number;
  }
  static std::vector<int> numbersIn(const Section& section) {
    std::vector<int> numbers;
    for (uint64_t r = 0; !section->hidden() && !section->collapsed() && r < section->numberOfObjects(); ++r)
      numbers.push_back(numberOf(section->fixedControllerAtIndex(int64_t(r)), section->objectAtIndex(int64_t(r))));
    return numbers;
  }
  int numberAt(const IndexPath& path) { return as<NumberedRow>(form_->controllerAtIndexPath(path))->number; }

  // ---- changes

  void nest(const char* who) {
    look();
    if (edits_ > 3 || !chance(0.03)) return;
    ++edits_;
    say(std::string("(") + who + ")");
    edit();
    look();
  }
  Section any() { return form_->sectionAtIndex(uint64_t(upTo(int64_t(form_->sections()->count())))); }
  void edit() {
    auto section = any();
    if (!section) return;
    auto name = " of section " + std::to_string(section->sectionIndex());
    auto count = int64_t(section->numberOfObjects());
    if (auto plain = as<QWFormSection>(section)) {
      if (chance(0.5) || !count)
        say("a new row" + name),
            plain->insertCellControllersAtIndexes(rows(1), make<NSIndexSet>(uint64_t(upTo(count + 1))));
      else if (chance(0.3))
        carry(plain);
      else
        say("a row goes" + name), plain->removeCellControllerAtIndex(uint64_t(upTo(count)));
      return;
    }
    auto list = as<Bound>(section);
    auto all = as<QWArrayCollection>(list->objectController()->collection());
    switch (upTo(8)) {
      case 0: return say("a fixed row" + name), list->addHeaderCellController(row(++numbers_));
      case 1: return say("a fixed row at the end" + name), list->addFooterCellController(row(++numbers_));
      case 2:
        if (!list->headerCellControllers()->count()) return;
        say("a fixed row goes" + name);
        return list->removeHeaderCellController(
            as<QWCollectionCellController>(list->headerCellControllers()->lastObject()));
      case 3: return say("all films go" + name), all->removeAllObjects();
      case 4: {
        auto shuffled = all->allObjects()->mutableCopy();
        as<NSMutableArray>(shuffled)->addObjectsFromArray(films(1));
        return say("other films" + name), all->setCollectionObjects(as<NSArray>(shuffled));
      }
      case 5:
        if (all->count()) return say("a film goes" + name), all->removeObjectAtIndex(upTo(all->count()));
        [[fallthrough]];
      default: return say("a new film" + name), all->insertObjectAtIndex(films(1)[0], upTo(all->count() + 1));
    }
  }
  // Moves a row to another section.
  void carry(const Ref<QWFormSection>& from) {
    auto to = as<QWFormSection>(any());
    if (!to) return;
    say("a row changes its section");
    auto row = as<QWCollectionCellController>(from->cellControllers()->lastObject());
    from->removeCellController(row);
    look();
    to->insertCellControllerAtIndex(row, 0);
  }
  bool deliver() {
    bool any = false;
    for (auto& films : std::vector(collections_)) {
      auto source = films->feedSource();
      if (!source->isFetching()) continue;
      say("a page");
      source->addItems(this->films(upTo(3)));
      any = true;
    }
    return any;
  }
  void step() {
    auto section = any();
    auto animation = chance(0.5) ? UITableViewRowAnimationLeft : UITableViewRowAnimationNone;
    switch (upTo(20)) {
      case 0:
        return say("a section comes"), void(form_->insertSectionAtIndex(
                                           this->section(), uint64_t(upTo(int64_t(form_->sections()->count()) + 1))));
      case 1: return say("sections come"), void(form_->addSections(arrayOf(this->section(), this->section())));
      case 2:
        if (!section) return;
        say("section " + std::to_string(section->sectionIndex()) + " goes");
        return void(form_->removeSectionAtIndex(uint64_t(section->sectionIndex())));
      case 3:
        if (!section) return;
        say(section->collapsed() ? "a section unfolds" : "a section folds");
        return section->setCollapsedWithRowAnimation(!section->collapsed(), animation);
      case 4:
        if (!section) return;
        say("sections are hidden, or shown");
        return form_->setSectionsHidden(arrayOf(section, any()), chance(0.5));
      case 5:
        if (!section) return;
        say("a header");
        return section->setHeaderView(chance(0.5) ? make<UIView>(CGRectMake(0, 0, 320, 60)) : nullptr);
      case 6: return void(deliver());
      case 7: return chance(0.3) ? toggleScreen() : void();
      case 8: return say("time passes"), screen_.clock.step(chance(0.5) ? 0 : 0.4);
      case 9: return chance(0.1) ? say("all go"), form_->clear() : void();
      case 10: return tap();
      case 11: return beginTyping();
      case 12:
        if (!isShown() || chance(0.5)) return;
        say("code reloads");
        typedIn_ = 0;
        return form_->reload();
      case 13:
        if (!section) return;
        say("a plain setter");
        section->setCollapsed(!section->collapsed());
        return form_->showChanges();
      case 14:
        say("turns");
        return turn(chance(0.5) ? UIInterfaceOrientationPortrait : UIInterfaceOrientationLandscapeLeft);
      case 15: return changeLanguage();
      default: return edit();
    }
  }

  void changeLanguage() {
    if (!form_->hasAppeared() || !isShown()) return;
    say("another language");
    typedIn_ = 0;
    screen_.clock.step();
    resourceManagerReloadUI(*form_);
    screen_.clock.await([&] { return form_->tableViewHasBeenReloaded(); });
  }

  // ---- the viewer

  static void turn(UIInterfaceOrientation to) { UIApplication::sharedApplication()->rotateToInterfaceOrientation(to); }
  void toggleScreen() {
    bool covers = isShown() && chance(0.5);
    say(covers ? "opens another screen" : isOpen() ? "goes back" : "opens the form");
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
    return cells->count() ? as<UITableViewCell>(cells[size_t(upTo(int64_t(cells->count())))]) : nullptr;
  }
  void tap() {
    auto cell = anyCell();
    if (!cell) return;
    say("taps row " + std::to_string(cell->tag()));
    form_->tableView()->selectTappedCell(cell);
    chosen_ = int(cell->tag());
  }
  void beginTyping() {
    auto cell = anyCell();
    if (!cell) return;
    say("types in row " + std::to_string(cell->tag()));
    NumberedRow::fieldIn(*cell)->becomeFirstResponder();
    typedIn_ = int(cell->tag());
  }
  // A row that is no longer in the form loses the selection and the cursor.
  void look() {
    std::set<int> all;
    for (auto& section : form_->sections())
      for (int number : numbersIn(as<QWFormSectionBase>(section))) all.insert(number);
    if (!all.contains(typedIn_)) typedIn_ = 0;
    if (chosen_ > 0 && !all.contains(chosen_))
      chosen_ = isShown() && !edits_ ? 0 : unknown;  // it may be back before the form notices
  }
  void type() {
    if (!typedIn_) return;
    auto field = as<UITextField>(Object(screen_.window->firstResponder()));
    auto cell = field ? as<UITableViewCell>(Object(field->superview()->superview())) : nullptr;
    if (!cell || cell->tag() != typedIn_) fault_ = "row " + std::to_string(typedIn_) + " lost the cursor";
  }

  static constexpr int unknown = -1;
  Screen& screen_;
  UIInterfaceOrientation former_ = UIApplication::sharedApplication()->statusBarOrientation();
  std::mt19937 dice_;
  std::string story_, fault_;
  Ref<UINavigationController> navigation_;
  Ref<QWCollectionCellControllerFactory> factory_ = make<QWCollectionCellControllerFactory>();
  Ref<QWFormTableViewController> form_ = make<QWFormTableViewController>();
  std::vector<Ref<QWArrayCollection>> collections_;
  int numbers_ = 0, edits_ = 0;
  int typedIn_ = 0, chosen_ = 0;  // the numbers of these rows
};

TEST(FormWalks, AlwaysShowWhatTheirSectionsHold) {
  Screen screen;
  Log log;
  for (unsigned seed = 0; seed < 60 && !testing::Test::HasFailure(); ++seed) {
    Walk walk(screen, seed);
    walk.take(40);
    walk.rest();
    EXPECT_EQ(walk.fault(), "") << "seed " << seed << ": " << walk.story();
  }
}

}  // namespace
