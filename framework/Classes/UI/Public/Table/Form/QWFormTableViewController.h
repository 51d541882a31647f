// A screen of rows in groups, as settings have them. Each section holds its own rows; the form shows what they hold.
//
//   auto film = QWFormSection::sectionWithCellControllersHeaderTitle(arrayOf(title, year), "Film");
//   navigation->pushViewControllerAnimated(make<QWFormTableViewController>(arrayOf(film, actors)), true);
//
// Sections may change at any time, also while somebody types in a row. However they tell of it, the form compares what
// its table shows with what they hold now, and lets the table follow the difference: typing and selection stay.
#pragma once
#include "framework/Classes/UI/Public/Table/Form/FormChange.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"

class QWFormTableViewController : public QWTableCollectionViewController {
  OBJECT(QWFormTableViewController, QWTableCollectionViewController)
  using Section = Ref<QWFormSectionBase>;
  void init(const Array& sections);
  void postInit() override;

  // ---- its sections

  PROPERTY(Ref<NSMutableArray>, sections, setSections)  // also those that are hidden. Setting them does nothing else
  Array addSections(const Array& sections);
  Section insertSectionAtIndex(const Section& section, uint64_t index);
  Section removeSectionAtIndex(uint64_t index);
  void setSectionsHidden(const Array& sections, bool hidden);
  void clear();

  Section sectionAtIndex(uint64_t index) const;
  int64_t indexOfSection(const Section& section) const;
  uint64_t numberOfVisibleSections() const;
  Section visibleSectionAtIndex(int64_t index) const;
  int64_t indexOfVisibleSection(const Section& section) const;  // -1 for a hidden one

  // ---- how it shows them. The first two take effect with the next change.

  PROPERTY(bool, autoHideSections, setAutoHideSections)              // that follow a collection, while they have no row
  PROPERTY(bool, autoHideSectionHeaders, setAutoHideSectionHeaders)  // and footers, where there is one section
  ACCESSORS(bool, validationEnabled, setValidationEnabled)           // rows mark values that don't hold
  PROPERTY(bool, reloading, setReloading)
  Ref<NSMutableSet> allEditingProperties();  // of the rows that it shows

  // ---- following the sections

  void showChanges();
  void showChangesWithRowAnimation(UITableViewRowAnimation animation);
  void reload() override;  // also makes rows anew, and shows hidden sections of collections again

  // Places in the table: while it shows something, as the last comparison left them.
  uint64_t numberOfSectionsInTable() const;
  Section sectionInTableAtIndex(int64_t index) const;

  int64_t maximumNumberOfObjectsToDisplayInSection(int64_t section) const override;

  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  bool tableViewCanMoveRowAtIndexPath(TableView, const IndexPath&) override { return false; }

  // The notices of sections are a sign that something has changed. Rows come in a batch, at whose end it counts.
  bool objectControllerReloadData(From) override { return showChanges(), true; }
  void objectControllerDidBeginUpdating(From) override {}
  void objectControllerDidEndUpdating(From) override { showChanges(); }
  void objectControllerInsertObjectsAtIndexPaths(From, const Array&, const Array&) override {}
  void objectControllerRemoveObjectsAtIndexPaths(From, const Array&, const Array&) override {}
  void objectControllerInsertSectionAtIndex(From, int64_t) override { showChanges(); }
  void objectControllerRemoveSectionAtIndex(From, int64_t) override { showChanges(); }

 protected:
  void createsItemViewControllers() override;
  void showWhatCameMeanwhile() override { showChanges(); }

 private:
  void attachSection(const Section& section);
  void detachSection(const Section& section);
  FormSnapshot currentSnapshot() const;
  Sections controllersFor(const FormSnapshot& held, const FormChange& change);
  void updateTable(const FormChange& change, FormSnapshot held, Sections rows);

  FormSnapshot shown_;  // what the rows stand for
  bool validationEnabled_ = false;
};
