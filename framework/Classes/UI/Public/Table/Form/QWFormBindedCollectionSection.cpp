/*
 * Presents the objects of a collection as table rows between fixed header and footer rows. Row
 * indexes count all three groups, while the object controller counts only its own objects, so
 * indexes are shifted by the number of header rows on the way in and out. Changes arrive as
 * delegate calls between a begin and an end, and go on to the form. The begin call decides whether
 * the whole section appears or disappears, in which case single rows aren't reported. Changes of
 * fixed rows take the same path.
 */
#include "framework/Classes/UI/Public/Table/Form/QWFormBindedCollectionSection.h"

#include <algorithm>

#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"

IMPLEMENT(QWFormBindedCollectionSection)

using Section = QWFormBindedCollectionSection;
using Row = QWCollectionCellController;

// ---- creating sections

void Section::init() {
  super::init();
  // Both arrays must exist before rows are counted, because the counting methods use them without
  // a null check.
  setHeaderCellControllers(make<NSMutableArray>());
  setFooterCellControllers(make<NSMutableArray>());
}
void Section::init(Collection collection, Factory factory) {
  Section::init();
  setObjectController(make<QWCollectionController>(collection));
  setControllerFactory(factory);
  if (factory) factory->setObjectController(objectController());
}
Ref<Section> Section::sectionWithCollectionFactory(Collection collection, Factory factory) {
  return make<Section>(collection, factory);
}
Ref<Section> Section::sectionWithCollectionFactoryHeaderTitle(Collection collection, Factory factory,
                                                              const String& title) {
  return sectionWithCollectionFactoryHeaderTitleAppendSpinnerAsFooterCell(collection, factory, title, false);
}
Ref<Section> Section::sectionWithCollectionFactoryAppendSpinnerAsFooterCell(Collection collection, Factory factory,
                                                                            bool hasSpinner) {
  auto section = make<Section>(collection, factory);
  section->objectController()->setAppendSpinnerAsFooterCell(hasSpinner);
  return section;
}
Ref<Section> Section::sectionWithCollectionFactoryHeaderTitleAppendSpinnerAsFooterCell(Collection collection,
                                                                                       Factory factory,
                                                                                       const String& title,
                                                                                       bool hasSpinner) {
  auto section = sectionWithCollectionFactoryAppendSpinnerAsFooterCell(collection, factory, hasSpinner);
  section->setHeaderTitle(title);
  return section;
}

// ---- rows: fixed header rows, then one row for each object, then fixed footer rows

static IndexPath indexPathAt(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }

int64_t Section::maximumNumberOfObjectsToDisplay() const {
  return objectController()->maximumNumberOfObjectsToDisplay();
}
void Section::setMaximumNumberOfObjectsToDisplay(int64_t number) {
  objectController()->setMaximumNumberOfObjectsToDisplay(number);
}
int64_t Section::collectionRowCount() const {
  return objectController() ? int64_t(objectController()->numberOfObjectsForSection(0)) : 0;
}
uint64_t Section::numberOfObjects() const {
  return uint64_t(headerRowCount() + collectionRowCount()) + footerCellControllers()->count();
}
// Returns null for a row of the collection and for an index out of range. With 2 header rows, 5
// objects and 1 footer row, index 1 is a header, index 7 becomes 7 - 7 = 0, the first footer, and
// index 4 becomes -3, which is no fixed row.
Ref<Row> Section::fixedControllerAtIndex(int64_t index) const {
  if (index < 0) return {};
  if (index < headerRowCount()) return as<Row>(headerCellControllers()[size_t(index)]);
  index -= headerRowCount() + collectionRowCount();
  return index >= 0 && size_t(index) < footerCellControllers()->count()
             ? as<Row>(footerCellControllers()[size_t(index)])
             : nullptr;
}
Object Section::objectAtIndex(int64_t index) const {
  if (auto fixedController = fixedControllerAtIndex(index)) return fixedController->value();
  // With 2 header rows, row 4 shows object 2. An index behind the footer rows fails the range
  // check and gives null.
  index -= headerRowCount();
  return index >= 0 && index < collectionRowCount() ? objectController()->objectAtIndexPath(indexPathAt(index))
                                                    : nullptr;
}
// A fixed row keeps its one controller, and `object` is ignored for it. A row of the collection
// gets its controller from the factory, or null if there is no factory.
Ref<Row> Section::controllerForObjectAtIndex(const Object& object, int64_t index) {
  if (auto fixedController = fixedControllerAtIndex(index)) return fixedController;
  bool isOfCollection = index >= headerRowCount() && index < headerRowCount() + collectionRowCount();
  return isOfCollection ? newControllerForObjectAtIndex(object, index) : nullptr;
}
Ref<Row> Section::newControllerForObjectAtIndex(const Object& object, int64_t index) {
  auto factory = controllerFactory();
  return factory ? factory->controllerForObjectAtIndexPath(object,
                                                           indexPathAt(std::max<int64_t>(0, index - headerRowCount())))
                 : nullptr;
}
void Section::removeObjectAtIndex(int64_t index) {
  if (fixedControllerAtIndex(index)) return assertionFailure("NOT IMPLEMENTED");
  index -= headerRowCount();
  if (index >= 0 && index < collectionRowCount()) objectController()->removeObjectAtIndexPath(indexPathAt(index));
}

// ---- called by the form

void Section::start() {
  // The initialisers don't set the delegate, so the section relies on this call to hear of changes
  // in the collection.
  if (objectController()) objectController()->setDelegate(this);
}
void Section::stop() {
  if (objectController()) objectController()->cancelStartedFetch();
}
void Section::lock() {
  if (objectController()) objectController()->lock();
}
void Section::unlock() {
  if (objectController()) objectController()->unlock();
}

void Section::updateHidden() {
  auto form = parentController();
  // Without `autoHideSections`, the section keeps the visibility it was given.
  if (form && form->autoHideSections()) setHidden(!numberOfObjects());
}

void Section::fetchRange(NSRange range) {
  if (!objectController()) return;
  auto fixedRows = uint64_t(headerRowCount()) + objectController()->appendSpinnerAsFooterCell();
  // Cuts the fixed rows off the front. With 2 header rows and no spinner, rows 0 to 9 become
  // objects 0 to 7. A range that lies within the header rows gets length 0, because `end` is never
  // less than `begin` and the unsigned subtractions can't wrap around.
  auto begin = std::max(range.location, fixedRows), end = std::max(range.end(), begin);
  objectController()->fetchRangeForSection({begin - fixedRows, end - begin}, 0);
}
bool Section::isCollectionEmpty() const {
  auto objects = objectController() ? objectController()->collection() : nullptr;
  // A missing collection doesn't count as empty, so it doesn't cause a fetch.
  return objects && !objects->count();
}
void Section::fetchFirstPage() {
  auto form = parentController();
  // An empty collection is fetched even if the form doesn't fetch collections automatically.
  if (!form || !objectController() || !(form->autoFetchCollections() || isCollectionEmpty())) return;
  objectController()->fetchRangeForSection({0, uint64_t(form->minimumNumberOfSupplementaryObjectsInSections())}, 0);
}
void Section::fetchFirstPageLater() {
  // The block holds a reference that keeps the section alive until it runs. The form is looked up
  // only then, because the section may have left it or the view may have disappeared in the
  // meantime.
  DispatchQueue::mainQueue()->async([section = Ref<Section>(this)] {
    auto form = section->parentController();
    if (form && form->isViewDisplayed()) section->fetchFirstPage();
  });
}

// ---- changes of the collection. The form is only notified that there are changes, and finds them itself.

bool Section::objectControllerReloadData(From from) {
  updateHidden();
  if (isCollectionEmpty()) fetchFirstPageLater();
  auto form = parentController();
  return !form || form->objectControllerReloadData(from);
}
void Section::objectControllerDidBeginUpdating(From from) {
  bool wasHidden = hidden();
  updateHidden();
  // If the first header row is added to an empty, hidden section of a form with
  // `autoHideSections`, the count is already 1 here: `hidden` turns from true to false, and the
  // new row isn't reported on its own.
  setSectionUpdate(hidden() != wasHidden);
  if (auto form = parentController()) form->objectControllerDidBeginUpdating(from);
}
void Section::objectControllerDidEndUpdating(From from) {
  setSectionUpdate(false);
  if (isCollectionEmpty()) fetchFirstPageLater();
  if (auto form = parentController()) form->objectControllerDidEndUpdating(from);
}
void Section::objectControllerInsertObjectsAtIndexPaths(From, const Array& objects, const Array& paths) {
  reportCollectionChange(Change::Insertion, objects, paths);
}
void Section::objectControllerRemoveObjectsAtIndexPaths(From, const Array& objects, const Array& paths) {
  reportCollectionChange(Change::Removal, objects, paths);
}
void Section::reportCollectionChange(Change change, const Array& objects, const Array& paths) {
  if (sectionUpdate()) return;
  auto rows = make<NSMutableIndexSet>();
  // With 2 header rows, object 3 is reported as row 5.
  for (auto& path : paths) rows->addIndex(uint64_t(headerRowCount() + as<NSIndexPath>(path)->row()));
  reportChangeInBatch(change, objects, rows);
}

// ---- fixed rows

void Section::addHeaderCellController(const Ref<Row>& row) {
  headerCellControllers()->addObject(row);
  // The row is in the array already, so the count minus one is its index: a third header row is
  // reported at 2.
  reportFixedRowChange(Change::Insertion, row, headerRowCount() - 1);
}
void Section::addFooterCellController(const Ref<Row>& row) {
  footerCellControllers()->addObject(row);
  reportFixedRowChange(Change::Insertion, row, int64_t(numberOfObjects()) - 1);
}
void Section::removeHeaderCellController(const Ref<Row>& row) {
  auto index = headerCellControllers()->indexOfObjectIdenticalTo(row);
  headerCellControllers()->removeObjectAtIndex(index);
  reportFixedRowChange(Change::Removal, row, int64_t(index));
}
void Section::removeFooterCellController(const Ref<Row>& row) {
  auto index = footerCellControllers()->indexOfObjectIdenticalTo(row);
  if (index == NSNotFound) return assertionFailure(format("cannot find %@", row)->utf8());
  footerCellControllers()->removeObjectAtIndex(index);
  // The footer row is gone from its array, but the rows above it are still counted: with 2 header
  // rows and 5 objects, the first footer row was at 7.
  reportFixedRowChange(Change::Removal, row, headerRowCount() + collectionRowCount() + int64_t(index));
}
// The array of fixed rows must be changed before this call, because the begin call counts the rows
// to decide on the visibility.
void Section::reportFixedRowChange(Change change, const Ref<Row>& row, int64_t index) {
  auto value = row->value();
  objectControllerDidBeginUpdating(objectController());
  if (!sectionUpdate())
    reportChangeInBatch(change, arrayOf(value ? value : NSNull::null()), make<NSIndexSet>(uint64_t(index)));
  objectControllerDidEndUpdating(objectController());
}
