#include "framework/Classes/UI/Public/Table/Form/QWFormSectionBase.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "framework/Classes/UI/Public/Table/Form/QWSectionHeaderView.h"

IMPLEMENT(QWFormSectionBase)

void QWFormSectionBase::dealloc() {
  clearBindingsContext(this);
  super::dealloc();
}

// ---- the form

Ref<QWFormTableViewController> QWFormSectionBase::parentController() const { return parentController_; }
void QWFormSectionBase::setParentController(Ref<QWFormTableViewController> form) {
  change("parentController", [&] { parentController_ = form; });
  for (auto& view : {headerView_, footerView_})
    if (auto titled = as<QWSectionHeaderView>(view)) titled->setTableViewController(form);
}
int64_t QWFormSectionBase::sectionIndex() const {
  auto form = parentController();
  return form ? form->indexOfSection(as<QWFormSectionBase>(self())) : 0;
}
int64_t QWFormSectionBase::sectionVisibleIndex() const {
  auto form = parentController();
  return form ? form->indexOfVisibleSection(as<QWFormSectionBase>(self())) : 0;
}
void QWFormSectionBase::updateForm() {
  if (auto form = parentController()) form->showChanges();
}

// ---- header and footer

// Returns the view for a title, or null for an empty title. A current view is used again. If it isn't a `TitleView`, it
// doesn't show the title.
template <class TitleView>
static Ref<UIView> viewForTitle(const Ref<UIView>& currentView, const String& title) {
  if (!title || !title->length()) return {};
  auto view = currentView ? currentView : make<TitleView>();
  if (auto titled = as<TitleView>(view)) titled->setText(title);
  return view;
}
String QWFormSectionBase::headerTitle() const { return headerTitle_; }
void QWFormSectionBase::setHeaderTitle(String title) {
  change("headerTitle", [&] { headerTitle_ = title; });
  setHeaderView(viewForTitle<QWSectionHeaderView>(headerView_, title));
}
String QWFormSectionBase::footerTitle() const { return footerTitle_; }
void QWFormSectionBase::setFooterTitle(String title) {
  change("footerTitle", [&] { footerTitle_ = title; });
  setFooterView(viewForTitle<QWSectionFooterView>(footerView_, title));
}

Ref<UIView> QWFormSectionBase::headerView() const { return headerView_; }
void QWFormSectionBase::setHeaderView(Ref<UIView> view) {
  change("headerView", [&] { headerView_ = view; });
  if (auto titled = as<QWSectionHeaderView>(view)) titled->setTableViewController(parentController());
  updateForm();
}
Ref<UIView> QWFormSectionBase::footerView() const { return footerView_; }
void QWFormSectionBase::setFooterView(Ref<UIView> view) {
  change("footerView", [&] { footerView_ = view; });
  if (auto titled = as<QWSectionFooterView>(view)) titled->setTableViewController(parentController());
  updateForm();
}

// ---- rows

void QWFormSectionBase::setCollapsedWithRowAnimation(bool collapses, UITableViewRowAnimation animation) {
  if (collapses == collapsed()) return;
  setCollapsed(collapses);
  if (auto form = parentController()) form->showChangesWithRowAnimation(animation);
}

void QWFormSectionBase::reportChange(Change change, const Array& objects, const IndexSet& rows) {
  auto form = parentController();
  if (!form) return;
  form->objectControllerDidBeginUpdating(form->objectController());
  reportChangeInBatch(change, objects, rows);
  form->objectControllerDidEndUpdating(form->objectController());
}
void QWFormSectionBase::reportChangeInBatch(Change change, const Array& objects, const IndexSet& rows) const {
  auto form = parentController();
  auto section = sectionVisibleIndex();
  if (!form || section < 0 || collapsed()) return;  // the table shows no rows of this section
  auto paths = make<NSMutableArray>();
  for (auto row : *rows) paths->addObject(NSIndexPath::indexPathForRowInSection(int64_t(row), section));
  change == Change::Insertion
      ? form->objectControllerInsertObjectsAtIndexPaths(form->objectController(), objects, paths)
      : form->objectControllerRemoveObjectsAtIndexPaths(form->objectController(), objects, paths);
}

uint64_t QWFormSectionBase::numberOfObjects() const {
  assertionFailure("Base Implementation");
  return 0;
}
Object QWFormSectionBase::objectAtIndex(int64_t) const {
  assertionFailure("Base Implementation");
  return {};
}
Object QWFormSectionBase::factoryItemForIndex(int64_t) const {
  assertionFailure("Should not be called !");
  return {};
}
Ref<QWCollectionCellController> QWFormSectionBase::controllerForObjectAtIndex(const Object&, int64_t) {
  assertionFailure("Base Implementation");
  return {};
}
void QWFormSectionBase::removeObjectAtIndex(int64_t) { assertionFailure("Base Implementation"); }
