// A table whose rows are created by the screen itself, section by section.
//
//   void setup() override {
//     addSectionWithCellControllers(arrayOf(name, address), "Account", nullptr);
//   }
//
// The values of rows that have a key are collected in valuesForKeys. With orientation 1, the rows run from left to
// right.
#pragma once
#include "app/Classes/Framework/QWTableViewCellController+QVD.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"

class QVDManagedTableViewController;

class QVDTableSection : public NSObject {
  OBJECT(QVDTableSection, NSObject)
  void init() override;
  void init(const Array& cellControllers);
  PROPERTY(Ref<NSMutableArray>, cellControllers, setCellControllers)
  void insertCellControllerAtIndex(const Ref<QWTableViewCellController>& row, uint64_t index);
  void removeCellControllerAtIndex(uint64_t index);

  PROPERTY(String, headerTitle, setHeaderTitle)
  PROPERTY(String, footerTitle, setFooterTitle)
  PROPERTY(Ref<UIView>, headerView, setHeaderView)  // replaces the title
  PROPERTY(Ref<UIView>, footerView, setFooterView)

  PROPERTY(bool, canMoveRowsOut, setCanMoveRowsOut)  // to other sections. Both are true by default
  PROPERTY(bool, canMoveRowsIn, setCanMoveRowsIn)
};

class QVDManagedTableViewDelegate {
 public:
  using Table = const Ref<QVDManagedTableViewController>&;
  using Row = const Ref<QWTableViewCellController>&;
  virtual void tableViewControllerCellControllerDidDelete(Table, Row) {}  // called before the row is removed
  virtual void tableViewControllerCellControllerDidMoveFromIndexPathToIndexPath(Table, const IndexPath&,
                                                                                const IndexPath&) {}
  virtual void tableViewControllerCellControllerValueDidChange(Table, Row) {}

 protected:
  ~QVDManagedTableViewDelegate() = default;
};

class QVDManagedTableViewController : public QWTableViewController {
  OBJECT(QVDManagedTableViewController, QWTableViewController)
  void postInit() override;
  void dealloc() override;
  PROPERTY(Weak<QVDManagedTableViewDelegate>, managedTableViewDelegate, setManagedTableViewDelegate)

  virtual void setup() {}  // creates the sections, when the view has loaded

  // ---- sections. A section that is added to a visible table appears with the next reload.

  ACCESSORS(Ref<NSMutableArray>, sections, setSections)
  void addSection(const Ref<QVDTableSection>& section);
  Ref<QVDTableSection> addSectionWithCellControllers(const Array& rows, const String& headerTitle = nullptr,
                                                     const String& footerTitle = nullptr);
  Ref<QVDTableSection> sectionAtIndex(uint64_t index) const;  // null before the first section is added
  void removeSectionAtIndex(uint64_t index);
  void clear();  // doesn't update the table view

  // ---- rows

  Ref<QWTableViewCellController> cellControllerForIndexPath(
      const IndexPath& path) const;  // also sets the row's indexPath
  void insertCellControllerAtIndexInSectionAnimated(const Ref<QWTableViewCellController>& row, uint64_t index,
                                                    uint64_t section, bool animated);
  void removeCellControllerAtIndexInSectionAnimated(uint64_t index, uint64_t section, bool animated);
  void insertCellControllersAtIndexInSectionAnimated(const Array& rows, uint64_t index, uint64_t section,
                                                     bool animated);  // faster than inserting them one by one
  void removeCellControllersInRangeInSectionAnimated(NSRange range, uint64_t section, bool animated);
  void removeCellControllerAtIndexPath(
      const IndexPath& path);  // neither this nor the next function updates the table view
  void moveCellControllerFromIndexPathToIndexPath(const IndexPath& from, const IndexPath& to);

  // The last values of the rows that have a key, by key. A row has no entry if its value is null, or if it was inserted
  // after its section had been added. A removed row keeps its entry until `clear` is called.
  ACCESSORS(MutableDictionary, pValuesForKeys, setPValuesForKeys)
  Dictionary valuesForKeys() const { return pValuesForKeys(); }
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

  // ---- partners: two rows whose images open the partners' lists

  void partnerImagePressed(const Object& sender);
  void addPartners();
  void removePartners(const Object& /*sender*/) {}
  OPERATION("partnerImagePressed:", partnerImagePressed)
  OPERATION("addPartners", addPartners)
  OPERATION("removePartners:", removePartners)

  // ---- the screen

  void viewDidLoad() override;
  void viewDidUnload() override;
  void viewDidAppear(bool animated) override;

  uint64_t numberOfSections() const override;
  uint64_t numberOfObjectsForSection(int64_t section) const override;

  // ---- table data source and delegate

  int64_t numberOfSectionsInTableView(TableView table) override;
  int64_t tableViewNumberOfRowsInSection(TableView table, int64_t section) override;
  CGFloat tableViewHeightForRowAtIndexPath(TableView table, const IndexPath& path) override;
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) override;
  IndexPath tableViewWillSelectRowAtIndexPath(TableView table, const IndexPath& path) override;
  void tableViewDidSelectRowAtIndexPath(TableView table, const IndexPath& path) override;

  UITableViewCellEditingStyle tableViewEditingStyleForRowAtIndexPath(TableView table, const IndexPath& path) override;
  void tableViewCommitEditingStyleForRowAtIndexPath(TableView table, UITableViewCellEditingStyle style,
                                                    const IndexPath& path) override;
  bool tableViewCanEditRowAtIndexPath(TableView table, const IndexPath& path) override;
  bool tableViewCanMoveRowAtIndexPath(TableView table, const IndexPath& path) override;
  IndexPath tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(TableView table, const IndexPath& from,
                                                                                 const IndexPath& proposed) override;
  void tableViewMoveRowAtIndexPathToIndexPath(TableView table, const IndexPath& from, const IndexPath& to) override;

  String tableViewTitleForHeaderInSection(TableView table, int64_t section) override;
  String tableViewTitleForFooterInSection(TableView table, int64_t section) override;
  Ref<UIView> tableViewViewForHeaderInSection(TableView table, int64_t section) override;
  Ref<UIView> tableViewViewForFooterInSection(TableView table, int64_t section) override;
  CGFloat tableViewHeightForHeaderInSection(TableView table, int64_t section) override;
  CGFloat tableViewHeightForFooterInSection(TableView table, int64_t section) override;

 protected:
  void createsItemViewControllers() override { updateRows(); }
  Ref<UIView> dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path) override;

 private:
  Ref<QVDTableSection> section(int64_t index) const { return sectionAtIndex(uint64_t(index)); }
  void updateRows();
  void storeValue(const Ref<QWTableViewCellController>& row);

  mutable Ref<NSMutableArray> tableSections_;
  mutable MutableDictionary values_;
  std::vector<Ref<QWTableViewCellController>> observedRows_;
};
