// A group of rows in a form, with something above and below it. What it holds is for those derived from it to say:
// QWFormSection has the rows that its maker gives it, QWFormBindedCollectionSection one for each object of a
// collection.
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

  // Above and below the rows. A title makes a view for itself, unless there is one already.
  ACCESSORS(String, headerTitle, setHeaderTitle)
  ACCESSORS(Ref<UIView>, headerView, setHeaderView)
  ACCESSORS(String, footerTitle, setFooterTitle)
  ACCESSORS(Ref<UIView>, footerView, setFooterView)

  // A hidden section has no place in the table, a collapsed one no rows there. These setters tell nobody: the form's
  // setSectionsHidden shows and hides in sight of the user.
  PROPERTY(bool, hidden, setHidden)
  PROPERTY(bool, collapsed, setCollapsed)
  void setCollapsedWithRowAnimation(bool collapsed, UITableViewRowAnimation animation);

  ACCESSORS(Weak<QWFormTableViewController>, parentController, setParentController)  // which the form itself sets
  int64_t sectionIndex() const;                                                      // among all sections of the form
  int64_t sectionVisibleIndex() const;  // in its table; -1 for a hidden one

  // ---- for subclasses to supply

  virtual uint64_t numberOfObjects() const;
  virtual Object objectAtIndex(int64_t index) const;  // the value of the row there
  virtual Object factoryItemForIndex(int64_t index) const;
  virtual Ref<Row> controllerForObjectAtIndex(const Object& object, int64_t index);
  virtual void removeObjectAtIndex(int64_t index);  // the user wants it to go
  virtual void lock() {}                            // between the two, changes are only remembered
  virtual void unlock() {}
  virtual void fetchRange(NSRange) {}
  virtual void start() {}  // the form comes into sight. Each of the two may come again and again
  virtual void stop() {}

  // A row that is there as long as its maker wants. The form tells all others by their objects, and asks for a new one
  // when an object comes.
  virtual Ref<Row> fixedControllerAtIndex(int64_t) const { return {}; }
  virtual Ref<Row> newControllerForObjectAtIndex(const Object& object, int64_t index) {
    return controllerForObjectAtIndex(object, index);
  }

 protected:
  // The form hears of rows that have come or gone.
  enum class Change { Insertion, Removal };
  void reportChange(Change change, const Array& objects, const IndexSet& rows);
  void reportChangeInBatch(Change change, const Array& objects, const IndexSet& rows) const;
  void updateForm();  // in another way

 private:
  String headerTitle_, footerTitle_;
  Ref<UIView> headerView_, footerView_;
  Weak<QWFormTableViewController> parentController_;
};
