#include "framework/Classes/UI/Public/Table/Form/QWFormObjectController.h"

#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"

IMPLEMENT(QWFormObjectController)
IMPLEMENT(QWFormObjectControllerFactory)

void QWFormObjectController::init(const Ref<QWFormTableViewController>& form) {
  super::init();
  setParentController(form);
}

// ---- sections and their rows

Ref<QWFormSectionBase> QWFormObjectController::sectionAt(int64_t section) const {
  auto form = parentController();
  return form ? form->sectionInTableAtIndex(section) : nullptr;
}
uint64_t QWFormObjectController::numberOfSections() const {
  auto form = parentController();
  return form ? form->numberOfSectionsInTable() : 0;
}
uint64_t QWFormObjectController::numberOfObjectsForSection(int64_t section) const {
  auto formSection = sectionAt(section);
  return formSection && !formSection->collapsed() ? formSection->numberOfObjects() : 0;
}
Object QWFormObjectController::objectAtIndexPath(const IndexPath& path) const {
  auto section = sectionAt(path->section());
  return section ? section->objectAtIndex(path->row()) : nullptr;
}

Ref<QWFormSectionBase> QWFormObjectController::sectionWithVisibleHeader(int64_t section) const {
  auto form = parentController();
  return form && form->autoHideSectionHeaders() && numberOfSections() <= 1 ? nullptr : sectionAt(section);
}
Object QWFormObjectController::headerTitleForSection(int64_t section) const {
  auto formSection = sectionWithVisibleHeader(section);
  return formSection ? formSection->headerTitle() : nullptr;
}
Object QWFormObjectController::headerViewForSection(int64_t section) const {
  auto formSection = sectionWithVisibleHeader(section);
  return formSection ? formSection->headerView() : nullptr;
}
Object QWFormObjectController::footerTitleForSection(int64_t section) const {
  auto formSection = sectionWithVisibleHeader(section);
  return formSection ? formSection->footerTitle() : nullptr;
}
Object QWFormObjectController::footerViewForSection(int64_t section) const {
  auto formSection = sectionWithVisibleHeader(section);
  return formSection ? formSection->footerView() : nullptr;
}

// ---- requests of the table

void QWFormObjectController::removeObjectAtIndexPath(const IndexPath& path) {
  if (auto section = sectionAt(path->section())) section->removeObjectAtIndex(path->row());
}
void QWFormObjectController::fetchRangeForSection(NSRange range, int64_t section) {
  if (auto formSection = sectionAt(section)) formSection->fetchRange(range);
}
void QWFormObjectController::lock() {
  for (uint64_t s = 0; s < numberOfSections(); ++s) {
    lockedSections_.push_back(sectionAt(int64_t(s)));
    lockedSections_.back()->lock();
  }
}
void QWFormObjectController::unlock() {
  for (auto& section : std::exchange(lockedSections_, {})) section->unlock();
}

Ref<QWCollectionCellController> QWFormObjectControllerFactory::controllerForObjectAtIndexPath(const Object& object,
                                                                                              const IndexPath& path) {
  auto objects = as<QWFormObjectController>(Object(objectController()));
  auto form = objects ? objects->parentController() : nullptr;
  auto section = form ? form->sectionInTableAtIndex(path->section()) : nullptr;
  return section ? section->controllerForObjectAtIndex(object, path->row()) : nullptr;
}
