#include "framework/Classes/UI/Public/Collection/QWCollectionViewLayoutController.h"

#include "framework/Classes/UI/Public/Collection/QWCollectionContentCellController.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewCell.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/NSException.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QWCollectionViewLayoutController)

using List = QWCollectionViewLayoutController;

// ---- beginning and end

void List::init(const Ref<UICollectionViewLayout>& layout, const Ref<QWCollection>& collection,
                const Ref<QWCollectionCellControllerFactory>& factory) {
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
    if (auto former = as<QWCollectionViewMorphableLayout>(layout_)) former->setDelegate(nullptr);
    layout_ = layout;
    if (auto morph = as<QWCollectionViewMorphableLayout>(layout)) morph->setDelegate(this);
    if (auto view = collectionView()) view->setCollectionViewLayoutAnimated(layout, true);
  });
  scheduleVisibilityUpdate();
  if (auto bars = collectionView() ? navigationController() : nullptr)
    bars->view()->setNeedsLayout();  // they may cover it now, or no longer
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
  if (!beforeRotationImageView()) setBeforeRotationImageView(newSnapshotView());
  if (!afterRotationImageView()) setAfterRotationImageView(newSnapshotView());
}
void List::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (!collectionViewHasBeenReloaded()) {
    setCollectionViewHasBeenReloaded(true);
    reload();
  }
  fetchMoreIfNeededFromIndexPath(nullptr);
  scheduleVisibilityUpdate();  // it may get another size with its window
}

// ---- the list

Array List::visibleIndexPaths() const {
  return collectionViewHasBeenReloaded() && collectionView() ? collectionView()->indexPathsForVisibleItems() : nullptr;
}
Ref<UIView> List::viewAtIndexPath(const IndexPath& path) {
  return collectionView() ? collectionView()->cellForItemAtIndexPath(path) : nullptr;
}
void List::setObjectController(Ref<QWObjectController> controller) {
  super::setObjectController(controller);
  if (!isViewDisplayed()) setCollectionViewHasBeenReloaded(false);
}
void List::reload() {
  if (!isViewDisplayed()) return setCollectionViewHasBeenReloaded(false);
  super::reload();
}
void List::didReload() {
  pendingRemoval_ = nullptr;
  if (isViewDisplayed() && collectionView())
    collectionView()->reloadData();
  else
    setCollectionViewHasBeenReloaded(false);
}

// ---- changes. The collection view hears of each by itself, and of a removal once the controllers have gone: the cells
// that it brings into sight are those of the items that are left.

bool List::isShownElseMarkForReload() {
  if (isViewDisplayed() && collectionViewHasBeenReloaded()) return true;
  setCollectionViewHasBeenReloaded(false);
  return false;
}
void List::objectControllerInsertObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) {
  if (isShownElseMarkForReload()) super::objectControllerInsertObjectsAtIndexPaths(from, objects, paths);
}
void List::objectControllerInsertSectionAtIndex(From from, int64_t section) {
  if (isShownElseMarkForReload()) super::objectControllerInsertSectionAtIndex(from, section);
}
void List::objectControllerRemoveObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) {
  if (!isShownElseMarkForReload()) return;
  KeepAlive alive(this);
  super::objectControllerRemoveObjectsAtIndexPaths(from, objects, paths);
  applyPendingRemoval();
}
void List::objectControllerRemoveSectionAtIndex(From from, int64_t section) {
  if (!isShownElseMarkForReload()) return;
  KeepAlive alive(this);
  super::objectControllerRemoveSectionAtIndex(from, section);
  applyPendingRemoval();
}

// What the collection view refuses has it ask for everything anew.
void List::updateCollectionView(Passing<void()> change) {
  if (!collectionView()) return;
  try {
    change();
  } catch (const NSException& e) {
    logLine(e.what());
  }
}
static IndexSet one(int64_t section) { return make<NSIndexSet>(NSRange{uint64_t(section), 1}); }
void List::didInsertObjectsAtIndexPaths(const Array&, const Array& paths) {
  updateCollectionView([&] { collectionView()->insertItemsAtIndexPaths(paths); });
}
void List::didInsertSectionAtIndex(int64_t section) {
  updateCollectionView([&] { collectionView()->insertSections(one(section)); });
}
void List::didRemoveObjectsAtIndexPaths(const Array&, const Array& paths) {
  pendingRemoval_ = [this, paths] { collectionView()->deleteItemsAtIndexPaths(paths); };
}
void List::didRemoveSectionAtIndex(int64_t section) {
  pendingRemoval_ = [this, section] { collectionView()->deleteSections(one(section)); };
}
void List::applyPendingRemoval() {
  if (auto removal = std::exchange(pendingRemoval_, nullptr)) updateCollectionView(removal);
}

// ---- cells

int64_t List::collectionViewNumberOfItemsInSection(CollectionView, int64_t section) {
  auto& all = sectionsToControllers();
  return size_t(section) < all.size() ? int64_t(all[size_t(section)].size()) : 0;
}
Ref<UIView> List::dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path) {
  auto view = collectionView();
  view->registerClassForCellWithReuseIdentifier(QWCollectionViewCell::theClass(), identifier);
  auto cell = as<QWCollectionViewCell>(view->dequeueReusableCellWithReuseIdentifierForIndexPath(identifier, path));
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
  if (!list->isDragging() && !list->isDecelerating()) scheduleVisibilityUpdate();  // or when that ends
  auto morph = as<QWCollectionViewMorphableLayout>(layout_);
  auto told =
      morph ? as<QWCollectionViewMorphableLayoutDelegate>(Object(contentOf(controllerAtIndexPath(path)))) : Morphing();
  if (told && morph->isMorphing())
    told->morphableLayoutWillMorphFormRatioToRatio(morph, morph->startMorphRatioForDelegate(),
                                                   morph->endMorphRatioForDelegate());
  else if (told)
    told->morphableLayoutDidMorphFormRatioToRatio(morph, morph->morphRatio(), morph->morphRatio());
  if (!is<UICollectionViewCell>(view)) throw NSException(NSGenericException, "invalid type for view");
  return as<UICollectionViewCell>(view);
}
// The place may be another item's by now.
void List::collectionViewDidEndDisplayingCellForItemAtIndexPath(CollectionView, const Ref<UICollectionViewCell>& cell,
                                                                const IndexPath&) {
  if (auto controller = cellControllerOf(*cell)) controller->viewDidDisappear();
}

CGSize List::collectionViewLayoutSizeForItemAtIndexPath(CollectionView view, Layout, const IndexPath& path) {
  auto item = controllerAtIndexPath(path);
  if (auto host = as<QWCollectionContentCellController>(item))
    return host->preferredSizeConstraintToSize(view->bounds().size);
  return item ? item->measuredSize() : CGSize();
}

// ---- choosing

bool List::collectionViewShouldHighlightItemAtIndexPath(CollectionView, const IndexPath& path) {
  return flagsForViewAtIndexPath(path) & QWItemViewFlagSelectable;
}
bool List::collectionViewShouldSelectItemAtIndexPath(CollectionView, const IndexPath& path) {
  return willSelectViewAtIndexPath(path);
}
void List::collectionViewDidSelectItemAtIndexPath(CollectionView view, const IndexPath& path) {
  didSelectViewAtIndexPath(path);
  auto selected = view->indexPathsForSelectedItems();  // it may have moved
  for (auto& each : selected) view->deselectItemAtIndexPathAnimated(as<NSIndexPath>(each), true);
}
void List::collectionViewDidDeselectItemAtIndexPath(CollectionView, const IndexPath& path) {
  if (auto host = as<QWCollectionContentCellController>(controllerAtIndexPath(path))) host->didDeselect();
}

void List::didEndScrolling() {
  updateViewsVisibility(true);
  if (autoFetchCollections()) fetchMoreData();
  setScrolling(false);
}
// Cells that wait for their place would count as out of sight, and lose their contents.
void List::updateItemViewControllersVisibility(bool appear) {
  if (appear && collectionView() && collectionView()->window()) collectionView()->layoutIfNeeded();
  super::updateItemViewControllersVisibility(appear);
}

// ---- morphing

void List::forEachMorphingContent(Passing<void(const Morphing&)> tell) {
  auto paths = visibleIndexPaths();
  if (!paths) return;
  for (auto& path : paths) {
    auto content = contentOf(controllerAtIndexPath(as<NSIndexPath>(path)));
    auto told = content && content->contentViewCell() ? as<QWCollectionViewMorphableLayoutDelegate>(Object(content))
                                                      : Morphing();
    if (told) tell(told);
  }
}
void List::morphableLayoutWillMorphFormRatioToRatio(Morph morph, double from, double to) {
  forEachMorphingContent([&](auto& each) { each->morphableLayoutWillMorphFormRatioToRatio(morph, from, to); });
}
void List::morphableLayoutIsMorphingWithRatioVelocity(Morph morph, double ratio, double velocity) {
  forEachMorphingContent([&](auto& each) { each->morphableLayoutIsMorphingWithRatioVelocity(morph, ratio, velocity); });
}
void List::morphableLayoutDidMorphFormRatioToRatio(Morph morph, double from, double to) {
  forEachMorphingContent([&](auto& each) { each->morphableLayoutDidMorphFormRatioToRatio(morph, from, to); });
  scheduleVisibilityUpdate();
}
