// A screen with sections of rows, such as a settings screen.
//
//   auto film = QWFormSection::sectionWithCellControllersHeaderTitle(arrayOf(title, year), "Film");
//   navigation->pushViewControllerAnimated(make<QWFormTableViewController>(arrayOf(film, actors)), true);
//
// A subclass that creates its own sections calls `addSections` in `postInit`.
//
// Sections may change at any time, even while the user types in a row. After each change, the form compares the rows in
// its table with the current rows of its sections and only updates the differences, so the focus and the selection
// stay.
#pragma once
#include "framework/Classes/UI/Public/Table/Form/FormChange.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"

class QWFormTableViewController : public QWTableCollectionViewController {
  OBJECT(QWFormTableViewController, QWTableCollectionViewController)
  using Section = Ref<QWFormSectionBase>;
  void init(const Array& sections);
  void postInit() override;

  // ---- sections

  // All sections, also hidden ones. Replacing the array doesn't update the table.
  PROPERTY(Ref<NSMutableArray>, sections, setSections)
  Array addSections(const Array& sections);
  Section insertSectionAtIndex(const Section& section, uint64_t index);
  Section removeSectionAtIndex(uint64_t index);
  void setSectionsHidden(const Array& sections, bool hidden);
  void clear();

  Section sectionAtIndex(uint64_t index) const;
  int64_t indexOfSection(const Section& section) const;
  uint64_t numberOfVisibleSections() const;
  Section visibleSectionAtIndex(int64_t index) const;
  int64_t indexOfVisibleSection(const Section& section) const;  // -1 if the section is hidden

  // ---- options. The first two take effect with the next change.

  PROPERTY(bool, autoHideSections, setAutoHideSections)  // hides sections of collections while they are empty
  PROPERTY(bool, autoHideSectionHeaders, setAutoHideSectionHeaders)  // and footers, if there is only one section
  ACCESSORS(bool, validationEnabled, setValidationEnabled)           // rows mark invalid values
  PROPERTY(bool, reloading, setReloading)
  Ref<NSMutableSet> allEditingProperties();  // of the rows in the form

  // ---- updating the table

  void showChanges();
  void showChangesWithRowAnimation(UITableViewRowAnimation animation);
  void reload() override;  // also recreates rows of objects, and shows hidden sections of collections again

  // The sections that the table currently shows. Until the next update, they may differ from `sections`.
  uint64_t numberOfSectionsInTable() const;
  Section sectionInTableAtIndex(int64_t index) const;

  int64_t maximumNumberOfObjectsToDisplayInSection(int64_t section) const override;

  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  bool tableViewCanMoveRowAtIndexPath(TableView, const IndexPath&) override { return false; }

  // Sections report their changes through these functions, and the form then compares its rows. Inserted and removed
  // rows are ignored here, because the comparison follows at the end of their update.
  bool objectControllerReloadData(From) override { return showChanges(), true; }
  void objectControllerDidBeginUpdating(From) override {}
  void objectControllerDidEndUpdating(From) override { showChanges(); }
  void objectControllerInsertObjectsAtIndexPaths(From, const Array&, const Array&) override {}
  void objectControllerRemoveObjectsAtIndexPaths(From, const Array&, const Array&) override {}
  void objectControllerInsertSectionAtIndex(From, int64_t) override { showChanges(); }
  void objectControllerRemoveSectionAtIndex(From, int64_t) override { showChanges(); }

 protected:
  void createsItemViewControllers() override;
  void reloadForDeferredChanges() override { showChanges(); }

 private:
  void attachSection(const Section& section);
  void detachSection(const Section& section);
  FormSnapshot currentFormSnapshot() const;
  Sections rowControllersFor(const FormSnapshot& snapshot, const FormChange& change);
  void updateTable(const FormChange& change, FormSnapshot snapshot, Sections controllers);

  FormSnapshot shownSnapshot_;  // the rows that the table shows
  bool validationEnabled_ = false;
};
