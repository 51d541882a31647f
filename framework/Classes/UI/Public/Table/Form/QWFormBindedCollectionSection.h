// A section whose rows follow a collection, between fixed rows at its beginning and its end.
//
//   auto films = QWFormBindedCollectionSection::sectionWithCollectionFactoryHeaderTitle(favourites, factory, "Films");
//
// In a form that hides empty sections it comes with its first row and goes with its last one.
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
  int64_t maximumNumberOfObjectsToDisplay() const;  // of the collection; 0 for all
  void setMaximumNumberOfObjectsToDisplay(int64_t number);

  // The fixed rows. Setting the lists tells nobody.
  PROPERTY(Ref<NSMutableArray>, headerCellControllers, setHeaderCellControllers)
  PROPERTY(Ref<NSMutableArray>, footerCellControllers, setFooterCellControllers)
  void addHeaderCellController(const Ref<Row>& row);
  void addFooterCellController(const Ref<Row>& row);
  void removeHeaderCellController(const Ref<Row>& row);
  void removeFooterCellController(const Ref<Row>& row);

  // ---- what the form does with it

  void updateHidden();  // as the form wants it for empty sections. It tells nobody
  bool isCollectionEmpty() const;
  void fetchFirstPage();
  void fetchFirstPageLater();  // if the form is still there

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

  // ---- what the collection tells, and the fixed rows

  using From = const Ref<QWObjectController>&;
  bool objectControllerReloadData(From) override;
  void objectControllerDidBeginUpdating(From) override;
  void objectControllerDidEndUpdating(From) override;
  void objectControllerInsertObjectsAtIndexPaths(From, const Array& objects, const Array& paths) override;
  void objectControllerRemoveObjectsAtIndexPaths(From, const Array& objects, const Array& paths) override;
  PROPERTY(bool, sectionUpdate, setSectionUpdate)  // it comes or goes as a whole, and its rows with it

 private:
  int64_t headerCount() const { return int64_t(headerCellControllers()->count()); }
  int64_t collectionRowCount() const;
  void reportCollectionChange(Change change, const Array& objects, const Array& paths);
  void reportFixedRowChange(Change change, const Ref<Row>& row, int64_t index);
};
