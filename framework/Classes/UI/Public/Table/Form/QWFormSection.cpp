#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"

#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellController.h"

IMPLEMENT(QWFormSection)

using Row = QWCollectionCellController;

// ---- creating sections

void QWFormSection::init() {
  super::init();
  setCellControllers(make<NSMutableArray>());
}
void QWFormSection::init(const Array& rows) {
  QWFormSection::init();
  if (rows) cellControllers()->addObjectsFromArray(rows);
}

Ref<QWFormSection> QWFormSection::sectionWithHeaderTitle(const String& title) {
  return sectionWithCellControllersHeaderTitle(nullptr, title);
}
Ref<QWFormSection> QWFormSection::sectionWithHeaderView(const Ref<UIView>& view) {
  return sectionWithCellControllersHeaderView(nullptr, view);
}
Ref<QWFormSection> QWFormSection::sectionWithFooterTitle(const String& title) {
  return sectionWithCellControllersFooterTitle(nullptr, title);
}
Ref<QWFormSection> QWFormSection::sectionWithFooterView(const Ref<UIView>& view) {
  return sectionWithCellControllersFooterView(nullptr, view);
}
Ref<QWFormSection> QWFormSection::sectionWithCellControllers(const Array& rows) { return make<QWFormSection>(rows); }

template <class Setter, class Value>
static Ref<QWFormSection> section(const Array& rows, Setter set, const Value& value) {
  auto newSection = make<QWFormSection>(rows);
  ((*newSection).*set)(value);
  return newSection;
}
Ref<QWFormSection> QWFormSection::sectionWithCellControllersHeaderTitle(const Array& rows, const String& title) {
  return ::section(rows, &QWFormSection::setHeaderTitle, title);
}
Ref<QWFormSection> QWFormSection::sectionWithCellControllersHeaderView(const Array& rows, const Ref<UIView>& view) {
  return ::section(rows, &QWFormSection::setHeaderView, view);
}
Ref<QWFormSection> QWFormSection::sectionWithCellControllersFooterTitle(const Array& rows, const String& title) {
  return ::section(rows, &QWFormSection::setFooterTitle, title);
}
Ref<QWFormSection> QWFormSection::sectionWithCellControllersFooterView(const Array& rows, const Ref<UIView>& view) {
  return ::section(rows, &QWFormSection::setFooterView, view);
}

// ---- rows

static Object valueOf(const Object& row) {
  auto value = as<Row>(row)->value();
  return value ? value : NSNull::null();
}
static Array valuesOf(const Array& rows) {
  auto values = make<NSMutableArray>();
  for (auto& row : rows) values->addObject(valueOf(row));
  return values;
}

Ref<Row> QWFormSection::fixedControllerAtIndex(int64_t index) const {
  return index >= 0 && uint64_t(index) < count() ? as<Row>(cellControllers()[size_t(index)]) : nullptr;
}
Object QWFormSection::objectAtIndex(int64_t index) const {
  auto row = fixedControllerAtIndex(index);
  return row ? row->value() : nullptr;
}
Ref<Row> QWFormSection::cellControllerWithValue(const Object& value) const {
  for (auto& each : cellControllers()) {
    auto row = as<Row>(each);
    auto rowValue = row->value();
    if (rowValue && value ? rowValue->isEqual(value) : !rowValue && !value) return row;
  }
  return {};
}

void QWFormSection::addCellController(const Ref<Row>& row) { insertCellControllerAtIndex(row, count()); }
void QWFormSection::addCellControllers(const Array& rows) {
  if (rows) insertCellControllersAtIndexes(rows, make<NSIndexSet>(NSRange{count(), rows->count()}));
}
void QWFormSection::insertCellControllerAtIndex(const Ref<Row>& row, uint64_t index) {
  insertCellControllersAtIndexes(arrayOf(row), make<NSIndexSet>(index));
}
void QWFormSection::insertCellControllersAtIndexes(const Array& rows, const IndexSet& indexes) {
  cellControllers()->insertObjectsAtIndexes(rows, indexes);
  reportChange(Change::Insertion, valuesOf(rows), indexes);
}

void QWFormSection::removeCellController(const Ref<Row>& row) {
  auto index = cellControllers()->indexOfObjectIdenticalTo(row);
  if (index == NSNotFound) return assertionFailure(format("cannot find %@", row)->utf8());
  removeCellControllerAtIndex(index);
}
void QWFormSection::removeCellControllers(const Array& rows) {
  if (!rows) return;
  auto indexes = make<NSMutableIndexSet>();
  for (auto& row : rows) indexes->addIndex(cellControllers()->indexOfObjectIdenticalTo(row));
  removeCellControllersAtIndexes(indexes);
}
void QWFormSection::removeCellControllerAtIndex(uint64_t index) {
  removeCellControllersAtIndexes(make<NSIndexSet>(index));
}
void QWFormSection::removeCellControllersAtIndexes(const IndexSet& indexes) {
  auto values = valuesOf(cellControllers()->objectsAtIndexes(indexes));
  cellControllers()->removeObjectsAtIndexes(indexes);
  reportChange(Change::Removal, values, indexes);
}
void QWFormSection::removeAllCellControllers() {
  removeCellControllersAtIndexes(make<NSIndexSet>(NSRange{0, count()}));
}

void QWFormSection::removeObjectAtIndex(int64_t) { assertionFailure("NOT IMPLEMENTED"); }
