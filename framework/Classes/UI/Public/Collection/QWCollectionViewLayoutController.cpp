/*
 * Connects the cell controllers of the base class to a collection view, as its data source and
 * delegate. List changes reach the collection view while it is displayed and loaded; otherwise
 * collectionViewHasBeenReloaded is cleared, and viewWillAppear makes up for them with a full
 * reload. Insertions go straight through, while a removal waits in pendingRemoval_ until the base
 * class has finished its part. Updates of which contents are visible are put off until scrolling
 * ends. Calls from a morphable layout arrive here and are handed on to the contents on screen.
 */
#include "framework/Classes/UI/Public/Collection/QWCollectionViewLayoutController.h"

#include "framework/Classes/UI/Public/Collection/QWCollectionContentCellController.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewCell.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSException.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QWCollectionViewLayoutController)

using List = QWCollectionViewLayoutController;

// ---- creation and destruction

void List::init(const Ref<UICollectionViewLayout>& layout, const Ref<QWCollection>& collection,
                const Ref<QWCollectionCellControllerFactory>& factory) {
  // Before the view is loaded, setLayout has no collection view to update and just stores the
  // layout, which viewDidLoad then uses to create one.
  init(collection, factory);
  setLayout(layout);
}
void List::setupWithLayoutCollectionFactory(const Ref<UICollectionViewLayout>& layout,
                                            const Ref<QWCollection>& collection,
                                            const Ref<QWCollectionCellControllerFactory>& factory) {
  setLayout(layout);
  setupWithCollectionFactory(collection, factory);
}
void List::postInit() {
  super::postInit();
  setOptimizedOrientationChangedEnabled(true);
}
void List::dealloc() {
  // The layout and the collection view may be held elsewhere and outlive the controller, so their
  // links back to it are cut first.
  if (auto morph = as<QWCollectionViewMorphableLayout>(layout_)) morph->setDelegate(nullptr);
  if (auto view = collectionView()) {
    view->setDelegate(nullptr);
    view->setDataSource(nullptr);
  }
  super::dealloc();
}

Ref<UICollectionViewLayout> List::layout() const { return layout_; }
void List::setLayout(Ref<UICollectionViewLayout> layout) {
  change("layout", [&] {
    // Clearing the old delegate has to come before setting the new one. If the same layout is set
    // again, the reverse order would leave it without a delegate.
    if (auto previous = as<QWCollectionViewMorphableLayout>(layout_)) previous->setDelegate(nullptr);
    layout_ = layout;
    // Set before the collection view takes over the layout, so that morphing calls made during the
    // switch already arrive here.
    if (auto morph = as<QWCollectionViewMorphableLayout>(layout)) morph->setDelegate(this);
    if (auto view = collectionView()) view->setCollectionViewLayoutAnimated(layout, true);
  });
  scheduleVisibilityUpdate();
  if (auto navigation = collectionView() ? navigationController() : nullptr)
    navigation->view()->setNeedsLayout();  // the new layout decides whether bars may cover the view
}

void List::viewDidLoad() {
  super::viewDidLoad();
  auto view = as<UICollectionView>(collectionViewClass().allocate());
  view->init(this->view()->bounds(), layout_);
  view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  view->setDataSource(this);
  view->setDelegate(this);
  this->view()->addSubview(view);
  setCollectionView(view);
  // Snapshot views that were supplied before the view was loaded are kept.
  if (!beforeRotationImageView()) setBeforeRotationImageView(newSnapshotView());
  if (!afterRotationImageView()) setAfterRotationImageView(newSnapshotView());
}
void List::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (!collectionViewHasBeenReloaded()) {
    // Set before the reload, because reload() and didReload() clear it again if the view doesn't
    // count as displayed. Setting it afterwards would hide that a reload is still due.
    setCollectionViewHasBeenReloaded(true);
    reload();
  }
  fetchMoreIfNeededFromIndexPath(nullptr);
  scheduleVisibilityUpdate();  // adding the view to a window may change its size, and so the visible items
}

// ---- the list

Array List::visibleIndexPaths() const {
  // The result is null, not an empty array, until the first reload, so callers must check it
  // before they iterate.
  return collectionViewHasBeenReloaded() && collectionView() ? collectionView()->indexPathsForVisibleItems() : nullptr;
}
Ref<UIView> List::viewAtIndexPath(const IndexPath& path) {
  return collectionView() ? collectionView()->cellForItemAtIndexPath(path) : nullptr;
}
void List::setObjectController(Ref<QWObjectController> controller) {
  super::setObjectController(controller);
  // A hidden list still shows the items of the previous controller, so it has to reload when it
  // appears.
  if (!isViewDisplayed()) setCollectionViewHasBeenReloaded(false);
}
void List::reload() {
  if (!isViewDisplayed()) return setCollectionViewHasBeenReloaded(false);
  super::reload();
}
void List::didReload() {
  // The reload reads the whole list anew. A removal applied after it would delete items that the
  // collection view no longer counts.
  pendingRemoval_ = nullptr;
  if (isViewDisplayed() && collectionView())
    collectionView()->reloadData();
  else
    setCollectionViewHasBeenReloaded(false);
}

// ---- changes. Insertions are passed to the collection view at once. Removals are passed on after the cell controllers
// have been removed, because the collection view then asks for cells of the remaining items.

bool List::isVisibleOrMarkForReload() {
  // If this returns false, the callers drop the change without passing it to the base class. That
  // loses nothing, because the later reload starts from the complete list.
  if (isViewDisplayed() && collectionViewHasBeenReloaded()) return true;
  setCollectionViewHasBeenReloaded(false);
  return false;
}
void List::objectControllerInsertObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) {
  if (isVisibleOrMarkForReload()) super::objectControllerInsertObjectsAtIndexPaths(from, objects, paths);
}
void List::objectControllerInsertSectionAtIndex(From from, int64_t section) {
  if (isVisibleOrMarkForReload()) super::objectControllerInsertSectionAtIndex(from, section);
}
void List::objectControllerRemoveObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) {
  if (!isVisibleOrMarkForReload()) return;
  // Removing the cell controllers may release the last reference to this object, which is still
  // needed for the pending removal.
  KeepAlive alive(this);
  super::objectControllerRemoveObjectsAtIndexPaths(from, objects, paths);
  // By now the item counts must reflect the removal: if one of 5 items is deleted, the collection
  // view expects the data source to report 4. Does nothing if didEndUpdates has already applied
  // the removal.
  applyPendingRemoval();
}
void List::objectControllerRemoveSectionAtIndex(From from, int64_t section) {
  if (!isVisibleOrMarkForReload()) return;
  KeepAlive alive(this);
  super::objectControllerRemoveSectionAtIndex(from, section);
  applyPendingRemoval();
}

// If the collection view rejects a change, the error is only logged, because the collection view then reloads itself.
void List::updateCollectionView(FunctionRef<void()> change) {
  if (!collectionView()) return;
  try {
    change();
  } catch (const NSException& e) {
    logLine(e.what());
  }
}
static IndexSet indexSetOf(int64_t section) { return make<NSIndexSet>(NSRange{uint64_t(section), 1}); }
void List::didInsertObjectsAtIndexPaths(const Array&, const Array& paths) {
  updateCollectionView([&] { collectionView()->insertItemsAtIndexPaths(paths); });
}
void List::didInsertSectionAtIndex(int64_t section) {
  updateCollectionView([&] { collectionView()->insertSections(indexSetOf(section)); });
}
void List::didRemoveObjectsAtIndexPaths(const Array&, const Array& paths) {
  // The paths are captured by value because the removal runs after this call has returned. There
  // is room for one removal, so it must be applied before the next is stored. updateCollectionView
  // checks that the collection view exists before running it.
  pendingRemoval_ = [this, paths] { collectionView()->deleteItemsAtIndexPaths(paths); };
}
void List::didRemoveSectionAtIndex(int64_t section) {
  pendingRemoval_ = [this, section] { collectionView()->deleteSections(indexSetOf(section)); };
}
void List::applyPendingRemoval() {
  // Empties the member before running the removal, so a nested call finds nothing and the removal
  // runs once.
  if (auto removal = std::exchange(pendingRemoval_, nullptr)) updateCollectionView(removal);
}

// ---- cells

int64_t List::collectionViewNumberOfItemsInSection(CollectionView, int64_t section) {
  auto& sections = sectionsToControllers();
  // The cast turns a negative section into a huge number, so it also yields 0.
  return size_t(section) < sections.size() ? int64_t(sections[size_t(section)].size()) : 0;
}
Ref<UIView> List::dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path) {
  auto view = collectionView();
  // A class must be registered for an identifier before a cell is dequeued with it. Identifiers
  // come from the cell controllers and aren't known in advance, so this happens on each request.
  view->registerClassForCellWithReuseIdentifier(QWCollectionViewCell::theClass(), identifier);
  auto cell = as<QWCollectionViewCell>(view->dequeueReusableCellWithReuseIdentifierForIndexPath(identifier, path));
  // A recycled cell keeps the views it was given, so it is set up once. A cell without a
  // controller stays unmarked and is set up when it is next dequeued for an item that has one.
  if (auto controller = controllerAtIndexPath(path); controller && !cell->hasBeenInitialized()) {
    controller->initView(cell);
    controller->applyStyle();
    cell->setHasBeenInitialized(true);
  }
  return cell;
}

using Morphing = Ref<QWCollectionViewMorphableLayoutDelegate>;
static Ref<QWCollectionCellContentViewController> contentOf(const Ref<QWCollectionCellController>& item) {
  auto host = as<QWCollectionContentCellController>(item);
  return host ? host->contentViewController() : nullptr;
}
Ref<UICollectionViewCell> List::collectionViewCellForItemAtIndexPath(CollectionView list, const IndexPath& path) {
  auto view = createViewAtIndexPath(path);
  if (!list->isDragging() && !list->isDecelerating())
    scheduleVisibilityUpdate();  // while the list scrolls, `didEndScrolling` does this later
  auto morph = as<QWCollectionViewMorphableLayout>(layout_);
  auto listener =
      morph ? as<QWCollectionViewMorphableLayoutDelegate>(Object(contentOf(controllerAtIndexPath(path)))) : Morphing();
  // A cell that appears in the middle of a morph has missed the call that announced it, so its
  // content gets that call now. Otherwise the content is told of a finished morph with equal ends,
  // such as from 1 to 1, which lets it take on the current state without a transition.
  if (listener && morph->isMorphing())
    listener->morphableLayoutWillMorphFormRatioToRatio(morph, morph->startMorphRatioForDelegate(),
                                                       morph->endMorphRatioForDelegate());
  else if (listener)
    listener->morphableLayoutDidMorphFormRatioToRatio(morph, morph->morphRatio(), morph->morphRatio());
  if (!is<UICollectionViewCell>(view)) throw NSException(NSGenericException, "invalid type for view");
  return as<UICollectionViewCell>(view);
}
// Finds the controller through the cell, because another item may have the same index path by now.
void List::collectionViewDidEndDisplayingCellForItemAtIndexPath(CollectionView, const Ref<UICollectionViewCell>& cell,
                                                                const IndexPath&) {
  if (auto controller = cellControllerOf(*cell)) controller->viewDidDisappear();
}

CGSize List::collectionViewLayoutSizeForItemAtIndexPath(CollectionView view, Layout, const IndexPath& path) {
  auto item = controllerAtIndexPath(path);
  // A hosted content is measured against the current size of the view, other items report their
  // own measured size, and a path without a controller gets a zero size.
  if (auto host = as<QWCollectionContentCellController>(item))
    return host->preferredSizeConstraintToSize(view->bounds().size);
  return item ? item->measuredSize() : CGSize();
}

// ---- selection

bool List::collectionViewShouldHighlightItemAtIndexPath(CollectionView, const IndexPath& path) {
  return flagsForViewAtIndexPath(path) & QWItemViewFlagSelectable;
}
bool List::collectionViewShouldSelectItemAtIndexPath(CollectionView, const IndexPath& path) {
  return willSelectViewAtIndexPath(path);
}
void List::collectionViewDidSelectItemAtIndexPath(CollectionView view, const IndexPath& path) {
  didSelectViewAtIndexPath(path);
  // Deselects all items, because the tapped one may have moved meanwhile.
  auto selected = view->indexPathsForSelectedItems();
  for (auto& each : selected) view->deselectItemAtIndexPathAnimated(as<NSIndexPath>(each), true);
}
void List::collectionViewDidDeselectItemAtIndexPath(CollectionView, const IndexPath& path) {
  if (auto host = as<QWCollectionContentCellController>(controllerAtIndexPath(path))) host->didDeselect();
}

void List::didEndScrolling() {
  // Scrolling is still reported as true during the update and the fetch, and is reset last.
  updateViewsVisibility(true);
  if (autoFetchCollections()) fetchMoreData();
  setScrolling(false);
}
// Lays out the collection view first, otherwise cells that haven't been laid out would count as invisible and lose
// their content.
void List::updateItemViewControllersVisibility(bool appear) {
  if (appear && collectionView() && collectionView()->window()) collectionView()->layoutIfNeeded();
  super::updateItemViewControllersVisibility(appear);
}

// ---- morphing

void List::forEachVisibleMorphDelegate(FunctionRef<void(const Morphing&)> function) {
  auto paths = visibleIndexPaths();
  if (!paths) return;
  for (auto& path : paths) {
    auto content = contentOf(controllerAtIndexPath(as<NSIndexPath>(path)));
    // A content that isn't in a cell at the moment is skipped, as is one that doesn't implement
    // the delegate.
    auto listener = content && content->contentViewCell() ? as<QWCollectionViewMorphableLayoutDelegate>(Object(content))
                                                          : Morphing();
    if (listener) function(listener);
  }
}
void List::morphableLayoutWillMorphFormRatioToRatio(Morph morph, double from, double to) {
  forEachVisibleMorphDelegate([&](auto& each) { each->morphableLayoutWillMorphFormRatioToRatio(morph, from, to); });
}
void List::morphableLayoutIsMorphingWithRatioVelocity(Morph morph, double ratio, double velocity) {
  forEachVisibleMorphDelegate(
      [&](auto& each) { each->morphableLayoutIsMorphingWithRatioVelocity(morph, ratio, velocity); });
}
void List::morphableLayoutDidMorphFormRatioToRatio(Morph morph, double from, double to) {
  forEachVisibleMorphDelegate([&](auto& each) { each->morphableLayoutDidMorphFormRatioToRatio(morph, from, to); });
  // Items may have moved into or out of view during the morph.
  scheduleVisibilityUpdate();
}
