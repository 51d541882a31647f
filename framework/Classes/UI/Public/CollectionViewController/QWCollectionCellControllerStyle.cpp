/*
 * Finds the style of a single list item and applies it to the item's controller and views. The
 * style manager and the surrounding style both come from the list that contains the item, so an
 * item outside a list gets no style. The apply functions look the style up through controllerStyle
 * and share isApplyingStyle_, which stops a new run from starting inside a running one.
 */
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceDependencyContext.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"

Ref<QWStyleManager> QWCollectionCellController::styleManager() const {
  auto list = containerController();
  return list ? ::styleManager(list) : nullptr;
}
Ref<UIView> QWCollectionCellController::parentControllerView() const {
  auto list = containerController();
  return list ? list->contentView() : nullptr;
}

MutableDictionary QWCollectionCellController::controllerStyle() {
  auto list = containerController();
  if (!list || styleManager()->isEmpty()) return {};
  // A style found below is stored for this controller, even if it is empty, and is reused from
  // then on. A failed lookup is not stored, so the next call searches again.
  if (auto cachedStyle = appliedStyle(*this)) return cachedStyle;
  auto listStyle = ::controllerStyle(list);
  auto itemStyle = listStyle ? styleForObjectPropertyName(listStyle, this, nullptr) : nullptr;
  if (QWStyleManager::logEnabled()) {
    if (!itemStyle || isEmpty(itemStyle))
      QWDebugLog(this, "did not find style for item controller %@ with parent controller %@ with style %@", self(),
                 list, listStyle);
    else
      QWDebugLog(this, "found style for item controller %@", self());
  }
  if (itemStyle) appliedStyle.set(*this, itemStyle);
  return itemStyle;
}
static MutableDictionary styleOf(QWCollectionCellController& controller) { return controller.controllerStyle(); }

void QWCollectionCellController::applyStyleForView(const MutableDictionary& style, const Ref<UIView>&) {
  applySubViewsStyleAppliedStackDelegate(this, style, make<NSMutableSet>(), this);
}
void QWCollectionCellController::applyStyleToView(const Ref<UIView>& view) {
  // The exchange returns the old value, so a nested call ends here. While the flag is set,
  // applyStyle does nothing either.
  if (std::exchange(isApplyingStyle_, true)) return;
  applyStyleForView(controllerStyle(), view);
  isApplyingStyle_ = false;
}

void QWCollectionCellController::applyStyle() {
  applyStyleAndWatchResources([&] { applyStyleForView(controllerStyle(), view()); });
}
void QWCollectionCellController::applyControllerStyle() {
  applyStyleAndWatchResources([&] {
    applyStyleByIntrospectionToObjectAppliedStackDelegate(isa(), controllerStyle(), this, make<NSMutableSet>(),
                                                          nullptr);
  });
}
// Calls `apply` if there are any styles. While the resource files are being watched, also registers the files that the
// style uses, so a change of these files applies the styles again.
void QWCollectionCellController::applyStyleAndWatchResources(FunctionRef<void()> apply) {
  auto manager = styleManager();
  if (!manager || manager->isEmpty() || isApplyingStyle_) return;
  isApplyingStyle_ = true;
  bool isWatched = QWResourceManager::isResourceManagerConnected();
  // The context has to be open while `apply` runs, to collect the files it uses. The connection is
  // tested once, so begin and end stay paired even if it changes meanwhile.
  if (isWatched) QWResourceDependencyContext::beginContext();
  apply();
  if (isWatched) manager->registerOnDependencies(QWResourceDependencyContext::endContext());
  isApplyingStyle_ = false;
}

// The constant exists for its initializer, which registers styleOf during static initialization.
[[maybe_unused]] static const bool extended =
    QWCollectionCellController::theClass().extend({stylesheet.implementedBy<styleOf>()});
