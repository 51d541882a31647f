#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceDependencyContext.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "framework/Classes/Styles/UINavigationController+Style.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QWViewController)

void QWViewController::init(const String& nibName, const Ref<NSBundle>& bundle) {
  super::init(nibName, bundle);
  auto listen = [&](const char* name, Selector operation) {
    NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(this, operation, name, nullptr);
  };
  listen(QWStyleManagerDidReloadNotification, "sheetsReloaded:");
  listen(UINavigationControllerWillDisplayToolbar, "toolbarChanged:");
  listen(UINavigationControllerWillHideToolbar, "toolbarChanged:");
}
Ref<QWViewController> QWViewController::controllerWithStylesheetFileName(Class& receiver, const String& name) {
  auto controller = as<QWViewController>(receiver.create());
  stylesheetFileName.set(*controller, name);
  return controller;
}

// ---- its style

void QWViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (!styleApplied()) applyOwnStyle();
  styleNavigation();
}

// Nothing moves to its new look, and the files that it is made from are watched while somebody can tell of changes.
void QWViewController::applyOwnStyle() {
  setStyleApplied(true);
  bool isWatched = QWResourceManager::isResourceManagerConnected();
  if (isWatched) QWResourceDependencyContext::beginContext();
  CATransaction::begin();
  CATransaction::setDisableActions(true);
  applyStyle(Ref<UIViewController>(this));
  CATransaction::commit();
  if (isWatched) styleManager(this)->registerOnDependencies(QWResourceDependencyContext::endContext());
}

void QWViewController::styleNavigation() {
  auto navigation = navigationController();
  auto style = navigation ? controllerStyle(this) : MutableDictionary();
  if (!style) return;
  auto around = styleForObjectPropertyName(style, navigation, "navigationController");
  auto bar = applyStylePropertyName(navigation->navigationBar(), around, "navigationBar");
  for (auto name : {"leftBarButtonItem", "rightBarButtonItem", "backBarButtonItem"})
    if (auto item = navigationItem()->valueForKey(name)) applyStyle(item, styleForObjectPropertyName(bar, item, name));
}
static MutableDictionary styleOfController(QWViewController& controller) { return controllerStyle(&controller); }

// ---- changes

static void forgetStyle(QWViewController& controller) {
  controller.setStyleApplied(false);
  if (controller.isViewLoaded()) invalidateStylesheetForAllViews(controller);
  resourceManagerReloadUI.above<QWViewController>(controller);
}
void QWViewController::sheetsReloaded(const Object& notification) {
  if (as<NSNotification>(notification)->object() == styleManager(this)) resourceManagerReloadUI(*this);
}

// The background fills what the toolbar leaves.
void QWViewController::toolbarChanged(const Object& notification) {
  if (!isViewLoaded() || as<NSNotification>(notification)->object() != navigationController()) return;
  auto subviews = view()->subviews();
  if (subviews->count() && is<QWStyleView>(subviews[0])) as<UIView>(subviews[0])->setFrame(view()->bounds());
}

[[maybe_unused]] static const bool extended = QWViewController::theClass().extend({
    operation<styleOfController>("stylesheet"),
    operation<forgetStyle>("resourceManagerReloadUI"),
});
