// Creates, finds and removes the cell controllers of a list. There is one for each object, in the same order.
#include <algorithm>
#include <set>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"

using Controller = Ref<QWCollectionCellController>;

// ---- creating controllers

Controller QWCollectionViewController::createsControllerForObjectAtIndexPath(const Object& object,
                                                                             const IndexPath& path) {
  return controllerFactory_ ? controllerFactory_->controllerForObjectAtIndexPath(object, path) : nullptr;
}
Controller QWCollectionViewController::createEmptyController() const { return make<QWCollectionCellController>(); }
Controller QWCollectionViewController::newController(const Object& object, const IndexPath& path) {
  return prepareController(createsControllerForObjectAtIndexPath(object, path), object, path);
}
Controller QWCollectionViewController::prepareController(Controller controller, const Object& object,
                                                         const IndexPath& path) {
  if (!controller) {
    QWDebugLog(this, "no rule creates a controller for '%@', so its item stays empty", object);
    controller = createEmptyController();
    controller->setFlags(QWItemViewFlagNone);
  }
  attachController(controller, object, path);
  return controller;
}
void QWCollectionViewController::attachController(const Controller& controller, const Object& object,
                                                  const IndexPath& path) {
  controller->setContainerController(this);
  // NSNull means that there is no object. Then `value` isn't changed, because some controllers set it themselves.
  if (!is<NSNull>(object)) controller->setValue(object);
  controller->setIndexPath(path);
}

// ---- finding controllers

Controller QWCollectionViewController::existingController(const IndexPath& path) const {
  if (!path) return {};
  auto s = size_t(path->section()), r = size_t(path->row());
  return s < sections_.size() && r < sections_[s].size() ? sections_[s][r] : nullptr;
}
Controller QWCollectionViewController::controllerAtIndexPath(const IndexPath& path) {
  auto controller = existingController(path);
  if (!controller && !hasAllControllers_ && path && path->section() >= 0) return createControllerBeforeReload(path);
  return controller;
}
// Also creates the controllers of all rows before `path` in its section. Returns null if there is no object at `path`,
// or if the factory creates no controller for one of the rows.
Controller QWCollectionViewController::createControllerBeforeReload(const IndexPath& path) {
  auto s = path->section();
  if (uint64_t(s) >= numberOfSections() || uint64_t(path->row()) >= numberOfObjectsForSection(s)) return {};
  if (sections_.size() <= size_t(s)) sections_.resize(size_t(s) + 1);
  for (auto r = int64_t(sections_[size_t(s)].size()); r <= path->row(); ++r) {
    auto object = objectAtIndexPath(pathAt(r, s));
    auto controller = createsControllerForObjectAtIndexPath(object, pathAt(r, s));
    if (!controller) return {};
    sections_[size_t(s)].push_back(controller);
    attachController(controller, object, pathAt(r, s));
  }
  return existingController(path);
}

// Iterates by index, because `use` may change the list.
void QWCollectionViewController::forEachController(FunctionRef<void(const Controller&, int64_t, int64_t)> use) const {
  for (size_t s = 0; s < sections_.size(); ++s)
    for (size_t r = 0; s < sections_.size() && r < sections_[s].size(); ++r) {
      Controller controller = sections_[s][r];
      use(controller, int64_t(r), int64_t(s));
    }
}

// ---- all controllers

// Takes the view away from a removed controller, which could otherwise change a view that shows another item by now.
static void detachView(const Controller& controller) {
  controller->viewDidDisappear();
  controller->setView(nullptr);
}

void QWCollectionViewController::setSectionsToControllers(Sections sections) {
  auto previous = std::exchange(sections_, std::move(sections));
  hasAllControllers_ = true;
  std::set<NSObject*> remaining;
  forEachController([&](auto& controller, int64_t, int64_t) { remaining.insert(controller.root()); });
  for (auto& section : previous)
    for (auto& controller : section)
      if (!remaining.contains(controller.root())) detachView(controller);
}
void QWCollectionViewController::discardItemViewControllers() {
  setSectionsToControllers({});
  hasAllControllers_ = false;
}
void QWCollectionViewController::createsItemViewControllers() {
  setSectionsToControllers({});
  for (uint64_t s = 0; s < numberOfSections(); ++s) {
    if (sections_.size() <= s) sections_.emplace_back();
    for (uint64_t r = 0, n = numberOfObjectsForSection(int64_t(s)); r < n; ++r) {
      auto path = pathAt(int64_t(r), int64_t(s));
      auto controller = newController(objectAtIndexPath(path), path);
      sections_[s].push_back(controller);
    }
  }
}

// ---- changes

bool QWCollectionViewController::insertItemViewControllersForObjectsAtIndexPaths(const Array& objects,
                                                                                 const Array& paths) {
  for (size_t i = 0; i < paths->count(); ++i) {
    auto path = as<NSIndexPath>(paths[i]);
    auto s = size_t(path->section()), r = size_t(path->row());
    if (sections_.size() <= s) sections_.resize(s + 1);
    if (r > sections_[s].size()) {  // rows before this one are missing, so only a reload can add it
      if (hasAllControllers_) reloadWhenIdle();
      return false;
    }
    auto controller = newController(objects[i], path);
    sections_[s].insert(sections_[s].begin() + int64_t(r), controller);
  }
  return true;
}
void QWCollectionViewController::removeItemViewControllersForObjectsAtIndexPaths(const Array&, const Array& paths) {
  std::map<size_t, std::set<size_t>> rows;
  for (auto& each : *paths)
    if (auto path = as<NSIndexPath>(each); existingController(path))
      rows[size_t(path->section())].insert(size_t(path->row()));
  std::vector<Controller> removed;
  for (auto& [s, removedRows] : rows) {
    auto& section = sections_[s];
    size_t remainingCount = 0;
    for (size_t r = 0; r < section.size(); ++r)
      if (removedRows.contains(r))
        removed.push_back(std::move(section[r]));
      else if (remainingCount++ != r)
        section[remainingCount - 1] = std::move(section[r]);
    section.resize(remainingCount);
  }
  for (auto& controller : removed) detachView(controller);
}
void QWCollectionViewController::insertItemViewControllersSectionAtIndex(int64_t section) {
  auto s = size_t(std::max<int64_t>(0, section));
  if (sections_.size() < s) sections_.resize(s);
  sections_.emplace(sections_.begin() + int64_t(s));
}
void QWCollectionViewController::removeItemViewControllersSectionAtIndex(int64_t section) {
  if (section < 0 || size_t(section) >= sections_.size()) return;
  auto removed = std::move(sections_[size_t(section)]);
  sections_.erase(sections_.begin() + section);
  for (auto& controller : removed) detachView(controller);
}
void QWCollectionViewController::updateItemViewControllersVisibleViewsIndexPath() {
  for (size_t s = 0; s < sections_.size(); ++s)
    for (size_t r = 0; s < sections_.size() && r < sections_[s].size(); ++r)
      sections_[s][r]->setRowAndSection(int64_t(r), int64_t(s));
}

void QWCollectionViewController::moveItemViewController(const IndexPath& from, const IndexPath& to) {
  auto controller = existingController(from);
  if (!controller || to->section() < 0 || size_t(to->section()) >= sections_.size()) return;
  auto &source = sections_[size_t(from->section())], &destination = sections_[size_t(to->section())];
  source.erase(source.begin() + from->row());
  destination.insert(destination.begin() + std::clamp<int64_t>(to->row(), 0, int64_t(destination.size())), controller);
  updateItemViewControllersVisibleViewsIndexPath();
}
