// How a form's sections look to its table: hidden ones have no place, collapsed ones no rows.
#pragma once
#include "framework/Classes/Bindings/Public/QWObjectController.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellControllerFactory.h"

class QWFormSectionBase;
class QWFormTableViewController;

class QWFormObjectController : public NSObject, public QWObjectController {
  OBJECT(QWFormObjectController, NSObject)
  void init(const Ref<QWFormTableViewController>& form);
  PROPERTY(Weak<QWFormTableViewController>, parentController, setParentController)
  PROPERTY(Weak<QWObjectControllerDelegate>, delegate, setDelegate)

  uint64_t numberOfSections() const override;
  uint64_t numberOfObjectsForSection(int64_t section) const override;
  Object objectAtIndexPath(const IndexPath& path) const override;
  Object headerTitleForSection(int64_t section) const override;
  Object headerViewForSection(int64_t section) const override;
  Object footerTitleForSection(int64_t section) const override;
  Object footerViewForSection(int64_t section) const override;

  void removeObjectAtIndexPath(const IndexPath& path) override;
  void fetchRangeForSection(NSRange range, int64_t section) override;
  void lock() override;
  void unlock() override;

 private:
  Ref<QWFormSectionBase> sectionAt(int64_t section) const;
  Ref<QWFormSectionBase> sectionWithHeaderAndFooter(int64_t section) const;  // nothing where none are to show
  std::vector<Ref<QWFormSectionBase>> lockedSections_;                       // wherever they are by now
};

// Asks the section for each of its rows.
class QWFormObjectControllerFactory : public QWCollectionCellControllerFactory {
  OBJECT(QWFormObjectControllerFactory, QWCollectionCellControllerFactory)
  Ref<QWCollectionCellController> controllerForObjectAtIndexPath(const Object& object, const IndexPath& path) override;
};
