// The base class of the sections of a form. A section has rows, a header and a footer. QWFormSection has a fixed list
// of rows, QWFormBindedCollectionSection has a row for each object of a collection.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "platform/Runtime/Values/NSIndexPath.h"
#include "platform/UIKit/Lists/UITableView.h"

class QWCollectionCellController;
class QWFormTableViewController;

class QWFormSectionBase : public QWObject {
  OBJECT(QWFormSectionBase, QWObject)
  using Row = QWCollectionCellController;
  void dealloc() override;

  // The header and the footer. Setting a title creates a view for it, unless the section already has one.
  ACCESSORS(String, headerTitle, setHeaderTitle)
  ACCESSORS(Ref<UIView>, headerView, setHeaderView)
  ACCESSORS(String, footerTitle, setFooterTitle)
  ACCESSORS(Ref<UIView>, footerView, setFooterView)

  // The table doesn't contain hidden sections, and shows no rows of collapsed ones. Setting these properties doesn't
  // update the table; use setCollapsedWithRowAnimation, or setSectionsHidden of the form.
  PROPERTY(bool, hidden, setHidden)
  PROPERTY(bool, collapsed, setCollapsed)
  void setCollapsedWithRowAnimation(bool collapsed, UITableViewRowAnimation animation);

  ACCESSORS(Weak<QWFormTableViewController>, parentController, setParentController)  // set by the form
  int64_t sectionIndex() const;                                                      // among all sections of the form
  int64_t sectionVisibleIndex() const;  // among the visible sections; -1 if hidden

  // ---- for subclasses to override

  virtual uint64_t numberOfObjects() const;
  virtual Object objectAtIndex(int64_t index) const;  // the value of the row at `index`
  virtual Object factoryItemForIndex(int64_t index) const;
  virtual Ref<Row> controllerForObjectAtIndex(const Object& object, int64_t index);
  virtual void removeObjectAtIndex(int64_t index);  // called when the user deletes the row
  virtual void lock() {}                            // changes are only reported after unlock
  virtual void unlock() {}
  virtual void fetchRange(NSRange) {}
  virtual void start() {}  // called when the form appears or gets the section, possibly several times before `stop`
  virtual void stop() {}

  // Returns the row controller at this index if the section stores it, and null if the row was created for an object.
  // The form recognises such a row by its object, and calls newControllerForObjectAtIndex when a new object appears.
  virtual Ref<Row> fixedControllerAtIndex(int64_t) const { return {}; }
  virtual Ref<Row> newControllerForObjectAtIndex(const Object& object, int64_t index) {
    return controllerForObjectAtIndex(object, index);
  }

 protected:
  // Report inserted or removed rows to the form. reportChange does so in an update of its own, and reportChangeInBatch
  // within an update that has already begun.
  enum class Change { Insertion, Removal };
  void reportChange(Change change, const Array& objects, const IndexSet& rows);
  void reportChangeInBatch(Change change, const Array& objects, const IndexSet& rows) const;
  void updateForm();  // reports any other change

 private:
  String headerTitle_, footerTitle_;
  Ref<UIView> headerView_, footerView_;
  Weak<QWFormTableViewController> parentController_;
};
