// A section with a row for each object of a collection, and optional fixed rows above and below them.
//
//   auto section = QWFormBindedCollectionSection::sectionWithCollectionFactoryHeaderTitle(films, factory, "Films");
//
// If the form has `autoHideSections`, the section is hidden while it has no rows.
#pragma once
#include "framework/Classes/Bindings/Public/QWCollectionController.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellControllerFactory.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSectionBase.h"

class QWFormBindedCollectionSection : public QWFormSectionBase, public QWObjectControllerDelegate {
  OBJECT(QWFormBindedCollectionSection, QWFormSectionBase)
  using New = Ref<QWFormBindedCollectionSection>;
  using Collection = const Ref<QWCollection>&;
  using Factory = const Ref<QWCollectionCellControllerFactory>&;
  static New sectionWithCollectionFactory(Collection collection, Factory factory);
  static New sectionWithCollectionFactoryHeaderTitle(Collection collection, Factory factory, const String& title);
  static New sectionWithCollectionFactoryAppendSpinnerAsFooterCell(Collection collection, Factory factory,
                                                                   bool hasSpinner);
  static New sectionWithCollectionFactoryHeaderTitleAppendSpinnerAsFooterCell(Collection collection, Factory factory,
                                                                              const String& title, bool hasSpinner);
  void init() override;
  void init(Collection collection, Factory factory);

  PROPERTY(Ref<QWCollectionController>, objectController, setObjectController)
  PROPERTY(Ref<QWCollectionCellControllerFactory>, controllerFactory, setControllerFactory)
  int64_t maximumNumberOfObjectsToDisplay() const;  // of the collection; 0: all of them
  void setMaximumNumberOfObjectsToDisplay(int64_t number);

  // The fixed rows. Replacing one of these arrays doesn't update the form.
  PROPERTY(Ref<NSMutableArray>, headerCellControllers, setHeaderCellControllers)
  PROPERTY(Ref<NSMutableArray>, footerCellControllers, setFooterCellControllers)
  void addHeaderCellController(const Ref<Row>& row);
  void addFooterCellController(const Ref<Row>& row);
  void removeHeaderCellController(const Ref<Row>& row);
  void removeFooterCellController(const Ref<Row>& row);

  // ---- called by the form

  void updateHidden();  // applies the form's `autoHideSections`, but doesn't update the table
  bool isCollectionEmpty() const;
  void fetchFirstPage();
  void fetchFirstPageLater();  // on the next pass of the run loop, if the form is still displayed

  uint64_t numberOfObjects() const override;
  Object objectAtIndex(int64_t index) const override;
  Ref<Row> controllerForObjectAtIndex(const Object& object, int64_t index) override;
  Ref<Row> fixedControllerAtIndex(int64_t index) const override;
  Ref<Row> newControllerForObjectAtIndex(const Object& object, int64_t index) override;
  void removeObjectAtIndex(int64_t index) override;
  void lock() override;
  void unlock() override;
  void fetchRange(NSRange range) override;
  void start() override;
  void stop() override;

  // ---- changes of the collection and of the fixed rows

  using From = const Ref<QWObjectController>&;
  bool objectControllerReloadData(From) override;
  void objectControllerDidBeginUpdating(From) override;
  void objectControllerDidEndUpdating(From) override;
  void objectControllerInsertObjectsAtIndexPaths(From, const Array& objects, const Array& paths) override;
  void objectControllerRemoveObjectsAtIndexPaths(From, const Array& objects, const Array& paths) override;
  // True while the whole section appears or disappears. Changes of its rows are then not reported.
  PROPERTY(bool, sectionUpdate, setSectionUpdate)

 private:
  int64_t headerRowCount() const { return int64_t(headerCellControllers()->count()); }
  int64_t collectionRowCount() const;
  void reportCollectionChange(Change change, const Array& objects, const Array& paths);
  void reportFixedRowChange(Change change, const Ref<Row>& row, int64_t index);
};
