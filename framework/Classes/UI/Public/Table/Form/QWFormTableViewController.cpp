#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormBindedCollectionSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormObjectController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWPropertyTableViewCellController.h"

IMPLEMENT(QWFormTableViewController)

using Form = QWFormTableViewController;
using Section = Ref<QWFormSectionBase>;

// Visits a copy of the list, because `use` may change the original.
static void forEachSection(const Array& sections, FunctionRef<void(const Section&)> use) {
  for (auto& section : sections->copied()) use(as<QWFormSectionBase>(section));
}
static void forEachCollectionSection(const Array& sections,
                                     FunctionRef<void(const Ref<QWFormBindedCollectionSection>&)> use) {
  forEachSection(sections, [&](auto& section) {
    if (auto found = as<QWFormBindedCollectionSection>(section)) use(found);
  });
}

// ---- initialisation

// Returns the sections in `objects`. Objects of other classes, such as rows, are reported as a programming error and
// left out.
static Array sectionsAmong(const Array& objects) {
  auto sections = make<NSMutableArray>();
  if (!objects) return sections;
  for (auto& object : *objects)
    if (is<QWFormSectionBase>(object))
      sections->addObject(object);
    else
      assertionFailure("a form can only contain sections, but " + object->isa().name() + " isn't one");
  return sections;
}

void Form::postInit() {
  super::postInit();
  setSections(make<NSMutableArray>());
  setStyle(UITableViewStyleGrouped);
  setScrollingPolicy(1);
  setControllerFactory(make<QWFormObjectControllerFactory>());
  setObjectController(make<QWFormObjectController>(Ref<Form>(this)));
}
void Form::init(const Array& sections) {
  super::init();
  setSections(as<NSMutableArray>(sectionsAmong(sections)));
  forEachSection(this->sections(), [&](auto& section) { section->setParentController(this); });
  forEachCollectionSection(this->sections(), [](auto& section) {
    if (section->hidden()) section->fetchFirstPage();
  });
}

// ---- adding and removing sections

void Form::attachSection(const Section& section) {
  section->setParentController(this);
  section->start();
  auto found = as<QWFormBindedCollectionSection>(section);
  if (found && isViewDisplayed()) found->fetchFirstPageLater();
}
void Form::detachSection(const Section& section) {
  section->stop();
  section->setParentController(nullptr);
}

Array Form::addSections(const Array& objects) {
  auto added = sectionsAmong(objects);
  sections()->addObjectsFromArray(added);
  forEachSection(added, [&](auto& section) { attachSection(section); });
  showChanges();
  return added;
}
Section Form::insertSectionAtIndex(const Section& section, uint64_t index) {
  sections()->insertObjectAtIndex(section, index);
  attachSection(section);
  showChanges();
  return section;
}
Section Form::removeSectionAtIndex(uint64_t index) {
  auto section = as<QWFormSectionBase>(sections()[index]);
  sections()->removeObjectAtIndex(index);
  detachSection(section);
  showChanges();
  return section;
}
void Form::setSectionsHidden(const Array& changedSections, bool hidden) {
  forEachSection(sectionsAmong(changedSections), [&](auto& section) {
    section->setHidden(hidden);
    if (indexOfSection(section) == int64_t(NSNotFound))
      QWDebugLog(this, "%@ was %s, but isn't in the form", section, hidden ? "hidden" : "shown");
  });
  showChanges();
}
void Form::clear() {
  setReloading(true);
  auto oldSections = sections();
  setSections(make<NSMutableArray>());
  forEachSection(oldSections, [&](auto& section) { detachSection(section); });
  showChanges();
  setReloading(false);
}

// ---- finding sections

Section Form::sectionAtIndex(uint64_t index) const {
  return index < sections()->count() ? as<QWFormSectionBase>(sections()[index]) : nullptr;
}
int64_t Form::indexOfSection(const Section& section) const {
  return int64_t(sections()->indexOfObjectIdenticalTo(section));
}
uint64_t Form::numberOfVisibleSections() const {
  uint64_t count = 0;
  for (auto& section : sections()) count += !as<QWFormSectionBase>(section)->hidden();
  return count;
}
Section Form::visibleSectionAtIndex(int64_t index) const {
  for (auto& each : sections())
    if (auto section = as<QWFormSectionBase>(each); !section->hidden() && index-- == 0) return section;
  return {};
}
int64_t Form::indexOfVisibleSection(const Section& searchedSection) const {
  int64_t index = 0;
  for (auto& each : sections()) {
    auto section = as<QWFormSectionBase>(each);
    if (section == searchedSection) return section->hidden() ? -1 : index;
    index += !section->hidden();
  }
  return -1;
}

uint64_t Form::numberOfSectionsInTable() const {
  return tableViewHasBeenReloaded() ? shownSnapshot_.size() : numberOfVisibleSections();
}
Section Form::sectionInTableAtIndex(int64_t index) const {
  if (!tableViewHasBeenReloaded()) return visibleSectionAtIndex(index);
  return index >= 0 && size_t(index) < shownSnapshot_.size() ? shownSnapshot_[size_t(index)].section : nullptr;
}
int64_t Form::maximumNumberOfObjectsToDisplayInSection(int64_t index) const {
  auto section = as<QWFormBindedCollectionSection>(sectionInTableAtIndex(index));
  return section ? section->maximumNumberOfObjectsToDisplay() : 0;
}

// ---- appearance and reloading

void Form::viewWillAppear(bool animated) {
  setReloading(true);
  forEachSection(sections(), [](auto& section) { section->start(); });
  forEachCollectionSection(sections(), [](auto& section) {
    if (section->isCollectionEmpty()) section->fetchFirstPage();
    section->updateHidden();
  });
  if (tableViewHasBeenReloaded() && currentFormSnapshot() != shownSnapshot_) setTableViewHasBeenReloaded(false);
  super::viewWillAppear(animated);
  setReloading(false);
}
void Form::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  forEachSection(sections(), [](auto& section) { section->stop(); });
}

void Form::reload() {
  if (state() == QWViewControllerStateDidAppear) {
    setReloading(true);
    forEachSection(sections(), [](auto& section) { section->start(); });
    forEachCollectionSection(sections(), [](auto& section) {
      section->setHidden(false);
      section->updateHidden();
      if (section->hidden() || section->isCollectionEmpty()) section->fetchFirstPage();
    });
    setReloading(false);
  }
  super::reload();
}

// ---- updating the table

FormSnapshot Form::currentFormSnapshot() const {
  FormSnapshot snapshot;
  for (auto& each : sections()) {
    auto section = as<QWFormSectionBase>(each);
    if (section->hidden()) continue;
    auto& rows = snapshot.emplace_back(SectionSnapshot{section, {}}).rows;
    auto count = section->collapsed() ? 0 : int64_t(section->numberOfObjects());
    for (int64_t r = 0; r < count; ++r) {
      auto fixedController = section->fixedControllerAtIndex(r);
      rows.push_back({fixedController, fixedController ? nullptr : section->objectAtIndex(r)});
    }
  }
  return snapshot;
}

// Returns a row controller for each row of the snapshot. Rows that aren't new keep their controllers. This doesn't read
// the sections themselves, because creating a row may change them.
Form::Sections Form::rowControllersFor(const FormSnapshot& snapshot, const FormChange& change) {
  Sections rows(snapshot.size());
  for (size_t s = 0; s < snapshot.size(); ++s)
    for (size_t r = 0; r < snapshot[s].rows.size(); ++r) {
      if (auto previous = change.previousPositions[s][r]) {
        rows[s].push_back(sectionsToControllers()[size_t(previous.section)][size_t(previous.item)]);
        continue;
      }
      auto& [fixedController, object] = snapshot[s].rows[r];
      auto path = pathAt(int64_t(r), int64_t(s));
      rows[s].push_back(fixedController
                            ? prepareController(fixedController, NSNull::null(), path)  // keeps its value
                            : prepareController(snapshot[s].section->newControllerForObjectAtIndex(object, int64_t(r)),
                                                object, path));
    }
  return rows;
}

void Form::createsItemViewControllers() {
  auto snapshot = currentFormSnapshot();
  auto rows = rowControllersFor(snapshot, FormChange({}, snapshot));
  setSectionsToControllers({});  // releases the cells of all rows, also of those that stay
  setSectionsToControllers(std::move(rows));
  shownSnapshot_ = std::move(snapshot);
}

void Form::showChanges() {
  if (deferWhileBusy()) return;
  if (!isViewDisplayed()) return setTableViewHasBeenReloaded(false);
  if (!tableViewHasBeenReloaded()) return super::reload();
  runDeferringChanges([&] {
    auto snapshot = currentFormSnapshot();
    FormChange change(shownSnapshot_, snapshot);
    updateTable(change, snapshot, rowControllersFor(snapshot, change));
  });
  scheduleVisibilityUpdate();
}
void Form::showChangesWithRowAnimation(UITableViewRowAnimation animation) {
  auto inserts = rowInsertAnimation(), removes = rowRemoveAnimation();
  setRowInsertAnimation(animation);
  setRowRemoveAnimation(animation);
  showChanges();
  setRowInsertAnimation(inserts);
  setRowRemoveAnimation(removes);
}

static std::pair<Array, Array> objectsAndPaths(const FormSnapshot& snapshot, const std::vector<ItemIndex>& positions) {
  auto objects = make<NSMutableArray>(), paths = make<NSMutableArray>();
  for (auto position : positions) {
    auto& [fixedController, object] = snapshot[size_t(position.section)].rows[size_t(position.item)];
    auto value = fixedController ? fixedController->value() : object;
    objects->addObject(value ? value : NSNull::null());
    paths->addObject(position.path());
  }
  return {objects, paths};
}
void Form::updateTable(const FormChange& change, FormSnapshot snapshot, Sections rows) {
  bool hadSelection = bool(selectedIndexPath());
  didBeginUpdates();
  for (auto section : change.removedSections) didRemoveSectionAtIndex(section);
  if (auto [objects, paths] = objectsAndPaths(shownSnapshot_, change.removedRows); paths->count())
    didRemoveObjectsAtIndexPaths(objects, paths);

  setSectionsToControllers(std::move(rows));
  shownSnapshot_ = std::move(snapshot);
  updateItemViewControllersVisibleViewsIndexPath();
  // Clears the selection, otherwise it would return when its row is added again.
  if (hadSelection && !selectedIndexPath()) setSelectedIndexPath(nullptr);

  for (auto section : change.insertedSections) didInsertSectionAtIndex(section);
  if (auto [objects, paths] = objectsAndPaths(shownSnapshot_, change.insertedRows); paths->count())
    didInsertObjectsAtIndexPaths(objects, paths);
  for (auto& [from, to] : change.movedRows) didMoveObjectFromIndexPathToIndexPath(from.path(), to.path());
  didEndUpdates();
}

// ---- validation and edited properties

bool Form::validationEnabled() const { return validationEnabled_; }
void Form::setValidationEnabled(bool enabled) {
  change("validationEnabled", [&] { validationEnabled_ = enabled; });
  showChanges();
}
Ref<NSMutableSet> Form::allEditingProperties() {
  if (!tableViewHasBeenReloaded() && !isBusy()) createsItemViewControllers();
  auto properties = make<NSMutableSet>();
  forEachController([&](auto& row, int64_t, int64_t) {
    if (is<QWPropertyTableViewCellController>(row) && row->value()) properties->addObject(row->value());
  });
  return properties;
}
