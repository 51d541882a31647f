// A section with a fixed list of rows:
//
//   auto account = QWFormSection::sectionWithCellControllersHeaderTitle(arrayOf(name, password), "Account");
//   ...
//   account->addCellController(newsletter);
//
// A displayed form animates each change.
#pragma once
#include "framework/Classes/UI/Public/Table/Form/QWFormSectionBase.h"

class QWFormSection : public QWFormSectionBase {
  OBJECT(QWFormSection, QWFormSectionBase)
  using New = Ref<QWFormSection>;
  static New section() { return sectionWithHeaderTitle(""); }
  static New sectionWithHeaderTitle(const String& title);
  static New sectionWithHeaderView(const Ref<UIView>& view);
  static New sectionWithFooterTitle(const String& title);
  static New sectionWithFooterView(const Ref<UIView>& view);
  static New sectionWithCellControllers(const Array& rows);
  static New sectionWithCellControllersHeaderTitle(const Array& rows, const String& title);
  static New sectionWithCellControllersHeaderView(const Array& rows, const Ref<UIView>& view);
  static New sectionWithCellControllersFooterTitle(const Array& rows, const String& title);
  static New sectionWithCellControllersFooterView(const Array& rows, const Ref<UIView>& view);
  void init() override;
  void init(const Array& rows);

  PROPERTY(Ref<NSMutableArray>, cellControllers, setCellControllers)  // replacing the array doesn't update the form
  uint64_t count() const { return cellControllers()->count(); }
  Ref<Row> cellControllerWithValue(const Object& value) const;  // the first match; null finds a row without a value

  void addCellController(const Ref<Row>& row);
  void addCellControllers(const Array& rows);
  void insertCellControllerAtIndex(const Ref<Row>& row, uint64_t index);
  void insertCellControllersAtIndexes(const Array& rows, const IndexSet& indexes);  // `indexes` after the insertion
  void removeCellController(const Ref<Row>& row);
  void removeCellControllers(const Array& rows);
  void removeCellControllerAtIndex(uint64_t index);
  void removeCellControllersAtIndexes(const IndexSet& indexes);
  void removeAllCellControllers();

  uint64_t numberOfObjects() const override { return count(); }
  Object objectAtIndex(int64_t index) const override;
  Ref<Row> controllerForObjectAtIndex(const Object&, int64_t index) override { return fixedControllerAtIndex(index); }
  Ref<Row> fixedControllerAtIndex(int64_t index) const override;
  void removeObjectAtIndex(int64_t index) override;
};
