// Provides the table of a form with the form's sections. Hidden sections are left out, and collapsed sections have no
// rows.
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
  Ref<QWFormSectionBase> sectionWithVisibleHeader(int64_t section) const;  // null if headers and footers are hidden
  std::vector<Ref<QWFormSectionBase>> lockedSections_;                     // unlocked even if they have left the form
};

// Gets the row controllers from the sections.
class QWFormObjectControllerFactory : public QWCollectionCellControllerFactory {
  OBJECT(QWFormObjectControllerFactory, QWCollectionCellControllerFactory)
  Ref<QWCollectionCellController> controllerForObjectAtIndexPath(const Object& object, const IndexPath& path) override;
};
