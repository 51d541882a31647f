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
  if (auto known = appliedStyle(*this)) return known;
  auto around = ::controllerStyle(list);
  auto own = around ? styleForObjectPropertyName(around, this, nullptr) : nullptr;
  if (QWStyleManager::logEnabled()) {
    if (!own || isEmpty(own))
      QWDebugLog(this, "did not find style for item controller %@ with parent controller %@ with style %@", self(),
                 list, around);
    else
      QWDebugLog(this, "found style for item controller %@", self());
  }
  if (own) appliedStyle.set(*this, own);
  return own;
}
static MutableDictionary styleOf(QWCollectionCellController& controller) { return controller.controllerStyle(); }

void QWCollectionCellController::applyStyleForView(const MutableDictionary& style, const Ref<UIView>&) {
  applySubViewsStyleAppliedStackDelegate(this, style, make<NSMutableSet>(), this);
}
void QWCollectionCellController::applyStyleToView(const Ref<UIView>& view) {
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
// While resources are reloaded as they change, those that the style reads bring it back.
void QWCollectionCellController::applyStyleAndWatchResources(Passing<void()> apply) {
  auto manager = styleManager();
  if (!manager || manager->isEmpty() || isApplyingStyle_) return;
  isApplyingStyle_ = true;
  bool isWatched = QWResourceManager::isResourceManagerConnected();
  if (isWatched) QWResourceDependencyContext::beginContext();
  apply();
  if (isWatched) manager->registerOnDependencies(QWResourceDependencyContext::endContext());
  isApplyingStyle_ = false;
}

[[maybe_unused]] static const bool extended = QWCollectionCellController::theClass().extend({stylesheet.by<styleOf>()});
